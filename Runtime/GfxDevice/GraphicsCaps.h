#pragma once

#include <cstdint>
#include <string>

// The capabilities of the graphics device, which decide the sub-shaders that can run.
struct GraphicsCaps {
    // Empty until there is a GL context.
    std::string renderer;
    std::string vendor;
    std::string version;

    int32_t textureUnits = 1;
    int32_t maxTextureSize = 1024;
    float maxAnisotropy = 1;

    bool hasNonPowerOfTwoTextures = false;
    bool hasCubeMaps = false;
    bool has3DTextures = false;
    bool hasRectangleTextures = false;
    bool hasRenderTextures = true;
    bool hasImageEffects = true;
    bool hasLightTextures = true;
    // Blending with SrcColor as source or DstColor as destination, and with a constant colour.
    bool hasColorBlendFactors = true;
    bool hasConstantBlendFactors = false;

    // Which buffers are cleared before the skybox is drawn.
    bool preclearsSkybox = true;
    bool clearsSkyboxColor = true;

    float rgbaEncodeBias = 0;
    // The polygon offset of an object's later passes, which keeps them in front of its first.
    float additionalPassOffsetFactor = 0;
    float additionalPassOffsetUnits = -1;
};

extern GraphicsCaps gGraphicsCaps;

// Queries the current GL context. Without one, `caps` is left unchanged.
void FillGraphicsCaps(GraphicsCaps& caps);
