#pragma once

#include <cstdint>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

// The phone's screen: a portrait framebuffer of 320 x 480 RGBA8 pixels with 16 bits of depth. The window
// shows it rotated to the current orientation.
inline constexpr int kSurfaceWidth = 320;
inline constexpr int kSurfaceHeight = 480;

// Requires an open window. Leaves the surface's framebuffer bound in the game's context.
bool CreateSurface();
void DestroySurface();

// Prints and clears the errors that the current context has recorded. Returns whether there were any.
bool PrintGLErrors(const char* place);

// Shows the surface in the window. Preserves the state of the game's context.
bool PresentSurface();
// Copies the surface to a picture of BGRA pixels, top row first. The game's context must be current.
void CopySurface(uint32_t* picture);
// Presents the surface unless that has happened since the last call, so that layers are redrawn while the
// game is paused.
void RefreshWindow();

// RGBA pixels, bottom row first.
struct Picture {
    Size size;
    std::vector<uint8_t> pixels;
};

// Takes a screenshot of the surface and the layers over it, one pixel per point.
Picture TakePicture();

}  // namespace Platform
