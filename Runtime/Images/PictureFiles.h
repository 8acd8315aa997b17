#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/Images/Image.h"

// Pictures in the PNG and JPEG formats, whose first row is the top one and comes last in an Image.

// Replaces what is at the path. False when the file cannot be written or the image has a compressed format.
bool WritePNGFile(const ImageView& image, const std::string& path);
// Empty when that fails.
std::vector<uint8_t> EncodePNG(const ImageView& image);

// Either format, told by the first bytes: RGB24, or ARGB32 when the picture has transparency. Damaged
// pictures and other data give an empty image and the reason.
Image DecodePicture(const void* data, size_t size, std::string& error);
Image DecodePNG(const void* data, size_t size, std::string& error);
Image DecodeJPEG(const void* data, size_t size, std::string& error);
