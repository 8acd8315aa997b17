#include "External/lumishade/Library/LumishadeLibrary.h"

#include <limits>

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Shaders/ShaderKeywords.h"

using Lumishade::ShaderState;

namespace {

const char kBaseStateText[] =
    "Shader \"__BaseState__\" { \n"
    "SubShader { \n"
    "  Fog { \n"
    "Mode [_FogMode] range [_FogStart], [_FogEnd] density [_FogDensity] Color [_FogColor] \n"
    "} \n"
    "  Cull Back ZTest Lequal Lighting Off \n"
    "  Pass {}}}";

const char kErrorShaderText[] =
    "Shader \"Default\" {\t\tSubShader {\t\t\t\tLighting on\t\t\tMaterial {\t\t\t\t\tAmbient (.5,.5,.5,1)"
    "\t\t\tDiffuse (.5,.5,.5,1)\t\t\tSpecular (.1,.1,.1)\t\t}\t\tPass {}"
    "\t\tPass { Material {Diffuse (.5,0,0)} Cull Front ZWrite On }}}";

struct Library {
    int32_t globalMaximumLOD = std::numeric_limits<int32_t>::max();
    std::unique_ptr<ShaderState> defaultState = std::make_unique<ShaderState>();
    std::unique_ptr<IntShader> errorShader;
    std::unique_ptr<PropertySheet> errorShaderSheet;
};

std::unique_ptr<Library> s_Library;

Vector4f s_LightmapST{1, 1, 0, 0};
int32_t s_LightmapTexture = 0;

std::unique_ptr<PropertySheet> CreateGlobalSheet() {
    auto sheet = std::make_unique<PropertySheet>();
    for (const int32_t vector : {kSceneAmbient, kMultiModelAmbient, kPPLAmbient, kModelAmbient, kMultiAmbient,
                                 kAddFog, kMultiplyFog})
        sheet->CacheBuiltinVector(vector);
    sheet->CacheBuiltinMatrix(kObject2World);
    sheet->CacheBuiltinMatrix(kWorld2Object);
    sheet->CacheBuiltinVector(kObjectSpaceCameraPos);

    // The last component is not 255 cubed, but data encoded with it has to stay readable.
    constexpr float kLast = 160581376;
    const float bias = gGraphicsCaps.rgbaEncodeBias;
    sheet->SetVector(FastPropertyName("_RGBAEncodeDot"), 1, 255, 65025, kLast);
    sheet->SetVector(FastPropertyName("_RGBADecodeDot"), 1, 1 / 255.0f, 1 / 65025.0f, 1 / kLast);
    sheet->SetVector(FastPropertyName("_RGBAEncodeBias"), bias, bias, bias, bias);
    return sheet;
}

}  // namespace

void InitializeLumishade() {
    if (s_Library) return;
    s_Library = std::make_unique<Library>();
    SetGlobalPropertySheet(0, CreateGlobalSheet().release());
    ResetCurrentLightmap();
}

void ParseBuiltinShaders() {
    if (s_Library->errorShader) return;
    if (const std::unique_ptr<IntShader> base = ParseShader(kBaseStateText))
        SetDefaultShaderState(base->GetSubShader(0));
    s_Library->errorShader = ParseShader(kErrorShaderText);
    s_Library->errorShaderSheet = s_Library->errorShader->CreateProperties();
}

IntShader* GetErrorShader() {
    return s_Library ? s_Library->errorShader.get() : nullptr;
}

PropertySheet* GetErrorShaderSheet() {
    return s_Library ? s_Library->errorShaderSheet.get() : nullptr;
}

void DestroyErrorShader() {
    if (!s_Library) return;
    s_Library->errorShader = nullptr;
    CleanupLumishade();
}

void CleanupLumishade() {
    for (const int32_t index : {0, 1}) {
        delete GetGlobalPropertySheet(index);
        SetGlobalPropertySheet(index, nullptr);
    }
    s_Library = nullptr;
    CleanupPropertyNames();
    CleanupShaderKeywords();
}

void SetDefaultShaderState(const ShaderState* state) {
    s_Library->defaultState = state ? std::make_unique<ShaderState>(*state) : std::make_unique<ShaderState>();
    s_Library->defaultState->channelBindings.Clear();
}

const ShaderState& GetDefaultShaderState() {
    return *s_Library->defaultState;
}

int32_t GetGlobalMaximumLOD() {
    return s_Library->globalMaximumLOD;
}

void SetGlobalMaximumLOD(int32_t lod) {
    s_Library->globalMaximumLOD = lod;
}

void SetCurrentLightmap(const Vector4f& tilingAndOffset, int32_t texture) {
    s_LightmapST = tilingAndOffset;
    s_LightmapTexture = texture;
}

void ResetCurrentLightmap() {
    SetCurrentLightmap({1, 1, 0, 0}, 0);
}

const Vector4f& GetCurrentLightmapST() {
    return s_LightmapST;
}

int32_t GetCurrentLightmapTexture() {
    return s_LightmapTexture;
}

int32_t FindGlobalSheetTexture(FastPropertyName name) {
    const PropertySheet* globals = GetGlobalPropertySheet(0);
    const TexEnv* texEnv = globals ? globals->FindTexEnv(name) : nullptr;
    return texEnv ? texEnv->GetGLName() : 0;
}

void GLClear(ClearedBuffers buffers, const ColorRGBAf& color, float depth) {
    gGfxDevice->Clear(buffers, color, depth);
}
