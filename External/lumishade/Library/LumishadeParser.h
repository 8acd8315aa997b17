#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "External/lumishade/Library/Token.h"

namespace Lumishade {

// Reads one shader text, one routine for each construct of the language. Each routine begins at its
// construct's first token and ends after its last one. What stands inside a construct starts as a copy of its
// state, so that state commands reach inwards only.
class Parser {
 public:
    explicit Parser(IntShader& shader) : m_Shader(shader) {}

    // False at the first syntax error, which is reported.
    bool ParseText();
    // Reads only the shader's name and properties, and stops silently at a syntax error.
    void ParseHeaderOnly();

 private:
    // Thrown at the token where the text stops making sense.
    struct SyntaxError {};

    void Advance();
    [[noreturn]] void Fail() const { throw SyntaxError(); }
    bool Accept(TokenKind kind);
    bool Accept(char character);
    Token Take(TokenKind kind);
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
    TexturePropertyDesc ParseTextureDefault(int32_t dimension);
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
    // The next token, not yet part of any construct.
    Token m_Token;
    int m_CategoryDepth = 0;
};

}  // namespace Lumishade
