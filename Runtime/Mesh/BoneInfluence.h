#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

// The bones that move one vertex, and their weights.
struct BoneInfluence {
    float weight[4] = {};
    int32_t boneIndex[4] = {};
};

// The indices come unchecked from the mesh: those out of range mean the last bone.
inline size_t ClampBoneIndex(int32_t index, size_t boneCount) {
    return std::min(static_cast<size_t>(static_cast<uint32_t>(index)), boneCount - 1);
}

// The two strongest bones, with weights that sum to 1.
struct BoneInfluence2 {
    float weight[2] = {};
    int32_t boneIndex[2] = {};
};
