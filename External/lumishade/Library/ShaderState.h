#pragma once

#include <map>
#include <string>

#include "External/lumishade/Library/ValueOrProperty.h"
#include "Runtime/GfxDevice/RenderStateTypes.h"
#include "Runtime/GfxDevice/VertexChannelBindings.h"
#include "Runtime/Utilities/StringUtility.h"

namespace Lumishade {

struct LessNoCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return CompareStringsNoCase(a, b) < 0;
    }
};

// Tag names ignore case; values are kept as written.
using Tags = std::map<std::string, std::string, LessNoCase>;

// The fixed-function render state as shader source describes it.
struct RenderState {
    CompareFunction depthTest = kCompareLessEqual;
    CompareFunction alphaTest = kCompareDisabled;
    FloatOrProperty alphaReference = 0;
    FloatOrProperty shininess = 0;  // 0 to 1
    CullMode cullMode = kCullBack;
    DepthWriteMode depthWrite = kDepthWriteFirstPass;
    bool lighting = false;
    BlendFactor blendSource = kBlendOne;
    BlendFactor blendDestination = kBlendZero;
    ColorWriteMask colorMask = kColorWriteAll;
    ColorOrProperty color{0, 0, 0, 1};
    ColorOrProperty diffuse{0, 0, 0, 1};
    ColorOrProperty ambient{0, 0, 0, 1};
    ColorOrProperty specular{0, 0, 0, 1};
    ColorOrProperty emission{0, 0, 0, 1};
    FloatOrProperty fogStart = 0;
    FloatOrProperty fogEnd = 1;
    FloatOrProperty fogDensity = 1;
    // Used when the mode is kFogModeFromProperty.
    FloatOrProperty fogModeValue;
    ColorOrProperty fogColor;
    FogMode fogMode = kFogOff;
    FloatOrProperty offsetFactor = 0;
    FloatOrProperty offsetUnits = 0;
    ColorMaterialMode colorMaterial = kColorMaterialOff;
    bool usesGpuProgram = false;
};

// The common part of categories, sub-shaders and passes. Each starts as a copy of the one that encloses it.
class ShaderState {
 public:
    ShaderState() = default;
    // A copy has everything but the name.
    ShaderState(const ShaderState& other)
        : state(other.state), channelBindings(other.channelBindings), lod(other.lod), tags(other.tags) {}
    ShaderState& operator=(const ShaderState&) = delete;
    virtual ~ShaderState() = default;

    virtual const Tags& GetTags() const { return tags; }
    virtual const VertexChannelBindings& GetChannelBindings() const { return channelBindings; }
    // Adds its bindings to `complete`. A grab pass sets `needsScreenGrab`.
    virtual void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab);

    // The value of a tag; null when there is none.
    const std::string* FindTag(const std::string& name) const;

    // In upper case.
    std::string name;
    RenderState state;
    VertexChannelBindings channelBindings;
    int32_t lod = 0;
    Tags tags;
};

// Resolves the state's properties and sends it to the device.
void ApplyShaderState(const RenderState& state);

}  // namespace Lumishade
