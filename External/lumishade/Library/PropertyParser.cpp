#include <algorithm>

#include "External/lumishade/Library/LumishadeParser.h"

namespace Lumishade {

float Parser::ParseNumber() {
    return Take(TokenKind::Number).number;
}

int32_t Parser::ParseInteger() {
    constexpr float kMost = 2'000'000'000;
    return static_cast<int32_t>(std::clamp(ParseNumber(), -kMost, kMost));
}

std::optional<FloatOrProperty> Parser::TryParseValue() {
    if (m_Token.Is(TokenKind::Number)) return ParseNumber();
    if (m_Token.Is(TokenKind::PropertyReference))
        return FastPropertyName(Take(TokenKind::PropertyReference).content);
    return std::nullopt;
}

FloatOrProperty Parser::ParseValue() {
    const std::optional<FloatOrProperty> value = TryParseValue();
    if (!value) Fail();
    return *value;
}

ColorOrProperty Parser::ParseColor() {
    if (m_Token.Is(TokenKind::PropertyReference))
        return FastPropertyName(Take(TokenKind::PropertyReference).content);
    ColorOrProperty color(0, 0, 0, 1);
    Skip('(');
    color.components[0] = ParseValue();
    Skip(',');
    color.components[1] = ParseValue();
    Skip(',');
    color.components[2] = ParseValue();
    if (Accept(',')) color.components[3] = ParseValue();
    Skip(')');
    return color;
}

bool Parser::ParseSwitch() {
    if (Accept(TokenKind::On)) return true;
    if (Accept(TokenKind::Off)) return false;
    Fail();
}

void Parser::ParseProperties() {
    Advance();
    Skip('{');
    PropertyDeclarations defaults;
    PropertyDeclarations statics;
    while (m_Token.Is(TokenKind::Name)) {
        bool isStatic = false;
        PropertyDeclaration declaration = ParsePropertyDeclaration(isStatic);
        (isStatic ? statics : defaults).push_back(std::move(declaration));
    }
    Skip('}');
    m_Shader.SetPropertyLists(defaults, statics);
}

// _Name ("Description", type) = default
PropertyDeclaration Parser::ParsePropertyDeclaration(bool& isStatic) {
    PropertyDeclaration declaration;
    declaration.name.Init(Take(TokenKind::Name).content);
    Skip('(');
    declaration.description = Take(TokenKind::String).content;
    Skip(',');
    isStatic = Accept(TokenKind::Static);

    if (m_Token.Is(TokenKind::TextureKind)) {
        declaration.type = PropertyType::Texture;
        const TextureDimension dimension = TakeValue<TextureDimension>(TokenKind::TextureKind);
        SkipToDefault();
        declaration.texture = ParseTextureDefault(dimension);
    } else if (Accept(TokenKind::Range)) {
        declaration.type = PropertyType::Range;
        Skip('(');
        declaration.value.y = ParseNumber();
        Skip(',');
        declaration.value.z = ParseNumber();
        Skip(')');
        SkipToDefault();
        declaration.value.x = ParseNumber();
    } else if (Accept(TokenKind::Float)) {
        SkipToDefault();
        const bool isNumber = m_Token.Is(TokenKind::Number);
        declaration.type = isNumber ? PropertyType::Float : PropertyType::Vector;
        declaration.value = isNumber ? Vector4f{ParseNumber(), 0, 0, 0} : ResolveVectorValue(ParseColor());
    } else {
        declaration.type = m_Token.Is(TokenKind::Color) ? PropertyType::Color : PropertyType::Vector;
        if (!Accept(TokenKind::Color) && !Accept(TokenKind::Vector)) Fail();
        SkipToDefault();
        declaration.value = ResolveVectorValue(ParseColor());
    }
    return declaration;
}

void Parser::SkipToDefault() {
    Skip(')');
    Skip('=');
}

// "white" { options }
TexturePropertyDesc Parser::ParseTextureDefault(TextureDimension dimension) {
    TexturePropertyDesc desc;
    desc.dimension = dimension;
    desc.defaultTexture.Init(Take(TokenKind::String).content);
    if (!Accept('{')) return desc;
    while (!m_Token.Is('}')) ParseTextureOption(desc);
    Skip('}');
    return desc;
}

void Parser::ParseTextureOption(TexturePropertyDesc& desc) {
    if (Accept(TokenKind::TexGen)) {
        desc.texGen = TakeValue<TexGenMode>(TokenKind::TexGenMode);
    } else if (Accept(TokenKind::LightmapMode)) {
        desc.isLightmap = true;
    } else if (Accept(TokenKind::Matrix)) {
        desc.hasMatrix = true;
        if (m_Token.Is(TokenKind::PropertyReference)) {
            desc.matrixProperty.Init(Take(TokenKind::PropertyReference).content);
        } else {
            desc.matrixProperty = {};
            desc.matrix = ParseMatrixBlock();
        }
    } else {
        // A texture kind is accepted here but ignored: the declared one applies.
        Take(TokenKind::TextureKind);
    }
}

Matrix4x4f Parser::ParseMatrixBlock() {
    Matrix4x4f matrix = Matrix4x4f::identity;
    Skip('{');
    while (!m_Token.Is('}')) {
        const bool isScale = m_Token.Is(TokenKind::Scale);
        if (!isScale && !m_Token.Is(TokenKind::Translate)) Fail();
        Advance();
        Skip('(');
        for (int axis = 0; axis < 3; ++axis) {
            if (axis > 0) Skip(',');
            matrix.Get(axis, isScale ? axis : 3) = ParseNumber();
        }
        Skip(')');
    }
    Skip('}');
    return matrix;
}

}  // namespace Lumishade
