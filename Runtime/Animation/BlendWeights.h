#pragma once

#include <cstdint>
#include <vector>

struct LayerWeight {
    int32_t layer;
    float weight;
};

// Turns the weights of states, those of higher layers first, into shares of the pose, which add up to 1. A
// layer takes as much as its weights add up to, all at most, and leaves the rest to the layers below.
void ComputeBlendWeights(std::vector<LayerWeight>& states);
