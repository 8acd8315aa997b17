#pragma once

#include <cstdint>

#include "Runtime/Math/Rect.h"

enum TextureDimension : int32_t {
    kTextureDimensionUnknown = -1,  // of a property that no sheet has
    kTextureDimensionNone = 0,
    kTextureDimension1D = 1,
    kTextureDimension2D = 2,
    kTextureDimension3D = 3,
    kTextureDimensionCube = 4,
    kTextureDimensionRectangle = 5,  // a render texture whose size is not a power of two
    kTextureDimensionAny = 6,
};

// How texture coordinates are generated when they are not read from the mesh.
enum TexGenMode : int32_t {
    kTexGenUnknown = -1,  // of a property that no sheet has
    kTexGenNone = 0,
    kTexGenSphereMap = 1,
    kTexGenObjectLinear = 2,
    kTexGenEyeLinear = 3,
    kTexGenCubeReflect = 4,
    kTexGenCubeNormal = 5,
};

enum FilterMode : int32_t { kFilterPoint = 0, kFilterBilinear = 1, kFilterTrilinear = 2 };
enum TextureWrapMode : int32_t { kTextureWrapRepeat = 0, kTextureWrapClamp = 1 };

// The depth buffer of a render texture.
enum DepthFormat : int32_t { kDepthNone = 0, kDepth16Bits = 1, kDepth24Bits = 2 };

// How a texture is sampled.
struct TextureSampling {
    FilterMode filter = kFilterBilinear;
    TextureWrapMode wrap = kTextureWrapRepeat;
    float anisotropy = 1;
    bool hasMipMaps = false;
};

// Identifies the TexEnv state that a unit was last set up from, to skip redundant setups.
struct TexEnvStamp {
    int32_t uniqueID = 0;
    int32_t changeCount = 0;

    bool operator==(const TexEnvStamp&) const = default;
};

// The GL objects of a render target; a name is 0 where the object does not exist.
struct RenderSurface {
    uint32_t texture = 0;
    uint32_t framebuffer = 0;
    uint32_t depthBuffer = 0;
    int32_t width = 0;
    int32_t height = 0;
    // The viewport to set whenever the surface becomes the target.
    RectInt viewport;
};
