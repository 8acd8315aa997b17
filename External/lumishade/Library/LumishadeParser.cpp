#include "External/lumishade/Library/LumishadeParser.h"

#include "External/lumishade/Library/LumishadeErrors.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/LumishadeScanner.h"

namespace Lumishade {

void Parser::Advance() {
    m_Token = LumishadeLex();
}

bool Parser::Accept(TokenKind kind) {
    if (!m_Token.Is(kind)) return false;
    Advance();
    return true;
}

bool Parser::Accept(char character) {
    if (!m_Token.Is(character)) return false;
    Advance();
    return true;
}

Token Parser::Take(TokenKind kind) {
    if (!m_Token.Is(kind)) Fail();
    Token token = std::move(m_Token);
    Advance();
    return token;
}

void Parser::Skip(char character) {
    if (!Accept(character)) Fail();
}

bool Parser::ParseText() {
    try {
        Advance();
        if (m_Token.Is(TokenKind::kProgram))
            ParseProgram();
        else
            ParseShaderBlock();
        if (!m_Token.Is(TokenKind::kEnd)) Fail();
        return true;
    } catch (const SyntaxError&) {
        LumishadeSyntaxError(m_Token.text);
        return false;
    }
}

void Parser::ParseHeaderOnly() {
    try {
        Advance();
        ParseShaderHeader();
    } catch (const SyntaxError&) {
        // Parsing the whole text reports it.
    }
}

void Parser::ParseShaderHeader() {
    if (!Accept(TokenKind::kShader)) Fail();
    const std::string name = Take(TokenKind::kString).content;
    SetLumishadeShaderName(name);
    m_Shader.SetName(name);
    Skip('{');
    if (m_Token.Is(TokenKind::kProperties)) ParseProperties();
}

void Parser::ParseShaderBlock() {
    ParseShaderHeader();
    ParseItems(GetDefaultShaderState());
    Skip('}');
}

void Parser::ParseItems(const ShaderState& outer) {
    while (true) {
        if (m_Token.Is(TokenKind::kSubShader))
            ParseSubShader(outer);
        else if (m_Token.Is(TokenKind::kCategory))
            ParseCategory(outer);
        else if (m_Token.Is(TokenKind::kFallback))
            ParseFallback();
        else
            return;
    }
}

void Parser::ParseCategory(const ShaderState& outer) {
    // Deeper than any real shader, and well short of overflowing the stack.
    constexpr int kDeepestCategory = 2000;
    if (++m_CategoryDepth > kDeepestCategory) Fail();
    Advance();
    Skip('{');
    const auto state = std::make_unique<ShaderState>(outer);
    ParseStateCommands(*state);
    ParseItems(*state);
    Skip('}');
    --m_CategoryDepth;
}

void Parser::ParseFallback() {
    Advance();
    if (Accept(TokenKind::kOff)) {
        m_Shader.SetFallbackOff();
        return;
    }
    m_Shader.SetFallbackName(Take(TokenKind::kString).content);
    // Older shaders add a number, which is ignored.
    if (Accept(',')) Take(TokenKind::kNumber);
}

void Parser::ParseSubShader(const ShaderState& outer) {
    Advance();
    Skip('{');
    auto subShader = std::make_unique<SubShader>(outer);
    ParseStateCommands(*subShader);
    std::vector<std::shared_ptr<Pass>> passes;
    do {
        passes.push_back(ParsePass(*subShader));
    } while (!m_Token.Is('}'));
    Skip('}');
    subShader->SetPasses(std::move(passes));
    m_Shader.AddSubShader(std::move(subShader));
}

std::shared_ptr<Pass> Parser::ParsePass(const ShaderState& outer) {
    if (Accept(TokenKind::kPass)) {
        Skip('{');
        auto pass = std::make_shared<Pass>(outer);
        ParsePassBody(*pass);
        return pass;
    }
    if (Accept(TokenKind::kGrabPass)) return ParseGrabPass(outer);
    if (Accept(TokenKind::kOffScreenPass)) return ParseOffScreenPass(outer);
    if (Accept(TokenKind::kScriptPass)) return ParseScriptPass(outer);
    if (Accept(TokenKind::kUsePass)) return std::make_shared<UsePass>(Take(TokenKind::kString).content);
    Fail();
}

void Parser::ParsePassBody(Pass& pass) {
    ParseStateCommands(pass);
    while (m_Token.Is(TokenKind::kSetTexture)) pass.stages.push_back(ParseTextureStage());
    Skip('}');
}

bool Parser::ParseRenderToTextureOption(R2TPass& pass) {
    if (Accept(TokenKind::kTextureSize)) {
        pass.renderSize = ParseInteger();
    } else if (Accept(TokenKind::kTextureScale)) {
        pass.renderSize = 0;
        pass.renderScale = ParseNumber();
    } else if (Accept(TokenKind::kBorderScale)) {
        pass.borderScale = ParseValue();
    } else if (Accept(TokenKind::kTextureName)) {
        // The name is ignored: the pass always publishes its texture under a fixed one.
        Take(TokenKind::kString);
    } else if (m_Token.Is(TokenKind::kTags) || m_Token.Is(TokenKind::kNameCommand)) {
        ParseStateCommand(pass);
    } else {
        return false;
    }
    return true;
}

std::shared_ptr<Pass> Parser::ParseGrabPass(const ShaderState& outer) {
    Skip('{');
    auto pass = std::make_shared<GrabPass>(outer);
    while (ParseRenderToTextureOption(*pass)) {
    }
    Skip('}');
    return pass;
}

std::shared_ptr<Pass> Parser::ParseOffScreenPass(const ShaderState& outer) {
    Skip('{');
    auto pass = std::make_shared<OffScreenPass>(outer);
    while (true) {
        if (Accept(TokenKind::kClearColor)) {
            pass->clearColor = ParseColor();
            pass->clearedBuffers |= kClearColorBuffer;
        } else if (Accept(TokenKind::kClearDepth)) {
            pass->clearedBuffers |= kClearDepthBuffer;
        } else if (!ParseRenderToTextureOption(*pass)) {
            break;
        }
    }
    ParsePassBody(*pass);
    return pass;
}

std::shared_ptr<Pass> Parser::ParseScriptPass(const ShaderState& outer) {
    Skip('{');
    auto pass = std::make_shared<ScriptPass>(outer);
    while (Accept(TokenKind::kScriptName)) pass->SetScriptName(Take(TokenKind::kString).content);
    if (pass->GetScriptName().empty()) LumishadeSyntaxError("No ScriptName given in ScriptPass");
    ParsePassBody(*pass);
    return pass;
}

}  // namespace Lumishade

std::string ReadShaderName(const std::string& source) {
    using Lumishade::TokenKind;
    PushIncludeFile(source.c_str(), false);
    std::string name;
    if (LumishadeLex().Is(TokenKind::kShader))
        if (const Lumishade::Token token = LumishadeLex(); token.Is(TokenKind::kString)) name = token.content;
    PopIncludeFile();
    return name;
}

std::unique_ptr<PropertySheet> ReadShaderDefaults(const std::string& source) {
    IntShader shader;
    PushIncludeFile(source.c_str(), false);
    Lumishade::Parser(shader).ParseHeaderOnly();
    PopIncludeFile();
    return shader.CreateProperties();
}

std::unique_ptr<IntShader> ParseShader(const std::string& source) {
    static bool isParsing = false;
    if (isParsing) {
        ReportLumishadeError("Already parsing (parser is not re-entrant)");
        return nullptr;
    }

    // Properties are looked up through the new shader until it is finished.
    auto shader = std::make_unique<IntShader>();
    IntShader* const outerShader = gCurrentShader;
    gCurrentShader = shader.get();

    isParsing = true;
    ClearLumishadeErrors();
    SetLumishadeShaderName("");
    PushIncludeFile(source.c_str(), false);
    bool isUsable = Lumishade::Parser(*shader).ParseText() && !HasLumishadeErrors();
    PopIncludeFile();
    isParsing = false;

    if (isUsable) {
        // May parse the fallback.
        const std::string name = GetLumishadeShaderName();
        shader->ResolveFallbackAndSubShaders();
        SetLumishadeShaderName(name);
        isUsable = !shader->GetSubShaders().empty();
        if (!isUsable && !shader->IsFallbackOff())
            ReportLumishadeError("Shader '" + shader->GetName() +
                                 "': no subshaders can run on this graphics card");
    }
    gCurrentShader = outerShader;
    if (!isUsable) return nullptr;
    return shader;
}
