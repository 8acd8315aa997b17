#pragma once

#include <cstdint>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

class Canvas;

// The phone's screen: a framebuffer of 320 x 480 pixels that always stands upright, with 8 bits for each of
// red, green, blue and alpha and 16 bits of depth. The window shows it turned the way the phone is held.
inline constexpr int kSurfaceWidth = 320;
inline constexpr int kSurfaceHeight = 480;

// Needs the open window. Afterwards the surface's framebuffer is bound in the game's context.
bool CreateSurface();
void DestroySurface();

// Its name in the game's context; framebuffer 0 is never the phone's screen.
uint32_t SurfaceFramebuffer();

// Shows the surface in the window. The state of the game's context is left as it was.
bool PresentSurface();
// The same, unless the surface was presented since the last call: a game that stands still does not keep the
// window from showing what moves over it.
void RefreshWindow();

// Pixels of four bytes, red first, the bottom row first.
struct Picture {
    Size size;
    std::vector<uint8_t> pixels;
};

// What the window shows of the surface as it is now, with everything drawn over it, a pixel for each point.
Picture TakePicture();

// Something of the phone's system that is seen over the game.
class Layer {
 public:
    virtual ~Layer() = default;
    virtual void Draw(Canvas& canvas) = 0;
    // Before each frame, also while the application is inactive.
    virtual void Update(bool) {}
    // A finger that comes down on the layer is no touch of the game's. Points are those of the picture.
    virtual bool Covers(Point) const { return false; }
    virtual void FingerLifted(Point) {}
};

// Later layers are drawn over earlier ones.
void AddLayer(Layer& layer);
void RemoveLayer(Layer& layer);
void UpdateLayers(bool isActive);
// The uppermost layer that covers the point; null when the game's own picture is seen there.
Layer* FindLayer(Point picture);

}  // namespace Platform
