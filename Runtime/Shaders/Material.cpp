#include "Runtime/Shaders/Material.h"

#include <algorithm>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Math/ColorVector.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(Material)

template <class Context>
void Material::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Shader, "m_Shader");
    if (transfer.IsCurrentVersion()) transfer.Transfer(m_SavedProperties, "m_SavedProperties");
}
IMPLEMENT_ENGINE_FIELDS(Material)

static Material::LastSetPass s_LastSetPass;

static Material* NewMaterial(HideFlags hideFlags) {
    auto* material = static_cast<Material*>(ObjectFactory(Material::kClassID, 0, kCreateRegistered));
    material->SetHideFlags(hideFlags);
    return material;
}

Material* Material::CreateMaterial(Shader* shader, HideFlags hideFlags) {
    Material* material = NewMaterial(hideFlags);
    if (shader) {
        material->SetName(shader->GetName());
        material->m_Shader = shader;
        material->m_SavedProperties.AddMissingProperties(shader->GetDefaultProperties());
    }
    material->BuildProperties();
    return material;
}

Material* Material::CreateMaterialFromSource(const std::string& shaderText, HideFlags hideFlags) {
    auto* shader = static_cast<Shader*>(ObjectFactory(Shader::kClassID, 0, kCreateRegistered));
    shader->SetHideFlags(hideFlags);
    shader->SetScriptText(shaderText);
    return CreateMaterial(shader, hideFlags);
}

Material* Material::CreateMaterialCopy(const Material& other, HideFlags hideFlags) {
    Material* material = NewMaterial(hideFlags);
    material->SetName(other.GetName());
    material->m_Shader = other.m_Shader;
    material->m_SavedProperties = other.m_SavedProperties;
    material->BuildProperties();
    return material;
}

Material* Material::CreateInstance(Material& material, Object* owner) {
    const InstanceID ownerID = owner ? owner->GetInstanceID() : 0;
    if (material.m_Owner == ownerID) return &material;
    Material* instance = NewMaterial({});
    instance->SetName(material.GetName() + " (Instance)");
    instance->m_Shader = material.m_Shader;
    instance->m_Owner = ownerID;
    instance->m_SavedProperties = material.m_SavedProperties;
    if (material.m_Properties) {
        instance->m_Properties = std::make_unique<PropertySheet>();
        instance->m_Properties->CopyFrom(*material.m_Properties);
        if (Shader* shader = instance->m_Shader) shader->AddMaterialUser(*instance);
    }
    instance->m_RenderQueue = material.m_RenderQueue;
    return instance;
}

Material::~Material() {
    if (s_LastSetPass.material == this) s_LastSetPass = {};
}

void Material::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    ClearRuntimeProperties();
}

void Material::ApplyDefaults() {
    Super::ApplyDefaults();
    m_SavedProperties.AddMissingProperties(GetShader()->GetDefaultProperties());
    BuildProperties();
}

void Material::ClearRuntimeProperties() {
    m_Properties = nullptr;
    m_ShaderUserNode.Unlink();
}

void Material::RestoreTextures() {
    if (!m_Properties) return;
    for (const auto& [name, saved] : m_SavedProperties.m_TexEnvs) {
        const TexEnv* texEnv = m_Properties->FindTexEnv(name);
        if (!texEnv || texEnv->HasTexture()) continue;
        if (Texture* texture = saved.m_Texture) m_Properties->SetTexture(name, texture);
    }
}

void Material::BuildProperties() {
    ClearRuntimeProperties();
    Shader* const shader = GetShader();
    m_Properties = shader->CreateRuntimeProperties();

    const bool hasClearedDefaults = shader->GetDefaultProperties().ClearMismatchedTextures(*m_Properties);
    if (m_SavedProperties.ClearMismatchedTextures(*m_Properties) || hasClearedDefaults)
        ReportError("The material had textures of the wrong type assigned. Texture bindings cleared", this);
    shader->GetDefaultProperties().ApplyToSheet(*m_Properties);
    m_SavedProperties.ApplyToSheet(*m_Properties);

    if (Shader* ownShader = m_Shader) ownShader->AddMaterialUser(*this);
}

PropertySheet& Material::GetProperties() {
    if (!m_Properties) BuildProperties();
    return *m_Properties;
}

Shader* Material::GetShader() const {
    Shader* shader = m_Shader;
    return shader ? shader : GetDefaultShader();
}

void Material::SetShader(Shader* shader) {
    m_ShaderUserNode.Unlink();
    m_Shader = shader;
    if (shader) {
        m_SavedProperties.AddMissingProperties(shader->GetDefaultProperties());
        BuildProperties();
        if (ShaderUsesGrabPass()) GetRenderBufferManager().RequestCameraImageCopy(true);
    }
    MarkChanged();
}

bool Material::ShaderUsesGrabPass() const {
    const Shader* shader = m_Shader;
    return shader && shader->GetParsedShader().UsesGrabPass();
}

bool Material::HasScriptPass() const {
    return GetShader()->GetParsedShader().HasScriptPass();
}

int32_t Material::GetPassCount() const {
    return GetShader()->GetParsedShader().GetSubShader(0)->GetSupportedPassCount();
}

std::string Material::GetTag(const std::string& tag, bool firstSubShaderOnly,
                             const std::string& defaultValue) const {
    const Shader* shader = m_Shader;
    return shader ? shader->GetTag(tag, firstSubShaderOnly, defaultValue) : defaultValue;
}

int32_t Material::GetRenderQueue() const {
    return m_RenderQueue ? *m_RenderQueue : GetShader()->GetParsedShader().GetRenderQueue();
}

void Material::SetRenderQueue(int32_t queue) {
    // The highest bit is not part of the value.
    m_RenderQueue = queue & 0x7FFFFFFF;
}

float Material::GetFloat(FastPropertyName name) {
    return GetProperties().GetFloat(name);
}

Vector4f Material::GetColor(FastPropertyName name) {
    return GetProperties().GetVector(name);
}

Matrix4x4f Material::GetMatrix(FastPropertyName name) {
    const Matrix4x4f* matrix = GetProperties().FindMatrix(name);
    return matrix ? *matrix : Matrix4x4f::identity;
}

bool Material::HasProperty(FastPropertyName name) {
    return GetProperties().HasProperty(name);
}

Texture* Material::GetTexture(FastPropertyName name) const {
    const auto saved = m_SavedProperties.m_TexEnvs.find(name);
    return saved == m_SavedProperties.m_TexEnvs.end() ? nullptr : saved->second.m_Texture.Resolve();
}

Vector2f Material::GetTextureScale(FastPropertyName name) const {
    const auto saved = m_SavedProperties.m_TexEnvs.find(name);
    return saved == m_SavedProperties.m_TexEnvs.end() ? Vector2f{1, 1} : saved->second.m_Scale;
}

Vector2f Material::GetTextureOffset(FastPropertyName name) const {
    const auto saved = m_SavedProperties.m_TexEnvs.find(name);
    return saved == m_SavedProperties.m_TexEnvs.end() ? Vector2f{0, 0} : saved->second.m_Offset;
}

// Calls `change` on the saved value of that name, if it exists, and marks the material as changed.
template <class Map, class Change>
static void ChangeSaved(Material& material, Map& values, FastPropertyName name, Change change) {
    const auto saved = values.find(name);
    if (saved == values.end()) return;
    change(saved->second);
    material.MarkChanged();
}

void Material::SetFloat(FastPropertyName name, float value) {
    ChangeSaved(*this, m_SavedProperties.m_Floats, name, [=](float& saved) { saved = value; });
    GetProperties().SetFloat(name, value);
}

void Material::SetColor(FastPropertyName name, const Vector4f& value) {
    ChangeSaved(*this, m_SavedProperties.m_Colors, name, [&](ColorRGBAf& saved) {
        saved = {value.x, value.y, value.z, value.w};
    });
    GetProperties().SetVectorValue(name, value);
}

void Material::SetColorComponent(FastPropertyName name, int32_t component, float value) {
    ChangeSaved(*this, m_SavedProperties.m_Colors, name, [=](ColorRGBAf& saved) {
        float* const components[] = {&saved.r, &saved.g, &saved.b, &saved.a};
        *components[component] = value;
    });
    GetProperties().SetVectorComponent(name, component, value);
}

void Material::SetTexture(FastPropertyName name, Texture* texture) {
    ChangeSaved(*this, m_SavedProperties.m_TexEnvs, name,
                [=](OrvelTexEnv& saved) { saved.m_Texture = texture; });
    GetProperties().SetTexture(name, texture);
}

void Material::SetTextureScale(FastPropertyName name, const Vector2f& scale) {
    ChangeSaved(*this, m_SavedProperties.m_TexEnvs, name, [&](OrvelTexEnv& saved) { saved.m_Scale = scale; });
    GetProperties().SetTextureScale(name, scale.x, scale.y);
}

void Material::SetTextureOffset(FastPropertyName name, const Vector2f& offset) {
    ChangeSaved(*this, m_SavedProperties.m_TexEnvs, name,
                [&](OrvelTexEnv& saved) { saved.m_Offset = offset; });
    GetProperties().SetTextureOffset(name, offset.x, offset.y);
}

void Material::SetTextureScaleOffsetComponent(FastPropertyName name, int32_t component, float value) {
    ChangeSaved(*this, m_SavedProperties.m_TexEnvs, name, [=](OrvelTexEnv& saved) {
        float* const components[] = {&saved.m_Scale.x, &saved.m_Scale.y, &saved.m_Offset.x,
                                     &saved.m_Offset.y};
        *components[component] = value;
    });
    GetProperties().SetTextureScaleOffsetComponent(name, component, value);
}

void Material::SetTextureRotation(FastPropertyName name, float degrees) {
    GetProperties().SetTextureRotation(name, degrees);
}

void Material::SetMatrix(FastPropertyName name, const Matrix4x4f& value) {
    GetProperties().SetMatrix(name, value);
}

void Material::LerpProperties(Material& from, Material& to, float t) {
    GetProperties().LerpProperties(from.GetProperties(), to.GetProperties(), std::clamp(t, 0.0f, 1.0f));
    SaveNumbers();
}

// Updates the saved floats and colours from the runtime sheet.
void Material::SaveNumbers() {
    for (auto& [name, saved] : m_SavedProperties.m_Floats)
        if (const float* value = m_Properties->FindFloat(name)) saved = *value;
    for (auto& [name, saved] : m_SavedProperties.m_Colors)
        if (const Vector4f* value = m_Properties->FindVector(name)) saved = VectorToColor(*value);
    MarkChanged();
}

void Material::CopyPropertiesFrom(Material& other) {
    if (&other == this) return;
    // Properties that the other's shader lacks keep their values.
    GetProperties().MergeFrom(other.GetProperties(), true);
    SaveNumbers();
    for (auto& [name, saved] : m_SavedProperties.m_TexEnvs)
        if (const auto copied = other.m_SavedProperties.m_TexEnvs.find(name);
            copied != other.m_SavedProperties.m_TexEnvs.end())
            saved = copied->second;
}

bool Material::SetPass(int32_t pass) {
    RunPassFinishCallback();
    if (Shader* shader = m_Shader) return SetPassWithShader(pass, *shader, 0);
    Shader* const defaultShader = GetDefaultShader();
    s_LastSetPass = {this, defaultShader, 0, pass};
    return defaultShader->SetPass(0, pass);
}

bool Material::SetPassWithShader(int32_t pass, Shader& shader, int32_t subShader) {
    // The previous pass's cleanup may set another material, so it runs before this one becomes current.
    RunPassFinishCallback();
    s_LastSetPass = {this, &shader, subShader, pass};
    shader.SetActiveSheet(&GetProperties());
    return shader.SetPass(subShader, pass);
}

const Material::LastSetPass& Material::GetLastSetPass() {
    return s_LastSetPass;
}

void Material::NotifyBecameVisible() {
    GetShader()->NotifyBecameVisible();
}

void Material::NotifyBecameInvisible() {
    GetShader()->NotifyBecameInvisible();
}

Material* GetDefaultMaterial() {
    static PPtr<Material> defaultMaterial;
    if (!defaultMaterial) defaultMaterial = NewMaterial(kHideFlagsEngineOwned);
    return defaultMaterial;
}

Material* GetInstantiatedMaterial(Material* material, Object* owner) {
    if (!material) material = GetBuiltinResource<Material>("Default-Diffuse.mat");
    if (!material) material = GetDefaultMaterial();
    return Material::CreateInstance(*material, owner);
}

}  // namespace Orvel
