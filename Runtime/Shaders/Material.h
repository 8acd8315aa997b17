#pragma once

#include <memory>
#include <string>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Shaders/OrvelPropertySheet.h"
#include "Runtime/Utilities/IntrusiveList.h"

class IntShader;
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
    static Material* CreateMaterial(Shader* shader, uint32_t hideFlags);
    static Material* CreateMaterialFromSource(const std::string& shaderText, uint32_t hideFlags);
    static Material* CreateMaterialCopy(const Material& material, uint32_t hideFlags);

    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;

    // Adds values to the saved properties, which keep those that they have.
    void SaveMissingProperties(const OrvelPropertySheet& values);
    void BuildProperties();
    // Builds the runtime sheet where there is none.
    PropertySheet& GetProperties();
    void ClearRuntimeProperties();

    // The default shader where there is none.
    Shader* GetShader() const;
    void SetShader(Shader* shader);
    bool ShaderUsesGrabPass() const;
    int32_t GetPassCount() const;
    std::string GetTag(const std::string& tag, bool firstSubShaderOnly,
                       const std::string& defaultValue) const;
    bool HasScriptPass() const { return m_HasScriptPass; }

    int32_t GetRenderQueue() const { return m_RenderQueue; }
    // From now on the shader has no say in it.
    void SetRenderQueue(int32_t queue);

    float GetFloat(FastPropertyName name);
    Vector4f GetColor(FastPropertyName name);
    Matrix4x4f GetMatrix(FastPropertyName name);
    bool HasProperty(FastPropertyName name);
    Texture* GetTexture(FastPropertyName name) const;
    Vector2f GetTextureScale(FastPropertyName name) const;
    Vector2f GetTextureOffset(FastPropertyName name) const;

    // These save the value too where one of that name is saved already.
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

    // Makes the device ready to draw with a pass of the first sub-shader. False when there is nothing to
    // draw, or no such pass.
    bool SetPass(int32_t pass);
    // With another shader than the material's.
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

    // The owner's own copy of a material, which is the material itself once it has been copied.
    static Material* CreateInstance(Material& material, Object* owner);

 private:
    friend class ::Shader;

    void UpdateFromShader(const IntShader& shader);

    PPtr<Shader> m_Shader;
    OrvelPropertySheet m_SavedProperties;
    std::unique_ptr<PropertySheet> m_Properties;
    int32_t m_RenderQueue = 2000;
    bool m_IsRenderQueueFixed = false;
    bool m_HasScriptPass = false;
    // The object whose private copy this is.
    InstanceID m_Owner = 0;
    IntrusiveListNode<Material> m_ShaderUserNode{this};
};

// For renderers that have none.
Material* GetDefaultMaterial();
// The owner's own copy of a material; without a material, of the built-in one.
Material* GetInstantiatedMaterial(Material* material, Object* owner);

}  // namespace Orvel

using Orvel::Material;
