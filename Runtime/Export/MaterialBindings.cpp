#include <utility>

#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/MaterialPropertyBlock.h"
#include "Runtime/Shaders/Shader.h"

template <>
inline constexpr ManagedRecord kManagedRecord<MaterialPropertyBlock> = ManagedRecord::kHeldByAddress;

static FastPropertyName FromID(int32_t nameID) {
    FastPropertyName name;
    name.index = nameID;
    return name;
}

static const InternalCalls s_MaterialCalls([] {
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Internal_CreateWithString",
         [](MonoObject* wrapper, const std::string& shaderText) {
             AttachManagedWrapper(*Material::CreateMaterialFromSource(shaderText), wrapper);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Internal_CreateWithShader",
         [](MonoObject* wrapper, Shader* shader) {
             AttachManagedWrapper(*Material::CreateMaterial(shader), wrapper);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Internal_CreateWithMaterial",
         [](MonoObject* wrapper, const Material& source) {
             AttachManagedWrapper(*Material::CreateMaterialCopy(source), wrapper);
         }>();

    BindProperty<"OrvelEngine.Material", "shader", &Material::GetShader, &Material::SetShader>();
    BindProperty<"OrvelEngine.Material", "renderQueue", &Material::GetRenderQueue,
                 &Material::SetRenderQueue>();
    Bind<"OrvelEngine.Material::get_passCount", &Material::GetPassCount>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetPass", [](Material& material, int32_t pass) {
        SetupPassAmbientForMaterial(pass, material);
        return material.SetPass(pass);
    }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_GetTag",
         [](const Material& material, const std::string& tag, bool searchFallbacks,
            const std::string& defaultValue) {
             return material.GetTag(tag, !searchFallbacks, defaultValue);
         }>();

    Bind<"OrvelEngine.Material::INTERNAL_CALL_HasProperty", [](Material& material, const std::string& name) {
        return material.HasProperty(FastPropertyName(name));
    }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_GetFloat", [](Material& material, const std::string& name) {
        return material.GetFloat(FastPropertyName(name));
    }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetFloat",
         [](Material& material, const std::string& name, float value) {
             material.SetFloat(FastPropertyName(name), value);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_GetColor", [](Material& material, const std::string& name) {
        return material.GetColor(FastPropertyName(name));
    }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetColor",
         [](Material& material, const std::string& name, const Vector4f& color) {
             material.SetColor(FastPropertyName(name), color);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_GetMatrix", [](Material& material, const std::string& name) {
        return material.GetMatrix(FastPropertyName(name));
    }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetMatrix",
         [](Material& material, const std::string& name, const Matrix4x4f& matrix) {
             material.SetMatrix(FastPropertyName(name), matrix);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_GetTexture",
         [](const Material& material, const std::string& name) {
             return material.GetTexture(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetTexture",
         [](Material& material, const std::string& name, Texture* texture) {
             material.SetTexture(FastPropertyName(name), texture);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Internal_GetTextureOffset",
         [](const Material& material, const std::string& name, Vector2f& offset) {
             offset = material.GetTextureOffset(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetTextureOffset",
         [](Material& material, const std::string& name, const Vector2f& offset) {
             material.SetTextureOffset(FastPropertyName(name), offset);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Internal_GetTextureScale",
         [](const Material& material, const std::string& name, Vector2f& scale) {
             scale = material.GetTextureScale(FastPropertyName(name));
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_SetTextureScale",
         [](Material& material, const std::string& name, const Vector2f& scale) {
             material.SetTextureScale(FastPropertyName(name), scale);
         }>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_Lerp", &Material::LerpProperties>();
    Bind<"OrvelEngine.Material::INTERNAL_CALL_CopyPropertiesFromMaterial", &Material::CopyPropertiesFrom>();
});

// Values that do not fit in the block are dropped.
static const InternalCalls s_MaterialPropertyBlockCalls([] {
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_InitBlock", [](MonoObject* block) {
        GetFirstScriptField<MaterialPropertyBlock*>(block) = new MaterialPropertyBlock;
    }>();
    BindRelease<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_DestroyBlock", [](MonoObject* block) {
        delete std::exchange(GetFirstScriptField<MaterialPropertyBlock*>(block), nullptr);
    }>();
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_Clear", &MaterialPropertyBlock::Clear>();
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_AddFloat",
         [](MaterialPropertyBlock& block, int32_t nameID, float value) {
             block.AddFloat(FromID(nameID), value);
         }>();
    constexpr auto addVector = [](MaterialPropertyBlock& block, int32_t nameID, const Vector4f& value) {
        block.AddVector(FromID(nameID), value);
    };
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_AddVector", addVector>();
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_AddColor", addVector>();
    Bind<"OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_AddMatrix",
         [](MaterialPropertyBlock& block, int32_t nameID, const Matrix4x4f& value) {
             block.AddMatrix(FromID(nameID), value);
         }>();
});
