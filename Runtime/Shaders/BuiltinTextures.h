#pragma once

#include <cstdint>

#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Images/TextureFormat.h"

class Texture2D;

// Creates the textures that shaders refer to by name, such as "white", and installs them as global
// properties.
void InitializeBuiltinTextures();

// The GL name of the fallback texture for a dimension; 0 for dimensions that the device lacks.
int32_t GetBuiltinTexture(TextureDimension dimension);

// White, 4 x 4.
Texture2D* GetWhiteTexture();
enum AttenuationTextureKind {
    kAttenuationRadial,  // 2D, by the distance from the centre
    kAttenuationRamp,    // 1D, by the squared distance
};
Texture2D* GetAttenuationTexture(AttenuationTextureKind kind);

// Creates a texture whose pixels are computed from their position. The format must have one byte per pixel.
Texture2D* MakeBuiltinTexture(int32_t width, int32_t height, TextureFormat format,
                              uint8_t (*getPixel)(int32_t x, int32_t y, int32_t width, int32_t height));
