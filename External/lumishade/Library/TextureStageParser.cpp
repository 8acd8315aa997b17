#include "External/lumishade/Library/GpuProgramTexts.h"
#include "External/lumishade/Library/LumishadeParser.h"
#include "Runtime/Shaders/ShaderKeywords.h"

namespace Lumishade {

// SetTexture [name] { commands }
TextureStage Parser::ParseTextureStage() {
    Advance();
    TextureStage stage;
    stage.texture.Init(Take(TokenKind::kPropertyReference).content);
    if (!Accept('{')) return stage;
    while (!Accept('}')) {
        if (Accept(TokenKind::kConstantColor)) {
            stage.constantColor = ParseColor();
        } else if (Accept(TokenKind::kCombine)) {
            ParseCombine(stage);
        } else {
            Take(TokenKind::kMatrix);
            stage.matrix.Init(Take(TokenKind::kPropertyReference).content);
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
    } else if (Accept(TokenKind::kDot3)) {
        function = kCombineDot3;
    } else if (Accept(TokenKind::kDot3RGBA)) {
        function = kCombineDot3RGBA;
    } else if (Accept(TokenKind::kLerp)) {
        Skip('(');
        function = kCombineLerp + static_cast<CombinerCode>(Take(TokenKind::kTextureSource).value);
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
    if (Accept(TokenKind::kOne)) {
        Skip('-');
        inversion = kCombineOneMinus;
    }
    return static_cast<CombinerCode>(Take(TokenKind::kTextureSource).value) + inversion;
}

CombinerCode Parser::ParseCombineScale() {
    if (Accept(TokenKind::kDouble)) return 2;
    if (Accept(TokenKind::kQuad)) return 4;
    return 1;
}

// The device runs no GPU programs. Their blocks are checked, and make the pass that holds them unsupported.
void Parser::ParseProgram() {
    Advance();
    Take(TokenKind::kString);
    Skip('{');
    if (!m_Token.Is(TokenKind::kSubProgram)) ParseProgramBody();
    while (Accept(TokenKind::kSubProgram)) {
        if (m_Token.Is(TokenKind::kString)) Advance();
        Skip('{');
        ParseProgramBody();
        Skip('}');
    }
    Skip('}');
}

void Parser::ParseProgramBody() {
    VertexChannelBindings bindings;
    while (!m_Token.Is('}')) {
        if (m_Token.Is(TokenKind::kString)) {
            CheckGpuProgramText(Take(TokenKind::kString).content);
        } else if (m_Token.Is(TokenKind::kBind)) {
            ParseBind(bindings);
        } else if (Accept(TokenKind::kLocal)) {
            ParseNumber();
            Skip(',');
            ParseColor();
        } else if (Accept(TokenKind::kMatrix)) {
            ParseNumber();
            Skip(',');
            Take(TokenKind::kPropertyReference);
        } else if (Accept(TokenKind::kSetTexture)) {
            Take(TokenKind::kPropertyReference);
            Skip('{');
            Take(TokenKind::kTextureKind);
            Skip('}');
        } else {
            Take(TokenKind::kKeywords);
            Skip('{');
            while (m_Token.Is(TokenKind::kString)) GetShaderKeywordIndex(Take(TokenKind::kString).content);
            Skip('}');
        }
    }
}

}  // namespace Lumishade
