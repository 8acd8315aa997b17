#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Shaders/OrvelPropertySheet.h"
#include "Runtime/Utilities/IntrusiveList.h"

class PropertySheet;
class Shader;
class Texture;

namespace Orvel {

// A shader with values for its properties. What is drawn is the runtime sheet, which is built on first use
// from the shader's defaults and the saved values, and kept up to date by every setter.
class Material : public NamedObject {
    ENGINE_CLASS(Material, NamedObject, 21)
    ENGINE_FIELDS

    using NamedObject::NamedObject;
    ~Material() override;

    // Without a shader the material has no name and draws with the default shader.
    static Material* CreateMaterial(Shader* shader, HideFlags hideFlags = {});
    static Material* CreateMaterialFromSource(const std::string& shaderText, HideFlags hideFlags = {});
    static Material* CreateMaterialCopy(const Material& material, HideFlags hideFlags = {});

    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;

    // What is stored with the material; for the program that builds its file.
    OrvelPropertySheet& GetSavedProperties() { return m_SavedProperties; }
    void BuildProperties();
    // Builds the runtime sheet if it does not exist yet.
    PropertySheet& GetProperties();
    void ClearRuntimeProperties();
    // Shows saved textures again that were destroyed and have returned since.
    void RestoreTextures();

    // Returns the default shader if none is assigned.
    Shader* GetShader() const;
    void SetShader(Shader* shader);
    bool ShaderUsesGrabPass() const;
    int32_t GetPassCount() const;
    std::string GetTag(const std::string& tag, bool firstSubShaderOnly,
                       const std::string& defaultValue) const;
    bool HasScriptPass() const;

    int32_t GetRenderQueue() const;
    // Overrides the shader's queue permanently.
    void SetRenderQueue(int32_t queue);

    float GetFloat(FastPropertyName name);
    Vector4f GetColor(FastPropertyName name);
    Matrix4x4f GetMatrix(FastPropertyName name);
    bool HasProperty(FastPropertyName name);
    Texture* GetTexture(FastPropertyName name) const;
    Vector2f GetTextureScale(FastPropertyName name) const;
    Vector2f GetTextureOffset(FastPropertyName name) const;

    // These also update the saved value, if one of that name exists.
    void SetFloat(FastPropertyName name, float value);
    void SetColor(FastPropertyName name, const Vector4f& value);
    void SetColorComponent(FastPropertyName name, int32_t component, float value);
    void SetTexture(FastPropertyName name, Texture* texture);
    void SetTextureScale(FastPropertyName name, const Vector2f& scale);
    void SetTextureOffset(FastPropertyName name, const Vector2f& offset);
    // 0 scale x, 1 scale y, 2 offset x, 3 offset y.
    void SetTextureScaleOffsetComponent(FastPropertyName name, int32_t component, float value);
    void SetTextureRotation(FastPropertyName name, float degrees);
    void SetMatrix(FastPropertyName name, const Matrix4x4f& value);
    void LerpProperties(Material& from, Material& to, float t);
    void CopyPropertiesFrom(Material& other);

    // Applies a pass of the first sub-shader. Returns false if the pass does not exist or draws nothing.
    bool SetPass(int32_t pass);
    // Applies a pass of any shader with this material's properties.
    bool SetPassWithShader(int32_t pass, Shader& shader, int32_t subShader);
    void NotifyBecameVisible();
    void NotifyBecameInvisible();

    struct LastSetPass {
        Material* material = nullptr;
        PPtr<Shader> shader;
        int32_t subShader = 0;
        int32_t pass = 0;
    };
    static const LastSetPass& GetLastSetPass();

    // Returns the owner's private copy of a material; a material that is already that copy is returned as it
    // is.
    static Material* CreateInstance(Material& material, Object* owner);

 private:
    friend class ::Shader;

    void SaveNumbers();

    PPtr<Shader> m_Shader;
    OrvelPropertySheet m_SavedProperties;
    std::unique_ptr<PropertySheet> m_Properties;
    // Set by scripts. The shader's own queue depends on the level of detail.
    std::optional<int32_t> m_RenderQueue;
    // The object whose private copy this is.
    InstanceID m_Owner = 0;
    IntrusiveListNode<Material> m_ShaderUserNode{this};
};

// The material of renderers that have none.
Material* GetDefaultMaterial();
// CreateInstance, with the built-in diffuse material in place of null.
Material* GetInstantiatedMaterial(Material* material, Object* owner);

}  // namespace Orvel
