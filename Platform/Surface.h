#pragma once

#include <cstdint>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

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

}  // namespace Platform
