#pragma once

#include "Platform/Geometry.h"

namespace Platform {

// The window in which the phone's picture is seen, turned the way the phone is held, with the two OpenGL
// ES 1.1 contexts that draw for it: the game's, which only ever draws into the surface (see Surface.h), and
// the window's own, which shares its textures and puts the picture together.

// Opens the window at a comfortable size and makes the game's context current. Where there is no display it
// works without one. False, with a report, when there is no such context.
bool OpenWindow();
void CloseWindow();
bool IsWindowOpen();

// How the phone is held: 1 upright, 2 upside down, 3 and 4 the two landscape ways.
void SetOrientation(int orientation);
int GetOrientation();

// The picture as the player sees it: 320 x 480 points, or 480 x 320 in landscape.
Size PictureSize();

// Where a point of the window lies in the picture: given in the units of its mouse events, or as parts of its
// width and height, as a touch screen does. Then, where a point of the picture lies on the upright phone.
Point WindowToPicture(Point window);
Point WindowPartToPicture(Point part);
Point PictureToPhone(Point picture);

bool UseGameContext();
bool UseWindowContext();
// The picture's place in the window in pixels, from the bottom left, as large as fits.
Rect PictureViewport();
void SwapWindow();

// An OpenGL ES function that is not among the core ones; null when there is none of that name.
void* FindGLFunction(const char* name);

}  // namespace Platform
