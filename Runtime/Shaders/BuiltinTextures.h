#pragma once

#include <cstdint>

#include "Runtime/Images/TextureFormat.h"

class Texture2D;

// Makes the textures that shaders know by name, such as "white", and installs them as global properties.
void InitializeBuiltinTextures();

// The name on the device of the texture that stands in for a missing one of a TextureDimension; 0 for kinds
// that the device lacks.
int32_t GetBuiltinTexture(int32_t dimension);

// White, 4 x 4.
Texture2D* GetWhiteTexture();
// How light falls off: 1 over the distance from the centre in both directions, 2 along the squared distance.
Texture2D* GetAttenuationTexture(int32_t kind);

// A texture that is computed, each pixel from its position and the texture's size. The format has one byte a
// pixel.
Texture2D* MakeBuiltinTexture(int32_t width, int32_t height, TextureFormat format,
                              uint8_t (*getPixel)(int32_t x, int32_t y, int32_t width, int32_t height));
