#pragma once

#include "Platform/Geometry.h"

namespace Platform {

class Canvas;

// A system view that is drawn over the game.
class Layer {
 public:
    virtual ~Layer() = default;
    virtual void Draw(Canvas& canvas) = 0;
    // Called before each frame, also while the application is inactive.
    virtual void Update(bool) {}
    // Fingers that come down on a layer don't reach the game. Positions are in picture points.
    virtual bool Covers(Point) const { return false; }
    virtual void FingerDragged(Point /*from*/, Point /*to*/) {}
    virtual void FingerLifted(Point) {}
};

// Later layers are drawn over earlier ones.
void AddLayer(Layer& layer);
void RemoveLayer(Layer& layer);
bool HasLayers();
void UpdateLayers(bool isActive);
void DrawLayers(Canvas& canvas);
// Returns the topmost layer that covers the point, or null.
Layer* FindLayer(Point picture);

}  // namespace Platform
