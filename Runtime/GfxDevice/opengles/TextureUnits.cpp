#include <algorithm>

#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/DeviceState.h"

void GfxDeviceGLES::UseTextureUnit(int32_t unit) {
    std::optional<int32_t>& active = m_State->gl.activeUnit;
    if (active == unit) return;
    active = unit;
    glActiveTexture(GL_TEXTURE0 + unit);
}

void GfxDeviceGLES::SetTexture(int32_t unit, uint32_t name, TextureDimension) {
    // Every kind of texture that this device supports is bound as 2D.
    if (!Changes(m_State->gl.units[unit].texture, name)) return;
    UseTextureUnit(unit);
    glBindTexture(GL_TEXTURE_2D, name);
}

void GfxDeviceGLES::SetTextureMatrix(int32_t unit, TexGenMode texGenMode, bool isIdentity,
                                     const Matrix4x4f& matrix) {
    Changes(m_State->gl.units[unit].transform, {texGenMode, isIdentity, matrix});
}

void GfxDeviceGLES::SetTextureLODBias(int32_t unit, float bias) {
    if (!Changes(m_State->gl.units[unit].lodBias, bias)) return;
    UseTextureUnit(unit);
    glTexEnvf(GL_TEXTURE_FILTER_CONTROL_EXT, GL_TEXTURE_LOD_BIAS_EXT, bias);
}

TexEnvStamp& GfxDeviceGLES::GetTexEnvStamp(int32_t unit) {
    return m_State->gl.units[unit].texEnv;
}

static uint32_t GetFunction(CombinerCode code) {
    return code >> 8 & 0xFF;
}

static bool IsSupported(CombinerCode code) {
    return GetFunction(code) < kCombineMultiplyAdd;
}

// Adds black to the lit colour, because GL clamps sums. Alpha passes through.
static constexpr TextureCombiners::Unit kClampUnit = {
    TextureCombiners::kClampsLight, MakeCombinerCode(kCombinePrimary, kCombineAdd, kCombineConstant),
    MakeCombinerCode(kCombinePrevious | kCombineAlpha, kCombineReplace, 0)};

// The positions of a function's sources in its code.
static std::vector<int> GetSourceShifts(CombinerCode code) {
    const uint32_t function = GetFunction(code);
    if (function == kCombineReplace) return {16};
    if (function < kCombineLerp) return {16, 0};
    return {16, 0, 8};
}

// Whether the source at a position is the colour, not the alpha, of the given one.
static bool IsColorOf(CombinerCode code, int shift, uint32_t source) {
    return (code >> shift & ~kCombineOneMinus & 0xF) == source;
}

static bool ReadsColorOf(CombinerCode code, uint32_t source) {
    return std::ranges::any_of(GetSourceShifts(code),
                               [&](int shift) { return IsColorOf(code, shift, source); });
}

static CombinerCode ReplacePrimaryByPrevious(CombinerCode code) {
    for (const int shift : GetSourceShifts(code))
        if (IsColorOf(code, shift, kCombinePrimary)) code -= (kCombinePrimary - kCombinePrevious) << shift;
    return code;
}

// OpenGL ES clamps the lit colour of a vertex to 1 before the texture stages read it, but some drivers don't.
// So a unit that clamps it precedes each stage whose colour depends on it, as far as there are units. A later
// stage that combines it with the result of the stages before has to take it as it is.
static std::vector<TextureCombiners::Unit> ClampLight(const std::vector<TextureCombiners::Unit>& stages) {
    size_t spareUnits = gGraphicsCaps.textureUnits - stages.size();
    std::vector<TextureCombiners::Unit> units;
    for (TextureCombiners::Unit stage : stages) {
        const bool readsPrevious = ReadsColorOf(stage.color, kCombinePrevious);
        const bool readsPrimary = ReadsColorOf(stage.color, kCombinePrimary);
        // For the first stage, both are the lit colour.
        if (spareUnits > 0 &&
            (units.empty() ? readsPrimary || readsPrevious : readsPrimary && !readsPrevious)) {
            --spareUnits;
            units.push_back(kClampUnit);
            stage.color = ReplacePrimaryByPrevious(stage.color);
        }
        units.push_back(stage);
    }
    // Without stages, fog reads it.
    if (units.empty()) units.push_back(kClampUnit);
    return units;
}

std::unique_ptr<TextureCombiners> GfxDeviceGLES::CreateTextureCombiners(
    const std::vector<CombinerStage>& stages, bool isLit) const {
    auto combiners = std::make_unique<TextureCombiners>();
    for (size_t i = 0; i < stages.size(); ++i) {
        const CombinerStage& stage = stages[i];
        if (stage.isSecondLightTexture && gGraphicsCaps.textureUnits <= 2) continue;
        if (combiners->units.size() == static_cast<size_t>(gGraphicsCaps.textureUnits) ||
            !stage.isTextureSupported || !IsSupported(stage.color) || !IsSupported(stage.alpha))
            return nullptr;
        combiners->units.push_back({static_cast<int32_t>(i), stage.color, stage.alpha});
    }
    if (isLit) combiners->units = ClampLight(combiners->units);
    return combiners;
}

void GfxDeviceGLES::DeleteTextureCombiners(std::unique_ptr<TextureCombiners>& combiners) {
    if (m_State->gl.combinerInputs.combiners == combiners.get()) InvalidateCombinerCache();
    combiners = nullptr;
}

bool GfxDeviceGLES::HasTextureCombiners(const CombinerInputs& inputs) const {
    return m_State->gl.combinerInputs == inputs;
}

void GfxDeviceGLES::InvalidateCombinerCache() {
    m_State->gl.combinerInputs = {};
}

// A combiner has three arguments, each a source and an operand. GL numbers them consecutively.
static void SetArgument(int argument, uint32_t source, bool isForAlpha) {
    static constexpr GLenum kSources[] = {GL_PREVIOUS, GL_TEXTURE, GL_CONSTANT, GL_PRIMARY_COLOR};
    const bool takesAlpha = isForAlpha || (source & kCombineAlpha);
    const bool isInverted = source & kCombineOneMinus;
    const GLenum operand = takesAlpha ? (isInverted ? GL_ONE_MINUS_SRC_ALPHA : GL_SRC_ALPHA)
                                      : (isInverted ? GL_ONE_MINUS_SRC_COLOR : GL_SRC_COLOR);
    glTexEnvi(GL_TEXTURE_ENV, (isForAlpha ? GL_SRC0_ALPHA : GL_SRC0_RGB) + argument, kSources[source & 3]);
    glTexEnvi(GL_TEXTURE_ENV, (isForAlpha ? GL_OPERAND0_ALPHA : GL_OPERAND0_RGB) + argument, operand);
}

static void ApplyCombiner(CombinerCode code, bool isForAlpha) {
    static constexpr GLenum kFunctions[] = {GL_REPLACE,  GL_MODULATE, GL_ADD,      GL_ADD_SIGNED,
                                            GL_SUBTRACT, GL_REPLACE,  GL_DOT3_RGB, GL_DOT3_RGBA};
    uint32_t function = GetFunction(code);
    const uint32_t a = code >> 16 & 0xFF, b = code & 0xFF;
    const GLenum combine = isForAlpha ? GL_COMBINE_ALPHA : GL_COMBINE_RGB;
    if (function >= kCombineLerp) {
        // GL interpolates in reverse: it returns the first argument where the third is 1.
        glTexEnvi(GL_TEXTURE_ENV, combine, GL_INTERPOLATE);
        SetArgument(0, b, isForAlpha);
        SetArgument(1, a, isForAlpha);
        SetArgument(2, function & 15, isForAlpha);
    } else {
        // Dot products apply to colour only: alpha keeps the first source, or is written by the colour
        // combiner.
        if (isForAlpha && function >= kCombineDot3) function = kCombineReplace;
        glTexEnvi(GL_TEXTURE_ENV, combine, kFunctions[function & 7]);
        SetArgument(0, a, isForAlpha);
        if (function != kCombineReplace) SetArgument(1, b, isForAlpha);
    }
    const uint32_t scale = std::max(code >> 24, 1u);
    glTexEnvf(GL_TEXTURE_ENV, isForAlpha ? GL_ALPHA_SCALE : GL_RGB_SCALE, static_cast<GLfloat>(scale));
}

void GfxDeviceGLES::SetTextureCombiners(const CombinerInputs& inputs,
                                        const std::vector<ColorRGBAf>& constantColors) {
    GLState& gl = m_State->gl;
    const std::vector<TextureCombiners::Unit>& units = inputs.combiners->units;
    for (size_t i = 0; i < units.size(); ++i) {
        TextureUnit& unit = gl.units[i];
        const bool turnsOn = Changes(unit.isEnabled, true);
        const bool colorChanges = Changes(unit.colorCode, units[i].color);
        const bool alphaChanges = Changes(unit.alphaCode, units[i].alpha);
        const ColorRGBAf constantColor = ClampColor(constantColors[i]);
        const bool constantChanges = Changes(unit.constantColor, constantColor);
        Changes(unit.stage, units[i].stage);
        if (!turnsOn && !colorChanges && !alphaChanges && !constantChanges) continue;
        UseTextureUnit(static_cast<int32_t>(i));
        if (turnsOn) {
            glEnable(GL_TEXTURE_2D);
            glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_COMBINE);
        }
        if (colorChanges) ApplyCombiner(units[i].color, false);
        if (alphaChanges) ApplyCombiner(units[i].alpha, true);
        if (constantChanges) glTexEnvfv(GL_TEXTURE_ENV, GL_TEXTURE_ENV_COLOR, &constantColor.r);
    }
    DisableTextureUnitsFrom(static_cast<int32_t>(units.size()));
    gl.enabledUnits = static_cast<int32_t>(units.size());
    gl.combinerInputs = inputs;
}

void GfxDeviceGLES::DisableTextureUnitsFrom(int32_t first) {
    for (int32_t i = first; i < gGraphicsCaps.textureUnits; ++i) {
        TextureUnit& unit = m_State->gl.units[i];
        unit.texEnv = {};
        if (!Changes(unit.isEnabled, false)) continue;
        UseTextureUnit(i);
        glDisable(GL_TEXTURE_2D);
    }
}
