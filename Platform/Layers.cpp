#include "Platform/Layers.h"

#include <algorithm>
#include <vector>

namespace Platform {

static std::vector<Layer*> layers;

void AddLayer(Layer& layer) {
    layers.push_back(&layer);
}

void RemoveLayer(Layer& layer) {
    std::erase(layers, &layer);
}

void DrawLayers(Canvas& canvas) {
    for (Layer* layer : layers) layer->Draw(canvas);
}

void UpdateLayers(bool isActive) {
    // Updating one layer may remove others.
    const std::vector<Layer*> before = layers;
    for (Layer* layer : before) {
        if (std::find(layers.begin(), layers.end(), layer) != layers.end()) layer->Update(isActive);
    }
}

Layer* FindLayer(Point picture) {
    const auto found = std::find_if(layers.rbegin(), layers.rend(),
                                    [picture](const Layer* layer) { return layer->Covers(picture); });
    return found == layers.rend() ? nullptr : *found;
}

}  // namespace Platform
