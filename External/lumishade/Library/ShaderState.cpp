#include "External/lumishade/Library/ShaderState.h"

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"

namespace Lumishade {

void ShaderState::ComputeChannelBindings(VertexChannelBindings& complete, bool&) {
    complete.Merge(channelBindings);
}

const std::string* ShaderState::FindTag(const std::string& tagName) const {
    const Tags& all = GetTags();
    const auto tag = all.find(tagName);
    return tag == all.end() ? nullptr : &tag->second;
}

static void ApplyFog(const RenderState& state) {
    float mode = static_cast<float>(state.fogMode);
    if (state.fogMode == kFogModeFromProperty) mode = ResolveFloatValue(state.fogModeValue);
    if (mode >= static_cast<float>(kFogLinear) && mode < static_cast<float>(kFogExp2 + 1)) {
        gGfxDevice->EnableFog(static_cast<FogMode>(static_cast<int32_t>(mode)),
                              ResolveFloatValue(state.fogStart), ResolveFloatValue(state.fogEnd),
                              ResolveFloatValue(state.fogDensity), ResolveColorValue(state.fogColor));
    } else {
        gGfxDevice->DisableFog();
    }
}

// The "app" factors let the engine decide: an object's first pass replaces the background, and later passes
// add to it.
static void ApplyBlending(const RenderState& state) {
    static const FastPropertyName firstPass("_FirstPass");
    const auto resolve = [](BlendFactor factor) {
        if (factor == kBlendAppSrcAdd) return kBlendOne;
        if (factor != kBlendAppDstAdd) return factor;
        const float* isFirst = GetGlobalPropertySheet()->FindFloat(firstPass);
        return isFirst && *isFirst == 0 ? kBlendOne : kBlendZero;
    };
    gGfxDevice->SetBlendFunc(resolve(state.blendSource), resolve(state.blendDestination));
}

void ApplyShaderState(const RenderState& state) {
    ApplyFog(state);
    gGfxDevice->SetDepthState(state.depthWrite, state.depthTest);
    gGfxDevice->SetPolygonOffset(ResolveFloatValue(state.offsetFactor), ResolveFloatValue(state.offsetUnits));
    gGfxDevice->SetColorMask(state.colorMask);
    gGfxDevice->SetAlphaTest(state.alphaTest, ResolveFloatValue(state.alphaReference));
    gGfxDevice->SetCullMode(state.cullMode);
    ApplyBlending(state);
    gGfxDevice->SetLighting(state.lighting);
    gGfxDevice->SetColorMaterial(state.colorMaterial);
    if (state.lighting)
        gGfxDevice->SetMaterial(ResolveColorValue(state.ambient), ResolveColorValue(state.diffuse),
                                ResolveColorValue(state.specular), ResolveColorValue(state.emission),
                                ResolveFloatValue(state.shininess));
    gGfxDevice->SetColor(ResolveColorValue(state.color));
}

}  // namespace Lumishade
