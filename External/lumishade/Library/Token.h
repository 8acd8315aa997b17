#pragma once

#include <cstdint>
#include <string>

namespace Lumishade {

enum class TokenKind : uint8_t {
    End,
    // `character` says which.
    Character,
    Name,
    // A name in square brackets: a reference to the property of that name.
    PropertyReference,
    String,
    Number,

    // Keywords whose `value` says which one of a family it is.
    BlendFactor,
    Channel,
    ColorMaterialMode,
    ColorMaskValue,
    Comparison,
    CullFace,
    DepthWriteMode,
    FogMode,
    TexGenMode,
    TextureKind,
    TextureSource,

    // Keywords without a value.
    AlphaTest,
    AlphaToMask,
    Ambient,
    Bind,
    BindChannels,
    Blend,
    BlendColor,
    BorderScale,
    Category,
    ClearColor,
    ClearDepth,
    Color,
    ColorMask,
    ColorMaterial,
    Combine,
    ConstantColor,
    Cull,
    Density,
    Diffuse,
    Dot3,
    Dot3RGBA,
    Double,
    Emission,
    Fallback,
    Flat,
    Float,
    Fog,
    GrabPass,
    Keywords,
    LOD,
    Lerp,
    Lighting,
    LightmapMode,
    Local,
    Material,
    Matrix,
    Mode,
    NameCommand,
    Off,
    OffScreenPass,
    Offset,
    On,
    One,
    Pass,
    Program,
    Properties,
    Quad,
    Range,
    Scale,
    ScriptName,
    ScriptPass,
    SeparateSpecular,
    SetTexture,
    ShadeModel,
    Shader,
    Shininess,
    Smooth,
    Specular,
    Static,
    SubProgram,
    SubShader,
    Tags,
    TexCount,
    TexGen,
    TextureName,
    TextureScale,
    TextureSize,
    Translate,
    UsePass,
    Vector,
    ZTest,
    ZWrite,
};

struct Token {
    TokenKind kind = TokenKind::End;
    char character = 0;
    int32_t value = 0;
    float number = 0;
    // Exactly as written, for error messages.
    std::string text;
    // The name without its brackets, or the string without its quotes.
    std::string content;

    bool Is(TokenKind wanted) const { return kind == wanted; }
    bool Is(char wanted) const { return kind == TokenKind::Character && character == wanted; }
};

}  // namespace Lumishade
