#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Math/Vector4.h"

// One combiner function, for the colour or the alpha of a texture stage:
//   bits 24-31  scale: 1, 2 or 4
//   bits 16-23  source A
//   bits 8-15   function; those of three operands hold a source in their low bits
//   bits 0-7    source B
using CombinerCode = uint32_t;

enum CombinerSource : uint32_t {
    kCombinePrevious = 0,
    kCombineTexture = 1,
    kCombineConstant = 2,
    kCombinePrimary = 3,
    // Added to a source: its alpha, and one minus it.
    kCombineAlpha = 4,
    kCombineOneMinus = 8,
};

enum CombinerFunction : uint32_t {
    kCombineReplace = 0,
    kCombineModulate = 1,
    kCombineAdd = 2,
    kCombineAddSigned = 3,
    kCombineSubtract = 4,
    kCombineDot3 = 6,
    kCombineDot3RGBA = 7,
    kCombineLerp = 0x80,               // from A to B by the source
    kCombineMultiplyAdd = 0xA0,        // A times the source plus B; no function of OpenGL ES
    kCombineMultiplyAddSigned = 0xC0,  // nor this
    kCombineMultiplySubtract = 0xE0,   // nor this
};

// A texture stage whose combiner functions are offered to the device.
struct CombinerStage {
    CombinerCode color;
    CombinerCode alpha;
    // Whether the device has the kind of texture that the stage samples.
    bool isTextureSupported = true;
    // Samples "_LightTextureB0", which small devices do without.
    bool isSecondLightTexture = false;
};

// The combiner functions of a pass, one texture unit each.
struct TextureCombiners {
    struct Unit {
        int32_t stage;  // the number that the stage had among those offered
        CombinerCode color;
        CombinerCode alpha;
    };
    std::vector<Unit> units;
};

// What the textures and colours of a pass are read from. While it is the same, applying them again changes
// nothing.
struct CombinerInputs {
    const TextureCombiners* combiners = nullptr;
    const void* sheet = nullptr;
    uint32_t sheetRevision = 0;
    int32_t lightmapTexture = 0;
    Vector4f lightmapTilingAndOffset;

    bool operator==(const CombinerInputs&) const = default;
};
