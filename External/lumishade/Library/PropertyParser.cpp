#include <algorithm>

#include "External/lumishade/Library/LumishadeParser.h"

namespace Lumishade {

float Parser::ParseNumber() {
    return Take(TokenKind::kNumber).number;
}

int32_t Parser::ParseInteger() {
    constexpr float kMost = 2'000'000'000;
    return static_cast<int32_t>(std::clamp(ParseNumber(), -kMost, kMost));
}

std::optional<FloatOrProperty> Parser::TryParseValue() {
    if (m_Token.Is(TokenKind::kNumber)) return ParseNumber();
    if (m_Token.Is(TokenKind::kPropertyReference))
        return FastPropertyName(Take(TokenKind::kPropertyReference).content);
    return std::nullopt;
}

FloatOrProperty Parser::ParseValue() {
    const std::optional<FloatOrProperty> value = TryParseValue();
    if (!value) Fail();
    return *value;
}

ColorOrProperty Parser::ParseColor() {
    if (m_Token.Is(TokenKind::kPropertyReference))
        return FastPropertyName(Take(TokenKind::kPropertyReference).content);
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
    if (Accept(TokenKind::kOn)) return true;
    if (Accept(TokenKind::kOff)) return false;
    Fail();
}

void Parser::ParseProperties() {
    Advance();
    Skip('{');
    PropertyDeclarations defaults;
    PropertyDeclarations statics;
    while (m_Token.Is(TokenKind::kName)) {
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
    declaration.name.Init(Take(TokenKind::kName).content);
    Skip('(');
    declaration.description = Take(TokenKind::kString).content;
    Skip(',');
    isStatic = Accept(TokenKind::kStatic);

    if (m_Token.Is(TokenKind::kTextureKind)) {
        declaration.type = PropertyType::kTexture;
        const TextureDimension dimension = TakeValue<TextureDimension>(TokenKind::kTextureKind);
        SkipToDefault();
        declaration.texture = ParseTextureDefault(dimension);
    } else if (Accept(TokenKind::kRange)) {
        declaration.type = PropertyType::kRange;
        Skip('(');
        declaration.value.y = ParseNumber();
        Skip(',');
        declaration.value.z = ParseNumber();
        Skip(')');
        SkipToDefault();
        declaration.value.x = ParseNumber();
    } else if (Accept(TokenKind::kFloat)) {
        SkipToDefault();
        const bool isNumber = m_Token.Is(TokenKind::kNumber);
        declaration.type = isNumber ? PropertyType::kFloat : PropertyType::kVector;
        declaration.value = isNumber ? Vector4f{ParseNumber(), 0, 0, 0} : ResolveVectorValue(ParseColor());
    } else {
        declaration.type = m_Token.Is(TokenKind::kColor) ? PropertyType::kColor : PropertyType::kVector;
        if (!Accept(TokenKind::kColor) && !Accept(TokenKind::kVector)) Fail();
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
    desc.defaultTexture.Init(Take(TokenKind::kString).content);
    if (!Accept('{')) return desc;
    while (!m_Token.Is('}')) ParseTextureOption(desc);
    Skip('}');
    return desc;
}

void Parser::ParseTextureOption(TexturePropertyDesc& desc) {
    if (Accept(TokenKind::kTexGen)) {
        desc.texGen = TakeValue<TexGenMode>(TokenKind::kTexGenMode);
    } else if (Accept(TokenKind::kLightmapMode)) {
        desc.isLightmap = true;
    } else if (Accept(TokenKind::kMatrix)) {
        desc.hasMatrix = true;
        if (m_Token.Is(TokenKind::kPropertyReference)) {
            desc.matrixProperty.Init(Take(TokenKind::kPropertyReference).content);
        } else {
            desc.matrixProperty = {};
            desc.matrix = ParseMatrixBlock();
        }
    } else {
        // A texture kind is accepted here but ignored: the declared one applies.
        Take(TokenKind::kTextureKind);
    }
}

Matrix4x4f Parser::ParseMatrixBlock() {
    Matrix4x4f matrix = Matrix4x4f::identity;
    Skip('{');
    while (!m_Token.Is('}')) {
        const bool isScale = m_Token.Is(TokenKind::kScale);
        if (!isScale && !m_Token.Is(TokenKind::kTranslate)) Fail();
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
