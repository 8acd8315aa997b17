#pragma once

#include <cstdint>

// The bones that move one vertex, by how much each.
struct BoneInfluence {
    float weight[4] = {};
    int32_t boneIndex[4] = {};
};

// The two strongest bones alone, their weights adding up to 1.
struct BoneInfluence2 {
    float weight[2] = {};
    int32_t boneIndex[2] = {};
};
