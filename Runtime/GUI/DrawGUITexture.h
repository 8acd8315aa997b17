#pragma once

#include <cstdint>
#include <string>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/GUI/RectOffset.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Rect.h"

class Shader;
class Texture;

// Draws a texture into a rectangle, with y downwards. `source` is the part of the texture that is shown, from
// 0 to 1. The borders, in pixels, are not stretched. Without a material, a colour of 0.5 leaves the texture
// untinted.
void DrawGUITexture(const Rectf& rect, Texture* texture, const Rectf& source, const RectOffset& border,
                    const ColorRGBA32& color, Material* material);
void DrawGUITexture(const Rectf& rect, Texture* texture, const ColorRGBA32& color, Material* material);

// The same with y upwards, for the camera that is being rendered.
void DrawElementTexture(const Rectf& rect, Texture& texture, const RectOffset& border,
                        const ColorRGBA32& color, Shader* replacementShader,
                        const std::string& replacementTag);

// Draws what is in the device's dynamic buffer with every pass.
void DrawChunkWithMaterial(Material& material, Shader& shader, int32_t subShader);
