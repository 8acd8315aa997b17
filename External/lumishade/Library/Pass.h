#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "External/lumishade/Library/ShaderState.h"
#include "Runtime/GfxDevice/TextureCombiners.h"

class PropertySheet;
class TexEnv;

// One texture of a pass and how it is combined with what the stages before it gave.
struct TextureStage {
    FastPropertyName texture;
    // The matrix property for the texture's coordinates, if any.
    FastPropertyName matrix;
    CombinerCode color = 0x01010000;  // the texture alone
    CombinerCode alpha = 0x01050004;
    ColorOrProperty constantColor;
};

// When the render queue draws a pass, by the lights that reach the object.
enum LightMode : int32_t {
    kLightModeVertex,
    kLightModeVertexOrNone,
    kLightModeVertexOnly,
    kLightModePixelOnly,
    kLightModePixel,
    kLightModeVertexOrPixel,
    kLightModeVertexAndPixel,
    kLightModePixelOrNone,
    kLightModeNone,
    kLightModeAlways,
    kLightModeShadowCaster,
    kLightModeShadowCollector,
    kLightModeCount,
};

namespace Lumishade {

// One draw of the geometry, with one state and a texture stage for each texture unit.
class Pass : public ShaderState {
 public:
    // Starts with the state of what the pass stands in.
    explicit Pass(const ShaderState& parent);
    // A copy has to be initialised again.
    Pass(const Pass& other);
    ~Pass() override;

    // Sets the device up to draw with this pass; false when there is nothing to draw.
    virtual bool ApplyPass();
    // False if applying the pass does more than set device state: it calls a script or changes the target.
    virtual bool OnlySetsState() const { return true; }
    virtual bool IsScriptPass() const { return false; }
    virtual void BecameVisible() {}
    virtual void BecameInvisible() {}
    // Whether the device can run the pass. Prepares its texture stages.
    virtual bool InitializeSupported();
    // A pass that only stands for others gives them, and true.
    virtual bool ResolveReferences(std::vector<std::shared_ptr<Pass>>& passes);
    virtual std::shared_ptr<Pass> Clone() const;
    virtual void AddDefaultChannelBindings();

    void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) override;

    static bool IsSupported(const RenderState& state);

    // Computes the light-mode word from the tags.
    void ParseLightModeTags();
    // Bit 0 needs soft vegetation; bits 16-23 the LightMode; bits 24-26 are set for the numbers of light
    // textures, 0 to 2, with which the pass is drawn.
    uint32_t GetLightModeWord() const { return m_LightModeWord; }
    LightMode GetLightMode() const { return static_cast<LightMode>((m_LightModeWord >> 16) & 0xFF); }

    std::vector<TextureStage> stages;

 private:
    void ApplyTextureStages();
    static TexEnv& GetStageTexEnv(const TextureStage& stage);

    std::unique_ptr<TextureCombiners> m_Combiners;
    uint32_t m_LightModeWord = 0;
};

}  // namespace Lumishade

// The pass applied last, and the property sheet it was applied with. Emptying the sheet makes the next pass
// send its whole state.
extern Lumishade::Pass* gCurrentPass;
extern const PropertySheet* gCurrentPassSheet;

// False for kinds of texture that the device lacks. A dimension of -1 stands for a property that no sheet
// holds.
bool IsTexturePropertySupported(FastPropertyName texture, int32_t dimension);
