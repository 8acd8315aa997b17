#pragma once

#include "Runtime/Images/Image.h"

// Fills the next mip level, of half the size in each direction but at least one pixel, with the averages of
// four pixels each. Both have the same format, which is not compressed.
void MakeMipLevel(const ImageView& larger, const ImageView& smaller);
