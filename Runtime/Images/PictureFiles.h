#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/Images/Image.h"

// PNG and JPEG files. Their first row is the top one, which comes last in an Image.

// Overwrites an existing file. Returns false if the file cannot be written or the image has a compressed
// format.
bool WritePNGFile(const ImageView& image, const std::string& path);
// Returns no bytes on failure.
std::vector<uint8_t> EncodePNG(const ImageView& image);

// Detects PNG or JPEG by the first bytes. The result is RGB24, or ARGB32 if the file has transparency. For
// damaged files and other data it is empty, and `error` has the reason.
Image DecodePicture(const void* data, size_t size, std::string& error);
Image DecodePNG(const void* data, size_t size, std::string& error);
Image DecodeJPEG(const void* data, size_t size, std::string& error);
