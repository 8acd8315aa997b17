#pragma once

#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"

// From the picture as the player sees it to the screen's surface, which stays upright however the phone is
// held. Rectangles have their origin at the bottom left.

// To the nearest whole pixels, halves away from zero.
RectInt RoundRectToInt(const Rectf& rect);

// Where a rectangle of the picture lies on the screen's surface: for viewports and scissor rectangles.
RectInt MapRectToScreen(const RectInt& rect);
// The same while the screen is the target; pictures in textures stand upright.
RectInt OrientViewportRect(const RectInt& rect);
void SetViewportFromRect(const Rectf& rect);

Matrix4x4f OrthoMatrixFromRect(const Rectf& rect);
// One unit is one pixel, counted from the rect's corner.
void LoadPixelMatrix(const Rectf& rect, bool loadIdentityModelview);
// The same over the whole window, which becomes the viewport.
void LoadFullScreenPixelMatrix();
// 0 to 1 over the viewport, for copying pictures.
void LoadOrthoProjection();
