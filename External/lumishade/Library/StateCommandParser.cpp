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
    if (Accept(TokenKind::LOD)) {
        target.lod = ParseInteger();
    } else if (Accept(TokenKind::NameCommand)) {
        target.name = ToUpperCopy(Take(TokenKind::String).content);
    } else if (Accept(TokenKind::Tags)) {
        ParseTags(target.tags);
    } else if (Accept(TokenKind::BindChannels)) {
        ParseBindChannels(target.channelBindings);
    } else if (Accept(TokenKind::Material)) {
        ParseMaterial(state);
    } else if (Accept(TokenKind::Fog)) {
        ParseFog(state);
    } else if (Accept(TokenKind::Color)) {
        state.color = ParseColor();
    } else if (Accept(TokenKind::Lighting)) {
        state.lighting = ParseSwitch();
    } else if (Accept(TokenKind::ZTest)) {
        state.depthTest = TakeValue<CompareFunction>(TokenKind::Comparison);
    } else if (Accept(TokenKind::ZWrite)) {
        state.depthWrite = TakeValue<DepthWriteMode>(TokenKind::DepthWriteMode);
    } else if (Accept(TokenKind::ColorMaterial)) {
        state.colorMaterial = TakeValue<ColorMaterialMode>(TokenKind::ColorMaterialMode);
    } else if (Accept(TokenKind::ColorMask)) {
        state.colorMask = TakeValue<ColorWriteMask>(TokenKind::ColorMaskValue);
    } else if (Accept(TokenKind::AlphaTest)) {
        ParseAlphaTest(state);
    } else if (Accept(TokenKind::Cull)) {
        state.cullMode = Accept(TokenKind::Off) ? kCullOff : TakeValue<CullMode>(TokenKind::CullFace);
    } else if (Accept(TokenKind::Blend)) {
        ParseBlend(state);
    } else if (Accept(TokenKind::Offset)) {
        state.offsetFactor = ParseValue();
        Skip(',');
        state.offsetUnits = ParseValue();
    } else if (m_Token.Is(TokenKind::Program)) {
        state.usesGpuProgram = true;
        ParseProgram();
    } else {
        return ParseUnusedCommand();
    }
    return true;
}

// Commands for more capable devices are parsed and ignored.
bool Parser::ParseUnusedCommand() {
    if (Accept(TokenKind::BlendColor)) {
        ParseColor();
    } else if (Accept(TokenKind::AlphaToMask) || Accept(TokenKind::SeparateSpecular)) {
        ParseSwitch();
    } else if (Accept(TokenKind::ShadeModel)) {
        if (!Accept(TokenKind::Flat)) Take(TokenKind::Smooth);
    } else if (Accept(TokenKind::TexCount)) {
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
        const TokenKind kind = m_Token.Is(TokenKind::String) ? TokenKind::String : TokenKind::Name;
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
    Take(TokenKind::Bind);
    const VertexChannel source = VertexChannelFromName(Take(TokenKind::String).content);
    Skip(',');
    const int32_t target = Take(TokenKind::Channel).value;
    if (!bindings.Bind(source, target)) ReportInvalidChannelBinding(source, target);
}

void Parser::ParseMaterial(RenderState& state) {
    Skip('{');
    while (!Accept('}')) {
        if (Accept(TokenKind::Ambient))
            state.ambient = ParseColor();
        else if (Accept(TokenKind::Diffuse))
            state.diffuse = ParseColor();
        else if (Accept(TokenKind::Specular))
            state.specular = ParseColor();
        else if (Accept(TokenKind::Emission))
            state.emission = ParseColor();
        else if (Accept(TokenKind::Shininess))
            state.shininess = ParseValue();
        else
            Fail();
    }
}

void Parser::ParseFog(RenderState& state) {
    Skip('{');
    while (!Accept('}')) {
        if (Accept(TokenKind::Color)) {
            state.fogColor = ParseColor();
        } else if (Accept(TokenKind::Density)) {
            state.fogDensity = ParseValue();
        } else if (Accept(TokenKind::Range)) {
            state.fogStart = ParseValue();
            Skip(',');
            state.fogEnd = ParseValue();
        } else if (!Accept(TokenKind::Mode)) {
            Fail();
        } else if (m_Token.Is(TokenKind::FogMode)) {
            state.fogMode = TakeValue<FogMode>(TokenKind::FogMode);
        } else {
            state.fogMode = kFogModeFromProperty;
            state.fogModeValue = ParseValue();
        }
    }
}

void Parser::ParseAlphaTest(RenderState& state) {
    if (Accept(TokenKind::Off)) {
        state.alphaTest = kCompareDisabled;
        return;
    }
    state.alphaTest = TakeValue<CompareFunction>(TokenKind::Comparison);
    state.alphaReference = ParseValue();
}

void Parser::ParseBlend(RenderState& state) {
    if (Accept(TokenKind::Off)) {
        state.blendSource = kBlendOne;
        state.blendDestination = kBlendZero;
        return;
    }
    state.blendSource = TakeValue<BlendFactor>(TokenKind::BlendFactor);
    state.blendDestination = TakeValue<BlendFactor>(TokenKind::BlendFactor);
}

}  // namespace Lumishade
