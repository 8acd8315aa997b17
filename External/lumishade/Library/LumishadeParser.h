#pragma once

#include <memory>
#include <optional>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "External/lumishade/Library/Token.h"

namespace Lumishade {

// A recursive-descent parser for shader source. Each function starts at its construct's first token and
// consumes its last. A nested construct starts with a copy of the enclosing state, so state commands apply
// inwards only.
class Parser {
 public:
    explicit Parser(IntShader& shader) : m_Shader(shader) {}

    // Reports the first syntax error and returns false.
    bool ParseText();
    // Reads only the shader's name and properties, and stops silently at a syntax error.
    void ParseHeaderOnly();

 private:
    // Thrown at the first unexpected token.
    struct SyntaxError {};

    void Advance();
    [[noreturn]] void Fail() const { throw SyntaxError(); }
    bool Accept(TokenKind kind);
    bool Accept(char character);
    Token Take(TokenKind kind);
    // Takes a keyword of a family, and returns the enumerator that it stands for.
    template <class Enum>
    Enum TakeValue(TokenKind kind) {
        return static_cast<Enum>(Take(kind).value);
    }
    void Skip(char character);

    // Structure: LumishadeParser.cpp
    void ParseShaderHeader();
    void ParseShaderBlock();
    void ParseItems(const ShaderState& outer);
    void ParseCategory(const ShaderState& outer);
    void ParseSubShader(const ShaderState& outer);
    void ParseFallback();
    std::shared_ptr<Pass> ParsePass(const ShaderState& outer);
    std::shared_ptr<Pass> ParseGrabPass(const ShaderState& outer);
    std::shared_ptr<Pass> ParseOffScreenPass(const ShaderState& outer);
    std::shared_ptr<Pass> ParseScriptPass(const ShaderState& outer);
    void ParsePassBody(Pass& pass);
    bool ParseRenderToTextureOption(R2TPass& pass);

    // Properties and values: PropertyParser.cpp
    void ParseProperties();
    PropertyDeclaration ParsePropertyDeclaration(bool& isStatic);
    void SkipToDefault();
    TexturePropertyDesc ParseTextureDefault(TextureDimension dimension);
    void ParseTextureOption(TexturePropertyDesc& desc);
    Matrix4x4f ParseMatrixBlock();
    float ParseNumber();
    int32_t ParseInteger();
    std::optional<FloatOrProperty> TryParseValue();
    FloatOrProperty ParseValue();
    ColorOrProperty ParseColor();
    bool ParseSwitch();

    // State commands: StateCommandParser.cpp
    void ParseStateCommands(ShaderState& target);
    bool ParseStateCommand(ShaderState& target);
    bool ParseUnusedCommand();
    void ParseTags(Tags& tags);
    void ParseBindChannels(VertexChannelBindings& bindings);
    void ParseBind(VertexChannelBindings& bindings);
    void ParseMaterial(RenderState& state);
    void ParseFog(RenderState& state);
    void ParseAlphaTest(RenderState& state);
    void ParseBlend(RenderState& state);

    // Texture stages and GPU programs: TextureStageParser.cpp
    TextureStage ParseTextureStage();
    void ParseCombine(TextureStage& stage);
    CombinerCode ParseCombineExpression();
    CombinerCode ParseCombineSource();
    CombinerCode ParseCombineScale();
    void ParseProgram();
    void ParseProgramBody();

    IntShader& m_Shader;
    // The lookahead token.
    Token m_Token;
    int m_CategoryDepth = 0;
};

}  // namespace Lumishade
