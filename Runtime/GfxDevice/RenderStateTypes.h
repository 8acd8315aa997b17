#pragma once

#include <cstdint>

#include "Runtime/Utilities/EnumFlags.h"

// The values of the fixed-function render state, shared by the shader language and the device.

// For the depth test and the alpha test.
enum CompareFunction : int32_t {
    kCompareDisabled = 0,
    kCompareNever,
    kCompareLess,
    kCompareEqual,
    kCompareLessEqual,
    kCompareGreater,
    kCompareNotEqual,
    kCompareGreaterEqual,
    kCompareAlways,
};

enum DepthWriteMode : int32_t { kDepthWriteOff = 0, kDepthWriteOn, kDepthWriteFirstPass };

enum CullMode : int32_t { kCullOff = 0, kCullFront, kCullBack };

enum BlendFactor : int32_t {
    kBlendZero = 0,
    kBlendOne,
    kBlendDstColor,
    kBlendSrcColor,
    kBlendOneMinusDstColor,
    kBlendSrcAlpha,
    kBlendOneMinusSrcColor,
    kBlendDstAlpha,
    kBlendOneMinusDstAlpha,
    kBlendSrcAlphaSaturate,
    kBlendOneMinusSrcAlpha,
    // OpenGL ES 1.1 has no constant blend colour.
    kBlendConstantColor,
    kBlendOneMinusConstantColor,
    kBlendConstantAlpha,
    kBlendOneMinusConstantAlpha,
    // A pass resolves these two before they reach the device.
    kBlendAppSrcAdd,
    kBlendAppDstAdd,
};

enum ColorWriteMask : int32_t {
    kColorWriteAlpha = 1,
    kColorWriteBlue = 2,
    kColorWriteGreen = 4,
    kColorWriteRed = 8,
    kColorWriteAll = kColorWriteRed | kColorWriteGreen | kColorWriteBlue | kColorWriteAlpha,
};

// What clearing a render target resets.
enum ClearedBuffers : uint32_t { kClearColorBuffer = 1, kClearDepthBuffer = 2 };
template <>
constexpr bool kIsFlagEnum<ClearedBuffers> = true;

enum FogMode : int32_t {
    kFogModeFromProperty = -1,  // a pass resolves this before it reaches the device
    kFogOff = 0,
    kFogLinear,
    kFogExp,
    kFogExp2,
};

// Which material colours the vertex colour replaces.
enum ColorMaterialMode : int32_t {
    kColorMaterialOff = 0,
    kColorMaterialAmbient,
    kColorMaterialDiffuse,
    kColorMaterialSpecular,
    kColorMaterialEmission,
    kColorMaterialAmbientAndDiffuse,
};

// How the device restores the unit length of normals under a scaled matrix.
enum Normalization : int32_t { kNormalsUnchanged = 0, kNormalsRescaled, kNormalsNormalized };
