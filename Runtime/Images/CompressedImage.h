#pragma once

#include <cstddef>
#include <cstdint>

#include "Runtime/Images/Image.h"

// Decodes an image of one of the compressed formats, for devices that cannot read them, into RGBA32. Its
// first row of blocks is the bottom one. Empty when there are fewer bytes than the size asks for.
Image DecompressImage(TextureFormat format, int32_t width, int32_t height, const uint8_t* data, size_t size);

// The decoders behind it, which trust the amount of data.
void DecodeDXT(TextureFormat format, const uint8_t* data, const ImageView& image);
void DecodePVRTC(TextureFormat format, const uint8_t* data, const ImageView& image);
