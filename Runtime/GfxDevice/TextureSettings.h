#pragma once

#include <cstdint>

enum TextureDimension : int32_t {
    kTextureDimensionNone = 0,
    kTextureDimension1D = 1,
    kTextureDimension2D = 2,
    kTextureDimension3D = 3,
    kTextureDimensionCube = 4,
    kTextureDimensionRectangle = 5,  // a render texture whose size is no power of two
    kTextureDimensionAny = 6,
};

// How texture coordinates come about, besides being read from the mesh.
enum TexGenMode : int32_t {
    kTexGenNone = 0,
    kTexGenSphereMap = 1,
    kTexGenObjectLinear = 2,
    kTexGenEyeLinear = 3,
    kTexGenCubeReflect = 4,
    kTexGenCubeNormal = 5,
};

// How a texture is sampled.
struct TextureSampling {
    int32_t filter = 1;  // 0 point, 1 bilinear, 2 trilinear
    int32_t wrap = 0;    // 0 repeat, 1 clamp
    float anisotropy = 1;
    bool hasMipMaps = false;
};

// Which texture environment a unit was set up from, so that it need not be set up again.
struct TexEnvStamp {
    int32_t uniqueID = 0;
    int32_t changeCount = 0;

    bool operator==(const TexEnvStamp&) const = default;
};

// A texture that can be drawn into. Names of GL objects; 0 where there is none.
struct RenderSurface {
    uint32_t texture = 0;
    uint32_t framebuffer = 0;
    uint32_t depthBuffer = 0;
    int32_t width = 0;
    int32_t height = 0;
};
