#include "External/lumishade/Library/GpuProgramTexts.h"
#include "External/lumishade/Library/LumishadeParser.h"
#include "Runtime/Shaders/ShaderKeywords.h"

namespace Lumishade {

// SetTexture [name] { commands }
TextureStage Parser::ParseTextureStage() {
    Advance();
    TextureStage stage;
    stage.texture.Init(Take(TokenKind::PropertyReference).content);
    if (!Accept('{')) return stage;
    while (!Accept('}')) {
        if (Accept(TokenKind::ConstantColor)) {
            stage.constantColor = ParseColor();
        } else if (Accept(TokenKind::Combine)) {
            ParseCombine(stage);
        } else {
            Take(TokenKind::Matrix);
            stage.matrix.Init(Take(TokenKind::PropertyReference).content);
        }
    }
    return stage;
}

void Parser::ParseCombine(TextureStage& stage) {
    stage.color = stage.alpha = ParseCombineExpression();
    if (!Accept(',')) return;
    // The alpha combiner always reads the alpha of both sources.
    constexpr CombinerCode kAlphaOfBoth = MakeCombinerCode(kCombineAlpha, 0, kCombineAlpha, 0);
    stage.alpha = ParseCombineExpression() | kAlphaOfBoth;
}

CombinerCode Parser::ParseCombineExpression() {
    const CombinerCode a = ParseCombineSource();
    CombinerCode function = kCombineReplace;
    if (Accept('+')) {
        function = Accept('-') ? kCombineAddSigned : kCombineAdd;
    } else if (Accept('-')) {
        function = kCombineSubtract;
    } else if (Accept(TokenKind::Dot3)) {
        function = kCombineDot3;
    } else if (Accept(TokenKind::Dot3RGBA)) {
        function = kCombineDot3RGBA;
    } else if (Accept(TokenKind::Lerp)) {
        Skip('(');
        function = kCombineLerp + static_cast<CombinerCode>(Take(TokenKind::TextureSource).value);
        Skip(')');
    } else if (Accept('*')) {
        const CombinerCode factor = ParseCombineSource();
        if (Accept('+'))
            function = factor + (Accept('-') ? kCombineMultiplyAddSigned : kCombineMultiplyAdd);
        else if (Accept('-'))
            function = factor + kCombineMultiplySubtract;
        else
            return MakeCombinerCode(a, kCombineModulate, factor, ParseCombineScale());
    }
    const CombinerCode b = function == kCombineReplace ? 0 : ParseCombineSource();
    return MakeCombinerCode(a, function, b, ParseCombineScale());
}

CombinerCode Parser::ParseCombineSource() {
    CombinerCode inversion = 0;
    if (Accept(TokenKind::One)) {
        Skip('-');
        inversion = kCombineOneMinus;
    }
    return static_cast<CombinerCode>(Take(TokenKind::TextureSource).value) + inversion;
}

CombinerCode Parser::ParseCombineScale() {
    if (Accept(TokenKind::Double)) return 2;
    if (Accept(TokenKind::Quad)) return 4;
    return 1;
}

// The device runs no GPU programs. Their blocks are checked, and make the pass that holds them unsupported.
void Parser::ParseProgram() {
    Advance();
    Take(TokenKind::String);
    Skip('{');
    if (!m_Token.Is(TokenKind::SubProgram)) ParseProgramBody();
    while (Accept(TokenKind::SubProgram)) {
        if (m_Token.Is(TokenKind::String)) Advance();
        Skip('{');
        ParseProgramBody();
        Skip('}');
    }
    Skip('}');
}

void Parser::ParseProgramBody() {
    VertexChannelBindings bindings;
    while (!m_Token.Is('}')) {
        if (m_Token.Is(TokenKind::String)) {
            CheckGpuProgramText(Take(TokenKind::String).content);
        } else if (m_Token.Is(TokenKind::Bind)) {
            ParseBind(bindings);
        } else if (Accept(TokenKind::Local)) {
            ParseNumber();
            Skip(',');
            ParseColor();
        } else if (Accept(TokenKind::Matrix)) {
            ParseNumber();
            Skip(',');
            Take(TokenKind::PropertyReference);
        } else if (Accept(TokenKind::SetTexture)) {
            Take(TokenKind::PropertyReference);
            Skip('{');
            Take(TokenKind::TextureKind);
            Skip('}');
        } else {
            Take(TokenKind::Keywords);
            Skip('{');
            while (m_Token.Is(TokenKind::String)) GetShaderKeywordIndex(Take(TokenKind::String).content);
            Skip('}');
        }
    }
}

}  // namespace Lumishade
