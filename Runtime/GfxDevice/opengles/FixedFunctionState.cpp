#include <algorithm>
#include <cmath>
#include "Runtime/GfxDevice/opengles/DeviceState.h"
#include "Runtime/Utilities/Report.h"

// Defined by OpenGL.
constexpr float kMaxShininess = 128;
constexpr float kOmnidirectionalCutoff = 180;  // degrees

// CompareFunction lists the comparisons in OpenGL's order.
static GLenum GetComparison(CompareFunction function) {
    return GL_NEVER + (function - kCompareNever);
}

void GfxDeviceGLES::EnableFog(FogMode mode, float start, float end, float density, const ColorRGBAf& color) {
    static constexpr GLfloat kModes[] = {0, GL_LINEAR, GL_EXP, GL_EXP2};
    const ColorRGBAf clamped = ClampColor(color);
    if (!Changes(m_State->gl.fog, {mode, start, end, density, clamped})) return;
    glEnable(GL_FOG);
    glFogf(GL_FOG_MODE, kModes[mode]);
    glFogf(GL_FOG_START, start);
    glFogf(GL_FOG_END, end);
    // GL refuses a negative density. Squared fog ignores the sign, and plain exponential fog is then absent.
    glFogf(GL_FOG_DENSITY, mode == kFogExp2 ? std::abs(density) : std::max(density, 0.0f));
    glFogfv(GL_FOG_COLOR, &clamped.r);
}

void GfxDeviceGLES::DisableFog() {
    if (Changes(m_State->gl.fog, {})) glDisable(GL_FOG);
}

void GfxDeviceGLES::SetDepthWrites(bool enabled) {
    if (Changes(m_State->gl.depthWrites, enabled)) glDepthMask(enabled);
}

void GfxDeviceGLES::SetDepthState(DepthWriteMode writeMode, CompareFunction function) {
    SetDepthWrites(writeMode == kDepthWriteFirstPass ? m_DepthWriteMode2 : writeMode == kDepthWriteOn);
    if (!Changes(m_State->gl.depthFunction, function)) return;
    (function == kCompareDisabled ? glDisable : glEnable)(GL_DEPTH_TEST);
    if (function != kCompareDisabled) glDepthFunc(GetComparison(function));
}

void GfxDeviceGLES::SetPolygonOffsetBias(float factor, float units) {
    m_State->polygonOffsetBias = {factor, units};
}

void GfxDeviceGLES::SetPolygonOffset(float factor, float units) {
    const auto& bias = m_State->polygonOffsetBias;
    const std::array<float, 2> sum = {factor + bias[0], units + bias[1]};
    if (!Changes(m_State->gl.polygonOffset, sum)) return;
    (sum[0] != 0 || sum[1] != 0 ? glEnable : glDisable)(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(sum[0], sum[1]);
}

void GfxDeviceGLES::SetColorMask(ColorWriteMask mask) {
    if (!Changes(m_State->gl.colorMask, mask)) return;
    // The screen is opaque: its alpha stays 1.
    const bool writesAlpha = (mask & kColorWriteAlpha) != 0 && !IsScreenTarget();
    glColorMask((mask & kColorWriteRed) != 0, (mask & kColorWriteGreen) != 0, (mask & kColorWriteBlue) != 0,
                writesAlpha);
}

void GfxDeviceGLES::SetAlphaTest(CompareFunction function, float reference) {
    const bool functionChanges = Changes(m_State->gl.alphaFunction, function);
    const bool referenceChanges = Changes(m_State->gl.alphaReference, reference);
    if (functionChanges) (function == kCompareDisabled ? glDisable : glEnable)(GL_ALPHA_TEST);
    if (function != kCompareDisabled && (functionChanges || referenceChanges))
        glAlphaFunc(GetComparison(function), reference);
}

void GfxDeviceGLES::SetCullMode(CullMode mode) {
    if (!Changes(m_State->gl.cullMode, mode)) return;
    (mode == kCullOff ? glDisable : glEnable)(GL_CULL_FACE);
    if (mode != kCullOff) glCullFace(mode == kCullFront ? GL_FRONT : GL_BACK);
}

void GfxDeviceGLES::SetBlendFunc(BlendFactor source, BlendFactor destination) {
    static constexpr GLenum kFactors[] = {GL_ZERO,
                                          GL_ONE,
                                          GL_DST_COLOR,
                                          GL_SRC_COLOR,
                                          GL_ONE_MINUS_DST_COLOR,
                                          GL_SRC_ALPHA,
                                          GL_ONE_MINUS_SRC_COLOR,
                                          GL_DST_ALPHA,
                                          GL_ONE_MINUS_DST_ALPHA,
                                          GL_SRC_ALPHA_SATURATE,
                                          GL_ONE_MINUS_SRC_ALPHA};
    constexpr int32_t kFactorCount = std::size(kFactors);
    if (!Changes(m_State->gl.blendFactors, {source, destination})) return;
    if (source < 0 || source >= kFactorCount || destination < 0 || destination >= kFactorCount) {
        ReportError("Blend mode with constant color/alpha are not supported by OpenGLES!");
        return;
    }
    const bool blends = kFactors[source] != GL_ONE || kFactors[destination] != GL_ZERO;
    (blends ? glEnable : glDisable)(GL_BLEND);
    // GL takes the saturating factor for the source only; the substitute equals it for an opaque source.
    const GLenum destinationFactor =
        destination == kBlendSrcAlphaSaturate ? GL_ONE_MINUS_DST_ALPHA : kFactors[destination];
    if (blends) glBlendFunc(kFactors[source], destinationFactor);
}

void GfxDeviceGLES::SetLighting(bool enabled) {
    SetCapability(m_State->gl.lighting, GL_LIGHTING, enabled);
}

void GfxDeviceGLES::SetColorMaterial(ColorMaterialMode mode) {
    if (mode != kColorMaterialOff && mode != kColorMaterialAmbientAndDiffuse)
        ReportError("Unsupported color material mode (only AmbientAndDiffuse is supported by OpenGLES)!");
    if (!Changes(m_State->gl.colorMaterial, mode == kColorMaterialAmbientAndDiffuse)) return;
    (mode == kColorMaterialAmbientAndDiffuse ? glEnable : glDisable)(GL_COLOR_MATERIAL);
    // Colour material overwrites GL's material with vertex colours.
    m_State->gl.material.reset();
}

void GfxDeviceGLES::SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse,
                                const ColorRGBAf& specular, const ColorRGBAf& emission, float shininess) {
    if (!Changes(m_State->gl.material, {ambient, diffuse, specular, emission, shininess})) return;
    // The lit colour's alpha, which some drivers leave unclamped.
    const ColorRGBAf matt = {diffuse.r, diffuse.g, diffuse.b, ClampColor(diffuse).a};
    glMaterialfv(GL_FRONT_AND_BACK, GL_AMBIENT, &ambient.r);
    glMaterialfv(GL_FRONT_AND_BACK, GL_DIFFUSE, &matt.r);
    glMaterialfv(GL_FRONT_AND_BACK, GL_SPECULAR, &specular.r);
    glMaterialfv(GL_FRONT_AND_BACK, GL_EMISSION, &emission.r);
    glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, std::clamp(shininess, 0.0f, 1.0f) * kMaxShininess);
}

void GfxDeviceGLES::SetColor(const ColorRGBAf& color) {
    const ColorRGBAf clamped = ClampColor(color);
    if (Changes(m_State->gl.color, clamped)) glColor4f(clamped.r, clamped.g, clamped.b, clamped.a);
}

void GfxDeviceGLES::SetAmbient(const ColorRGBAf& color) {
    if (Changes(m_State->gl.ambient, color)) glLightModelfv(GL_LIGHT_MODEL_AMBIENT, &color.r);
}

void GfxDeviceGLES::SetLight(int32_t unit, const DeviceLight& light) {
    if (!Changes(m_State->gl.lights[unit].loaded, {light, m_WorldMatrix})) return;
    const GLenum name = GL_LIGHT0 + unit;
    // GL transforms the position by the loaded modelview matrix.
    LoadModelView(m_WorldMatrix);
    // GL expects the direction towards a directional light.
    const Vector4f position = light.position.w == 0 ? -light.position : light.position;
    const ColorRGBAf black{0, 0, 0, 1};
    glLightfv(name, GL_POSITION, &position.x);
    glLightfv(name, GL_AMBIENT, &black.r);
    glLightfv(name, GL_DIFFUSE, &light.diffuse.r);
    glLightfv(name, GL_SPECULAR, &light.specular.r);
    glLightf(name, GL_QUADRATIC_ATTENUATION, light.quadraticAttenuation);
    glLightf(name, GL_SPOT_CUTOFF, light.spotAngle < 0 ? kOmnidirectionalCutoff : light.spotAngle / 2);
    if (light.spotAngle >= 0) glLightfv(name, GL_SPOT_DIRECTION, &light.spotDirection.x);
}

void GfxDeviceGLES::EnableLight(int32_t unit) {
    SetCapability(m_State->gl.lights[unit].isEnabled, GL_LIGHT0 + unit, true);
}

void GfxDeviceGLES::DisableLight(int32_t unit) {
    SetCapability(m_State->gl.lights[unit].isEnabled, GL_LIGHT0 + unit, false);
}
