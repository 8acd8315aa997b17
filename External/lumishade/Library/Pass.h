#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "External/lumishade/Library/ShaderState.h"
#include "Runtime/GfxDevice/TextureCombiners.h"
#include "Runtime/GfxDevice/TextureSettings.h"

class PropertySheet;
class TexEnv;

// One texture of a pass and how it is combined with the result of the previous stages.
struct TextureStage {
    FastPropertyName texture;
    // The matrix property for the texture's coordinates, if any.
    FastPropertyName matrix;
    CombinerCode color = MakeCombinerCode(kCombineTexture, kCombineReplace, 0);
    CombinerCode alpha = MakeCombinerCode(kCombineTexture | kCombineAlpha, kCombineReplace, kCombineAlpha);
    ColorOrProperty constantColor;
};

// Under which lighting the render queue draws a pass.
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
    // Starts with the state of the enclosing construct.
    explicit Pass(const ShaderState& parent);
    // A copy has to be initialised again.
    Pass(const Pass& other);
    ~Pass() override;

    // Sets the device up for this pass. Returns false if there is nothing to draw.
    virtual bool ApplyPass();
    // False if applying the pass does more than set device state: it calls a script or changes the target.
    virtual bool OnlySetsState() const { return true; }
    // False if the pass only prepares a texture for those after it.
    virtual bool DrawsIntoPicture() const { return true; }
    virtual bool IsScriptPass() const { return false; }
    virtual void BecameVisible() {}
    virtual void BecameInvisible() {}
    // Whether the device can run the pass. Prepares its texture stages.
    virtual bool InitializeSupported();
    // A pass that refers to other passes appends them and returns true.
    virtual bool ResolveReferences(std::vector<std::shared_ptr<Pass>>& passes);
    virtual std::shared_ptr<Pass> Clone() const;
    virtual void AddDefaultChannelBindings();

    void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) override;

    static bool IsSupported(const RenderState& state);

    void ParseLightModeTags();
    bool NeedsSoftVegetation() const { return m_NeedsSoftVegetation; }
    LightMode GetLightMode() const { return m_LightMode; }

    std::vector<TextureStage> stages;

 private:
    void ApplyTextureStages();
    static TexEnv& GetStageTexEnv(const TextureStage& stage);

    std::unique_ptr<TextureCombiners> m_Combiners;
    bool m_NeedsSoftVegetation = false;
    LightMode m_LightMode = kLightModeVertex;
};

}  // namespace Lumishade

// The pass applied last, and its property sheet. Resetting the sheet to null forces the next pass to send its
// whole state.
extern Lumishade::Pass* gCurrentPass;
extern const PropertySheet* gCurrentPassSheet;

// Returns false for kinds of texture that the device lacks.
bool IsTexturePropertySupported(FastPropertyName texture, TextureDimension dimension);
