#include "External/lumishade/Library/Pass.h"

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertyRevision.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Utilities/Report.h"

Lumishade::Pass* gCurrentPass = nullptr;
const PropertySheet* gCurrentPassSheet = nullptr;

// The gPropertyRevision at which the state of gCurrentPass was sent.
static uint32_t s_CurrentPassRevision = 0;

static const FastPropertyName s_LightTexture0("_LightTexture0");
static const FastPropertyName s_LightTextureB0("_LightTextureB0");
static const FastPropertyName s_White("white");

static const char* const kLightModeNames[kLightModeCount] = {
    "VERTEX",         "VERTEXORNONE", "VERTEXONLY", "PIXELONLY", "PIXEL",        "VERTEXORPIXEL",
    "VERTEXANDPIXEL", "PIXELORNONE",  "NONE",       "ALWAYS",    "SHADOWCASTER", "SHADOWCOLLECTOR"};

bool IsTexturePropertySupported(FastPropertyName texture, TextureDimension dimension) {
    if (dimension == kTextureDimensionCube && !gGraphicsCaps.hasCubeMaps) return false;
    if (dimension == kTextureDimension3D && !gGraphicsCaps.has3DTextures) return false;
    if (dimension == kTextureDimensionRectangle && !gGraphicsCaps.hasRectangleTextures) return false;
    return gGraphicsCaps.hasLightTextures || (texture != s_LightTexture0 && texture != s_LightTextureB0);
}

namespace Lumishade {

Pass::Pass(const ShaderState& parent) : ShaderState(parent) {}

Pass::Pass(const Pass& other) : ShaderState(other), stages(other.stages) {}

Pass::~Pass() {
    if (m_Combiners && gGfxDevice) gGfxDevice->DeleteTextureCombiners(m_Combiners);
    if (gCurrentPass == this) gCurrentPass = nullptr;
}

bool Pass::ApplyPass() {
    const PropertySheet* sheet = gCurrentShader ? gCurrentShader->GetActiveSheet() : nullptr;
    if (this != gCurrentPass || sheet != gCurrentPassSheet || s_CurrentPassRevision != gPropertyRevision) {
        gCurrentPass = this;
        gCurrentPassSheet = sheet;
        s_CurrentPassRevision = gPropertyRevision;
        ApplyShaderState(state);
    }
    ApplyTextureStages();
    return true;
}

void Pass::ApplyTextureStages() {
    if (!m_Combiners) return;
    CombinerInputs inputs{m_Combiners.get(), gCurrentPassSheet, gPropertyRevision,
                          GetCurrentLightmapTexture(), GetCurrentLightmapST()};
    if (gGfxDevice->HasTextureCombiners(inputs)) return;

    static std::vector<ColorRGBAf> constantColors;
    constantColors.clear();
    for (const TextureCombiners::Unit& unit : m_Combiners->units) {
        const int32_t index = static_cast<int32_t>(constantColors.size());
        if (unit.stage == TextureCombiners::kClampsLight) {
            gCurrentShader->GetTexEnv(s_White).ApplyToUnit(index);
            constantColors.push_back({0, 0, 0, 0});
            continue;
        }
        const TextureStage& stage = stages[unit.stage];
        GetStageTexEnv(stage).ApplyToUnit(index);
        constantColors.push_back(ResolveColorValue(stage.constantColor));
    }
    inputs.sheetRevision = gPropertyRevision;
    gGfxDevice->SetTextureCombiners(inputs, constantColors);
}

TexEnv& Pass::GetStageTexEnv(const TextureStage& stage) {
    TexEnv& texEnv = gCurrentShader->GetTexEnv(stage.texture);
    if (stage.matrix.IsInitialised() && texEnv.GetMatrixProperty() != stage.matrix)
        texEnv.SetMatrixProperty(stage.matrix);
    return texEnv;
}

bool Pass::IsSupported(const RenderState& state) {
    const auto isConstant = [](BlendFactor factor) {
        return factor >= kBlendConstantColor && factor <= kBlendOneMinusConstantAlpha;
    };
    const BlendFactor source = state.blendSource;
    const BlendFactor destination = state.blendDestination;
    if (state.usesGpuProgram) return false;
    if (isConstant(source) || isConstant(destination)) return gGraphicsCaps.hasConstantBlendFactors;
    // These factors multiply a colour by itself.
    if (source == kBlendSrcColor || source == kBlendOneMinusSrcColor || destination == kBlendDstColor ||
        destination == kBlendOneMinusDstColor)
        return gGraphicsCaps.hasColorBlendFactors;
    return true;
}

bool Pass::InitializeSupported() {
    if (!IsSupported(state)) return false;
    // Tools parse shaders without a device.
    if (!gGfxDevice) return true;

    std::vector<CombinerStage> offered;
    for (const TextureStage& stage : stages) {
        const TextureDimension dimension =
            gCurrentShader->GetTexEnvDimensionAndTexGen(stage.texture).dimension;
        offered.push_back({stage.color, stage.alpha, IsTexturePropertySupported(stage.texture, dimension),
                           stage.texture == s_LightTextureB0});
    }
    if (m_Combiners) gGfxDevice->DeleteTextureCombiners(m_Combiners);
    m_Combiners = gGfxDevice->CreateTextureCombiners(offered, state.lighting);
    return m_Combiners != nullptr;
}

bool Pass::ResolveReferences(std::vector<std::shared_ptr<Pass>>&) {
    return false;
}

std::shared_ptr<Pass> Pass::Clone() const {
    return std::make_shared<Pass>(*this);
}

void Pass::ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) {
    if (channelBindings.GetTargetMask() == 0) {
        AddDefaultChannelBindings();
    } else if (channelBindings.IsBound(kTargetTexCoord)) {
        const VertexChannel source = channelBindings.GetSource(kTargetTexCoord);
        for (size_t i = 0; i < stages.size(); ++i)
            if (gCurrentShader->GetTexEnvDimensionAndTexGen(stages[i].texture).texGen == kTexGenNone)
                channelBindings.Bind(source, kTargetTexCoord0 + static_cast<int32_t>(i));
        channelBindings.Unbind(kTargetTexCoord);
    }
    ShaderState::ComputeChannelBindings(complete, needsScreenGrab);
}

void Pass::AddDefaultChannelBindings() {
    channelBindings.Bind(kChannelVertex, kTargetVertex);
    if (state.lighting) channelBindings.Bind(kChannelNormal, kTargetNormal);
    if (state.colorMaterial != kColorMaterialOff) channelBindings.Bind(kChannelColor, kTargetColor);
    for (size_t i = 0; i < stages.size(); ++i) {
        switch (gCurrentShader->GetTexEnvDimensionAndTexGen(stages[i].texture).texGen) {
            case kTexGenSphereMap:
            case kTexGenCubeReflect:
            case kTexGenCubeNormal:
                channelBindings.Bind(kChannelNormal, kTargetNormal);
                break;
            case kTexGenObjectLinear:
                break;
            default:
                channelBindings.Bind(kChannelTexCoord0, kTargetTexCoord0 + static_cast<int32_t>(i));
        }
    }
}

static LightMode ParseLightMode(const std::string* tag) {
    if (!tag) return kLightModeVertexOrNone;
    for (int32_t mode = 0; mode < kLightModeCount; ++mode)
        if (CompareStringsNoCase(*tag, kLightModeNames[mode]) == 0) return static_cast<LightMode>(mode);
    ReportError("Invalid lightMode: " + *tag);
    return kLightModeVertexOnly;
}

// The number of light textures makes no difference on this device.
static void CheckLightTextureCounts(const std::string& tag) {
    for (const char count : tag)
        if (count < '0' || count > '2')
            ReportError("Invalid character in LightTexCount - must be 0, 1, or 2");
}

void Pass::ParseLightModeTags() {
    const std::string* options = FindTag("REQUIREOPTIONS");
    m_NeedsSoftVegetation = options && ToUpperCopy(*options).find("SOFTVEGETATION") != std::string::npos;
    m_LightMode = ParseLightMode(FindTag("LIGHTMODE"));
    if (const std::string* counts = FindTag("LIGHTTEXCOUNT")) CheckLightTextureCounts(*counts);
}

}  // namespace Lumishade
