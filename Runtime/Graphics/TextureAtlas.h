#pragma once

#include <vector>

#include "Runtime/Math/Rect.h"

class Texture2D;

// Packs the textures into the atlas, `padding` pixels apart, and returns their UV rectangles in `places`.
// Returns false, and leaves the atlas unchanged, if they do not fit in the maximum size or one is not
// readable.
bool PackTextures(Texture2D& atlas, const std::vector<Texture2D*>& textures, int32_t padding,
                  int32_t maximumSize, std::vector<Rectf>& places);
