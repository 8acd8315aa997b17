#pragma once

#include <cstdint>
#include <string>

// What the graphics device can do. Shaders choose their sub-shaders by it and lights their textures.
struct GraphicsCaps {
    // Empty until there is a GL context.
    std::string renderer;
    std::string vendor;
    std::string version;

    int32_t textureUnits = 1;
    int32_t lights = 8;
    int32_t maxTextureSize = 1024;
    float maxAnisotropy = 1;

    bool hasNonPowerOfTwoTextures = false;
    bool hasCubeMaps = false;
    bool has3DTextures = false;
    bool hasRectangleTextures = false;
    bool hasRenderTextures = true;
    bool hasRenderToCubeMap = false;
    bool hasUnreliableCubeTargets = true;
    bool hasImageEffects = true;
    bool hasLightTextures = true;
    // Blending with SrcColor as source or DstColor as destination, and with a constant colour.
    bool hasColorBlendFactors = true;
    bool hasConstantBlendFactors = false;

    // How the sky is cleared: depth before it is drawn, but not colour.
    bool preclearsSkybox = true;
    bool clearsSkyboxColor = false;

    // Choose the textures of pixel lights.
    bool hasPointLightTextures = false;
    bool hasSpotCubeCookies = false;

    // Whether vertex colours are stored blue first.
    bool swapsVertexColors = false;
    float rgbaEncodeBias = 0;
    // Draws the passes after an object's first one a little nearer, so that they cover it.
    float additionalPassOffsetFactor = 0;
    float additionalPassOffsetUnits = -1;
};

extern GraphicsCaps gGraphicsCaps;

// Asks the current GL context. Without one the values stay as they are.
void FillGraphicsCaps(GraphicsCaps& caps);
