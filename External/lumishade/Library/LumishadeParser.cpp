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
        if (m_Token.Is(TokenKind::Program))
            ParseProgram();
        else
            ParseShaderBlock();
        if (!m_Token.Is(TokenKind::End)) Fail();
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
    if (!Accept(TokenKind::Shader)) Fail();
    const std::string name = Take(TokenKind::String).content;
    SetLumishadeShaderName(name);
    m_Shader.SetName(name);
    Skip('{');
    if (m_Token.Is(TokenKind::Properties)) ParseProperties();
}

void Parser::ParseShaderBlock() {
    ParseShaderHeader();
    ParseItems(GetDefaultShaderState());
    Skip('}');
}

void Parser::ParseItems(const ShaderState& outer) {
    while (true) {
        if (m_Token.Is(TokenKind::SubShader))
            ParseSubShader(outer);
        else if (m_Token.Is(TokenKind::Category))
            ParseCategory(outer);
        else if (m_Token.Is(TokenKind::Fallback))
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
    if (Accept(TokenKind::Off)) {
        m_Shader.SetFallbackOff();
        return;
    }
    m_Shader.SetFallbackName(Take(TokenKind::String).content);
    // Older shaders add a number, which is ignored.
    if (Accept(',')) Take(TokenKind::Number);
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
    if (Accept(TokenKind::Pass)) {
        Skip('{');
        auto pass = std::make_shared<Pass>(outer);
        ParsePassBody(*pass);
        return pass;
    }
    if (Accept(TokenKind::GrabPass)) return ParseGrabPass(outer);
    if (Accept(TokenKind::OffScreenPass)) return ParseOffScreenPass(outer);
    if (Accept(TokenKind::ScriptPass)) return ParseScriptPass(outer);
    if (Accept(TokenKind::UsePass)) return std::make_shared<UsePass>(Take(TokenKind::String).content);
    Fail();
}

void Parser::ParsePassBody(Pass& pass) {
    ParseStateCommands(pass);
    while (m_Token.Is(TokenKind::SetTexture)) pass.stages.push_back(ParseTextureStage());
    Skip('}');
}

bool Parser::ParseRenderToTextureOption(R2TPass& pass) {
    if (Accept(TokenKind::TextureSize)) {
        pass.renderSize = ParseInteger();
    } else if (Accept(TokenKind::TextureScale)) {
        pass.renderSize = 0;
        pass.renderScale = ParseNumber();
    } else if (Accept(TokenKind::BorderScale)) {
        pass.borderScale = ParseValue();
    } else if (Accept(TokenKind::TextureName)) {
        // The name is ignored: the pass always publishes its texture under a fixed one.
        Take(TokenKind::String);
    } else if (m_Token.Is(TokenKind::Tags) || m_Token.Is(TokenKind::NameCommand)) {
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
        if (Accept(TokenKind::ClearColor)) {
            pass->clearColor = ParseColor();
            pass->clearedBuffers |= kClearColorBuffer;
        } else if (Accept(TokenKind::ClearDepth)) {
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
    while (Accept(TokenKind::ScriptName)) pass->SetScriptName(Take(TokenKind::String).content);
    if (pass->GetScriptName().empty()) LumishadeSyntaxError("No ScriptName given in ScriptPass");
    ParsePassBody(*pass);
    return pass;
}

}  // namespace Lumishade

std::string ReadShaderName(const std::string& source) {
    using Lumishade::TokenKind;
    PushIncludeFile(source.c_str(), false);
    std::string name;
    if (LumishadeLex().Is(TokenKind::Shader))
        if (const Lumishade::Token token = LumishadeLex(); token.Is(TokenKind::String)) name = token.content;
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
