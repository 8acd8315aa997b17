#pragma once

#include <cstdint>

// The bones that move one vertex, and their weights.
struct BoneInfluence {
    float weight[4] = {};
    int32_t boneIndex[4] = {};
};

// The two strongest bones, with weights that sum to 1.
struct BoneInfluence2 {
    float weight[2] = {};
    int32_t boneIndex[2] = {};
};
