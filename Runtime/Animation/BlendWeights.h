#pragma once

#include <cstdint>
#include <vector>

// Weights up to this count as zero.
constexpr float kNegligibleWeight = 0.0001f;

struct LayerWeight {
    int32_t layer;
    float weight;
};

// Normalises the weights of states, sorted by descending layer, so that they sum to 1. Each layer takes the
// sum of its weights, at most all, of what the layers above have left.
void ComputeBlendWeights(std::vector<LayerWeight>& states);
