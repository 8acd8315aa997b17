#pragma once

#include <vector>

#include "Runtime/Math/Rect.h"

class Texture2D;

// Puts the textures side by side into the atlas, with so many pixels between them, and gives the place of
// each as a part of the atlas, 0 to 1. False when they don't fit into a square of the maximum size, or one
// cannot be read; the atlas is then as it was.
bool PackTextures(Texture2D& atlas, const std::vector<Texture2D*>& textures, int32_t padding,
                  int32_t maximumSize, std::vector<Rectf>& places);
