#pragma once

#include <cstdint>
#include <string>

namespace Lumishade {

enum class TokenKind : uint8_t {
    kEnd,
    // `character` says which.
    kCharacter,
    kName,
    // A name in square brackets: a reference to the property of that name.
    kPropertyReference,
    kString,
    kNumber,

    // Keywords whose `value` says which one of a family it is.
    kBlendFactor,
    kChannel,
    kColorMaterialMode,
    kColorMaskValue,
    kComparison,
    kCullFace,
    kDepthWriteMode,
    kFogMode,
    kTexGenMode,
    kTextureKind,
    kTextureSource,

    // Keywords without a value.
    kAlphaTest,
    kAlphaToMask,
    kAmbient,
    kBind,
    kBindChannels,
    kBlend,
    kBlendColor,
    kBorderScale,
    kCategory,
    kClearColor,
    kClearDepth,
    kColor,
    kColorMask,
    kColorMaterial,
    kCombine,
    kConstantColor,
    kCull,
    kDensity,
    kDiffuse,
    kDot3,
    kDot3RGBA,
    kDouble,
    kEmission,
    kFallback,
    kFlat,
    kFloat,
    kFog,
    kGrabPass,
    kKeywords,
    kLOD,
    kLerp,
    kLighting,
    kLightmapMode,
    kLocal,
    kMaterial,
    kMatrix,
    kMode,
    kNameCommand,
    kOff,
    kOffScreenPass,
    kOffset,
    kOn,
    kOne,
    kPass,
    kProgram,
    kProperties,
    kQuad,
    kRange,
    kScale,
    kScriptName,
    kScriptPass,
    kSeparateSpecular,
    kSetTexture,
    kShadeModel,
    kShader,
    kShininess,
    kSmooth,
    kSpecular,
    kStatic,
    kSubProgram,
    kSubShader,
    kTags,
    kTexCount,
    kTexGen,
    kTextureName,
    kTextureScale,
    kTextureSize,
    kTranslate,
    kUsePass,
    kVector,
    kZTest,
    kZWrite,
};

struct Token {
    TokenKind kind = TokenKind::kEnd;
    char character = 0;
    int32_t value = 0;
    float number = 0;
    // Exactly as written, for error messages.
    std::string text;
    // The name without its brackets, or the string without its quotes.
    std::string content;

    bool Is(TokenKind wanted) const { return kind == wanted; }
    bool Is(char wanted) const { return kind == TokenKind::kCharacter && character == wanted; }
};

}  // namespace Lumishade
