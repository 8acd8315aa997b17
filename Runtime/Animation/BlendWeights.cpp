#include "Runtime/Animation/BlendWeights.h"

#include <algorithm>

void ComputeBlendWeights(std::vector<LayerWeight>& states) {
    float total = 0, remaining = 1;
    for (auto begin = states.begin(); begin != states.end();) {
        float layerSum = 0;
        auto end = begin;
        for (; end != states.end() && end->layer == begin->layer; ++end) layerSum += end->weight;
        const float factor = remaining / std::max(layerSum, 1.0f);
        for (; begin != end; ++begin) total += begin->weight *= factor;
        remaining = std::max(remaining - remaining * layerSum, 0.0f);
    }
    for (LayerWeight& state : states) state.weight = total > kNegligibleWeight ? state.weight / total : 0;
}
