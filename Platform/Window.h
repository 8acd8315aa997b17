#pragma once

#include "Platform/Geometry.h"
#include "Platform/Orientation.h"

namespace Platform {

// The window shows the "picture": the phone's screen rotated to its orientation. It has two OpenGL ES 1.1
// contexts that share textures: the game's, which draws into the surface (see Surface.h), and the window's,
// which composes the surface and the layers.

// Opens the window, offscreen if there is no display, and makes the game's context current. Reports an error
// and returns false on failure.
bool OpenWindow();
void CloseWindow();
bool IsWindowOpen();

void SetOrientation(Orientation orientation);
Orientation GetOrientation();

// 320 x 480 points, or 480 x 320 in landscape.
Size PictureSize();

// Convert from mouse coordinates, and from fractions of the window's size, to picture points; and from
// picture points to the portrait screen.
Point WindowToPicture(Point window);
Point WindowPartToPicture(Point part);
Point PictureToPhone(Point picture);

bool UseGameContext();
bool UseWindowContext();
// The picture's rectangle in the window, in pixels from the bottom left.
Rect PictureViewport();

// BGRA pixels, top row first.
struct WindowMemory {
    Size size;
    void* pixels = nullptr;
};
// The memory that SwapWindow shows. It has no pixels if that shows what the window's context has drawn.
WindowMemory GetWindowMemory();
bool SwapWindow();

// Looks up an OpenGL ES extension function. Returns null if it is missing.
void* FindGLFunction(const char* name);

}  // namespace Platform
