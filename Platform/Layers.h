#pragma once

#include "Platform/Geometry.h"

namespace Platform {

class Canvas;

// Something of the phone's system that is seen over the game.
class Layer {
 public:
    virtual ~Layer() = default;
    virtual void Draw(Canvas& canvas) = 0;
    // Before each frame, also while the application is inactive.
    virtual void Update(bool) {}
    // A finger that comes down on the layer is no touch of the game's. Points are those of the picture.
    virtual bool Covers(Point) const { return false; }
    virtual void FingerDragged(Point /*from*/, Point /*to*/) {}
    virtual void FingerLifted(Point) {}
};

// Later layers are drawn over earlier ones.
void AddLayer(Layer& layer);
void RemoveLayer(Layer& layer);
void UpdateLayers(bool isActive);
void DrawLayers(Canvas& canvas);
// The uppermost layer that covers the point; null when the game's own picture is seen there.
Layer* FindLayer(Point picture);

}  // namespace Platform
