#pragma once

#include <map>
#include <string>

#include "External/lumishade/Library/ValueOrProperty.h"
#include "Runtime/GfxDevice/VertexChannelBindings.h"
#include "Runtime/Utilities/StringUtility.h"

namespace Lumishade {

struct LessNoCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return CompareStringsNoCase(a, b) < 0;
    }
};

// Names in any case; values as written.
using Tags = std::map<std::string, std::string, LessNoCase>;

// The fixed-function render state as shader texts describe it. The numbers are those that the scanner gives
// their keywords and the device takes.
struct RenderState {
    int32_t depthTest = 4;
    int32_t alphaTest = 0;
    FloatOrProperty alphaReference = 0;
    FloatOrProperty shininess = 0;  // 0 to 1
    int32_t cullMode = 2;
    int32_t depthWrite = 2;
    bool lighting = false;
    int32_t blendSource = 1;
    int32_t blendDestination = 0;
    int32_t colorMask = 15;
    ColorOrProperty color{0, 0, 0, 1};
    ColorOrProperty diffuse{0, 0, 0, 1};
    ColorOrProperty ambient{0, 0, 0, 1};
    ColorOrProperty specular{0, 0, 0, 1};
    ColorOrProperty emission{0, 0, 0, 1};
    FloatOrProperty fogStart = 0;
    FloatOrProperty fogEnd = 1;
    FloatOrProperty fogDensity = 1;
    // Counts when the mode is kFogModeFromProperty.
    FloatOrProperty fogModeValue;
    ColorOrProperty fogColor;
    int32_t fogMode = 0;
    FloatOrProperty offsetFactor = 0;
    FloatOrProperty offsetUnits = 0;
    int32_t colorMaterial = 0;
    bool usesGpuProgram = false;
};

constexpr int32_t kFogModeFromProperty = -1;

// What categories, sub-shaders and passes have in common: each starts as a copy of what it stands in.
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
    // Adds its bindings to `complete`. A pass that copies the screen says so through `needsScreenGrab`.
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

// Sends the state to the device, with the values that its properties have now.
void ApplyShaderState(const RenderState& state);

}  // namespace Lumishade
