#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Shaders/ScriptMapper.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Shaders/ShaderKeywords.h"

static TexEnv* FindGlobalTexEnv(const std::string& name) {
    return GetGlobalPropertySheet()->FindTexEnv(FastPropertyName(name));
}

// The script enum is ordered differently from TexGenMode.
static void SetGlobalTexGenMode(const std::string& name, int32_t mode) {
    static constexpr TexGenMode kModes[] = {kTexGenNone,      kTexGenObjectLinear, kTexGenEyeLinear,
                                            kTexGenSphereMap, kTexGenCubeReflect,  kTexGenCubeNormal};
    TexEnv* const texEnv = FindGlobalTexEnv(name);
    if (texEnv && mode >= 0 && mode < static_cast<int32_t>(std::size(kModes)))
        texEnv->SetTexGen(kModes[mode]);
}

static const InternalCalls s_ShaderCalls([] {
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_ClearAll", &ShaderClearAll>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_Find",
         [](const std::string& name) { return FetchScriptMapper().LookupShaderByName(name); }>();
    Bind<"OrvelEngine.Shader::get_isSupported", &Shader::IsSupported>();
    Bind<"OrvelEngine.Shader::get_renderQueue",
         [](const Shader& shader) { return shader.GetParsedShader().GetRenderQueue(); }>();
    BindProperty<"OrvelEngine.Shader", "maximumLOD",
                 [](const Shader& shader) { return shader.GetParsedShader().GetMaximumLOD(); },
                 [](Shader& shader, int32_t lod) { shader.GetParsedShader().SetMaximumLOD(lod); }>();
    BindProperty<"OrvelEngine.Shader", "globalMaximumLOD", &GetGlobalMaximumLOD,
                 &SetGlobalMaximumShaderLOD>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_EnableKeyword",
         [](const std::string& keyword) { EnableShaderKeyword(GetShaderKeywordIndex(keyword)); }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_DisableKeyword",
         [](const std::string& keyword) { DisableShaderKeyword(GetShaderKeywordIndex(keyword)); }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_PropertyToID",
         [](const std::string& name) { return FastPropertyName(name).index; }>();

    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalColor",
         [](const std::string& name, const Vector4f& value) {
             GetGlobalPropertySheet()->SetVectorValue(FastPropertyName(name), value);
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalFloat", [](const std::string& name, float value) {
        GetGlobalPropertySheet()->SetFloat(FastPropertyName(name), value);
    }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalMatrix",
         [](const std::string& name, const Matrix4x4f& value) {
             GetGlobalPropertySheet()->SetMatrix(FastPropertyName(name), value);
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalTexture", [](const std::string& name, Texture* value) {
        GetGlobalPropertySheet()->SetTexture(FastPropertyName(name), value);
    }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalTexGenMode", &SetGlobalTexGenMode>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetGlobalTextureMatrixName",
         [](const std::string& name, const std::string& matrixName) {
             if (TexEnv* texEnv = FindGlobalTexEnv(name))
                 texEnv->SetMatrixProperty(FastPropertyName(matrixName));
         }>();

    Bind<"OrvelEngine.Shader::INTERNAL_CALL_GetStaticFloat",
         [](const Shader& shader, const std::string& name) {
             return shader.GetStaticFloat(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetStaticFloat",
         [](Shader& shader, const std::string& name, float value) {
             shader.SetStaticFloat(FastPropertyName(name), value);
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_GetStaticColor",
         [](const Shader& shader, const std::string& name) {
             return shader.GetStaticColor(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetStaticColor",
         [](Shader& shader, const std::string& name, const ColorRGBAf& color) {
             shader.SetStaticColor(FastPropertyName(name), color);
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_GetStaticTexture",
         [](const Shader& shader, const std::string& name) {
             return shader.GetStaticTexture(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Shader::INTERNAL_CALL_SetStaticTexture",
         [](Shader& shader, const std::string& name, Texture* texture) {
             shader.SetStaticTexture(FastPropertyName(name), texture);
         }>();
});
