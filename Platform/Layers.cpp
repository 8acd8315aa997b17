#include "Platform/Layers.h"

#include <algorithm>
#include <vector>

namespace Platform {

static std::vector<Layer*> s_Layers;

void AddLayer(Layer& layer) {
    s_Layers.push_back(&layer);
}

void RemoveLayer(Layer& layer) {
    std::erase(s_Layers, &layer);
}

bool HasLayers() {
    return !s_Layers.empty();
}

void DrawLayers(Canvas& canvas) {
    for (Layer* layer : s_Layers) layer->Draw(canvas);
}

void UpdateLayers(bool isActive) {
    // Updating one layer may remove others.
    const std::vector<Layer*> before = s_Layers;
    for (Layer* layer : before) {
        if (std::find(s_Layers.begin(), s_Layers.end(), layer) != s_Layers.end()) layer->Update(isActive);
    }
}

Layer* FindLayer(Point picture) {
    const auto found = std::find_if(s_Layers.rbegin(), s_Layers.rend(),
                                    [picture](const Layer* layer) { return layer->Covers(picture); });
    return found == s_Layers.rend() ? nullptr : *found;
}

}  // namespace Platform
