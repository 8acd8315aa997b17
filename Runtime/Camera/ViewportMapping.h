#pragma once

#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"

// Maps rectangles from the image as the player sees it to the screen's surface, which is portrait in every
// orientation. The origin is at the bottom left.

// Rounds to the nearest pixel, halves away from zero.
RectInt RoundRectToInt(const Rectf& rect);

// Maps a viewport or scissor rectangle to the screen's surface.
RectInt MapRectToScreen(const RectInt& rect);
// MapRectToScreen if the screen is the target; render textures do not rotate.
RectInt OrientViewportRect(const RectInt& rect);
void SetViewportFromRect(const Rectf& rect);

Matrix4x4f OrthoMatrixFromRect(const Rectf& rect);
// Loads a projection in which one unit is one pixel of the rect.
void LoadPixelMatrix(const Rectf& rect, bool loadIdentityModelview);
// Loads a projection that maps 0 to 1 onto the viewport.
void LoadOrthoProjection();
// Fills the viewport under that projection, with texture coordinates from 0 to 1.
void DrawFullScreenQuad();
