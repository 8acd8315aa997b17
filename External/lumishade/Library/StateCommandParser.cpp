#include "External/lumishade/Library/ChannelNames.h"
#include "External/lumishade/Library/LumishadeParser.h"

namespace Lumishade {

void Parser::ParseStateCommands(ShaderState& target) {
    while (ParseStateCommand(target)) {
    }
}

// Returns false if the next token does not start a state command.
bool Parser::ParseStateCommand(ShaderState& target) {
    RenderState& state = target.state;
    if (Accept(TokenKind::kLOD)) {
        target.lod = ParseInteger();
    } else if (Accept(TokenKind::kNameCommand)) {
        target.name = ToUpperCopy(Take(TokenKind::kString).content);
    } else if (Accept(TokenKind::kTags)) {
        ParseTags(target.tags);
    } else if (Accept(TokenKind::kBindChannels)) {
        ParseBindChannels(target.channelBindings);
    } else if (Accept(TokenKind::kMaterial)) {
        ParseMaterial(state);
    } else if (Accept(TokenKind::kFog)) {
        ParseFog(state);
    } else if (Accept(TokenKind::kColor)) {
        state.color = ParseColor();
    } else if (Accept(TokenKind::kLighting)) {
        state.lighting = ParseSwitch();
    } else if (Accept(TokenKind::kZTest)) {
        state.depthTest = TakeValue<CompareFunction>(TokenKind::kComparison);
    } else if (Accept(TokenKind::kZWrite)) {
        state.depthWrite = TakeValue<DepthWriteMode>(TokenKind::kDepthWriteMode);
    } else if (Accept(TokenKind::kColorMaterial)) {
        state.colorMaterial = TakeValue<ColorMaterialMode>(TokenKind::kColorMaterialMode);
    } else if (Accept(TokenKind::kColorMask)) {
        state.colorMask = TakeValue<ColorWriteMask>(TokenKind::kColorMaskValue);
    } else if (Accept(TokenKind::kAlphaTest)) {
        ParseAlphaTest(state);
    } else if (Accept(TokenKind::kCull)) {
        state.cullMode = Accept(TokenKind::kOff) ? kCullOff : TakeValue<CullMode>(TokenKind::kCullFace);
    } else if (Accept(TokenKind::kBlend)) {
        ParseBlend(state);
    } else if (Accept(TokenKind::kOffset)) {
        state.offsetFactor = ParseValue();
        Skip(',');
        state.offsetUnits = ParseValue();
    } else if (m_Token.Is(TokenKind::kProgram)) {
        state.usesGpuProgram = true;
        ParseProgram();
    } else {
        return ParseUnusedCommand();
    }
    return true;
}

// Commands for more capable devices are parsed and ignored.
bool Parser::ParseUnusedCommand() {
    if (Accept(TokenKind::kBlendColor)) {
        ParseColor();
    } else if (Accept(TokenKind::kAlphaToMask) || Accept(TokenKind::kSeparateSpecular)) {
        ParseSwitch();
    } else if (Accept(TokenKind::kShadeModel)) {
        if (!Accept(TokenKind::kFlat)) Take(TokenKind::kSmooth);
    } else if (Accept(TokenKind::kTexCount)) {
        ParseNumber();
    } else {
        return false;
    }
    return true;
}

// Tags set by an enclosing construct take precedence.
void Parser::ParseTags(Tags& tags) {
    Skip('{');
    Tags block;
    while (!m_Token.Is('}')) {
        const TokenKind kind = m_Token.Is(TokenKind::kString) ? TokenKind::kString : TokenKind::kName;
        const std::string name = Take(kind).content;
        Skip('=');
        block[name] = Take(kind).content;
    }
    Skip('}');
    tags.merge(block);
}

void Parser::ParseBindChannels(VertexChannelBindings& bindings) {
    Skip('{');
    VertexChannelBindings block;
    while (!m_Token.Is('}')) ParseBind(block);
    Skip('}');
    bindings.Merge(block);
}

// Bind "channel", target
void Parser::ParseBind(VertexChannelBindings& bindings) {
    Take(TokenKind::kBind);
    const VertexChannel source = VertexChannelFromName(Take(TokenKind::kString).content);
    Skip(',');
    const int32_t target = Take(TokenKind::kChannel).value;
    if (!bindings.Bind(source, target)) ReportInvalidChannelBinding(source, target);
}

void Parser::ParseMaterial(RenderState& state) {
    Skip('{');
    while (!Accept('}')) {
        if (Accept(TokenKind::kAmbient))
            state.ambient = ParseColor();
        else if (Accept(TokenKind::kDiffuse))
            state.diffuse = ParseColor();
        else if (Accept(TokenKind::kSpecular))
            state.specular = ParseColor();
        else if (Accept(TokenKind::kEmission))
            state.emission = ParseColor();
        else if (Accept(TokenKind::kShininess))
            state.shininess = ParseValue();
        else
            Fail();
    }
}

void Parser::ParseFog(RenderState& state) {
    Skip('{');
    while (!Accept('}')) {
        if (Accept(TokenKind::kColor)) {
            state.fogColor = ParseColor();
        } else if (Accept(TokenKind::kDensity)) {
            state.fogDensity = ParseValue();
        } else if (Accept(TokenKind::kRange)) {
            state.fogStart = ParseValue();
            Skip(',');
            state.fogEnd = ParseValue();
        } else if (!Accept(TokenKind::kMode)) {
            Fail();
        } else if (m_Token.Is(TokenKind::kFogMode)) {
            state.fogMode = TakeValue<FogMode>(TokenKind::kFogMode);
        } else {
            state.fogMode = kFogModeFromProperty;
            state.fogModeValue = ParseValue();
        }
    }
}

void Parser::ParseAlphaTest(RenderState& state) {
    if (Accept(TokenKind::kOff)) {
        state.alphaTest = kCompareDisabled;
        return;
    }
    state.alphaTest = TakeValue<CompareFunction>(TokenKind::kComparison);
    state.alphaReference = ParseValue();
}

void Parser::ParseBlend(RenderState& state) {
    if (Accept(TokenKind::kOff)) {
        state.blendSource = kBlendOne;
        state.blendDestination = kBlendZero;
        return;
    }
    state.blendSource = TakeValue<BlendFactor>(TokenKind::kBlendFactor);
    state.blendDestination = TakeValue<BlendFactor>(TokenKind::kBlendFactor);
}

}  // namespace Lumishade
