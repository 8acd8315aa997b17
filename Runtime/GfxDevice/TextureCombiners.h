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
    // Flags added to a source: use its alpha; use one minus its value.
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
    kCombineMultiplyAdd = 0xA0,        // A * source + B; not in OpenGL ES
    kCombineMultiplyAddSigned = 0xC0,  // not in OpenGL ES
    kCombineMultiplySubtract = 0xE0,   // not in OpenGL ES
};

constexpr CombinerCode MakeCombinerCode(uint32_t a, uint32_t function, uint32_t b, uint32_t scale = 1) {
    return scale << 24 | a << 16 | function << 8 | b;
}

// One texture stage of a pass, as passed to CreateTextureCombiners.
struct CombinerStage {
    CombinerCode color;
    CombinerCode alpha;
    // Whether the device has the kind of texture that the stage samples.
    bool isTextureSupported = true;
    // Whether the stage samples "_LightTextureB0"; devices with two units skip it.
    bool isSecondLightTexture = false;
};

// The combiner functions of a pass, one texture unit each.
struct TextureCombiners {
    // The stage of a unit that only clamps the lit colour to 1 for the next unit. It needs some 2D texture,
    // and black as its constant colour.
    static constexpr int32_t kClampsLight = -1;

    struct Unit {
        int32_t stage;  // index into the stages passed to CreateTextureCombiners, or kClampsLight
        CombinerCode color;
        CombinerCode alpha;
    };
    std::vector<Unit> units;
};

// Identifies everything that a pass's texture stages depend on. The device skips the setup while it is
// unchanged.
struct CombinerInputs {
    const TextureCombiners* combiners = nullptr;
    const void* sheet = nullptr;
    uint32_t sheetRevision = 0;
    int32_t lightmapTexture = 0;
    Vector4f lightmapTilingAndOffset;

    bool operator==(const CombinerInputs&) const = default;
};
