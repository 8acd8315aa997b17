#pragma once

#include <array>
#include <map>
#include <memory>

#include "External/lumishade/Library/TexEnv.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Shaders/FastPropertyName.h"

class IntShader;
class Texture;

// Vectors that the engine writes often. The rows of built-in matrix m have the indices 4m to 4m + 3.
enum BuiltinVector : int32_t {
    kObjectSpaceCameraPos = 20,
    kLightColor0,
    kLightHackedDiffuse0,
    kModelLightColor0,
    kSpecularLightColor0,
    kObjectSpaceLightPos0,
    kObjectCenterModelLightColor0,
    kPPLAmbient,
    kSceneAmbient,
    kMultiModelAmbient,
    kMultiAmbient,
    kModelAmbient,
    kAddFog,
    kMultiplyFog,
    kBuiltinVectorCount,
};
enum BuiltinMatrix : int32_t {
    kObject2World,
    kWorld2Object,
    kObject2Light0,
    kSpotlightProjectionMatrix0,
    kSpotlightProjectionMatrixB0,
    kBuiltinMatrixCount,
};

// The values of shader properties: of a shader's declarations, a material, a light or the whole engine.
// Colours are vectors.
class PropertySheet {
 public:
    PropertySheet() = default;
    PropertySheet(const PropertySheet&) = delete;
    PropertySheet& operator=(const PropertySheet&) = delete;
    ~PropertySheet();

    // For a missing property, Find returns null and Get returns zero. Neither adds the property.
    const float* FindFloat(FastPropertyName name) const;
    const Vector4f* FindVector(FastPropertyName name) const;
    const Matrix4x4f* FindMatrix(FastPropertyName name) const;
    TexEnv* FindTexEnv(FastPropertyName name);
    const TexEnv* FindTexEnv(FastPropertyName name) const;
    float GetFloat(FastPropertyName name) const;
    const Vector4f& GetVector(FastPropertyName name) const;
    bool HasProperty(FastPropertyName name) const;

    void SetFloat(FastPropertyName name, float value);
    void SetVector(FastPropertyName name, float x, float y, float z, float w);
    void SetVectorValue(FastPropertyName name, const Vector4f& value);
    void SetVectorComponent(FastPropertyName name, int32_t component, float value);
    // Also sets the matrix's rows as vectors under its name with "_0" to "_3".
    void SetMatrix(FastPropertyName name, const Matrix4x4f& value);

    TexEnv& GetOrCreateTexEnv(FastPropertyName name);
    // Replaces the property's TexEnv with a new one.
    void SetTexEnv(FastPropertyName name, const TexturePropertyDesc& desc);
    // A texture of the wrong dimension is reported as an error, but stays assigned.
    TexEnv& SetTexture(FastPropertyName name, Texture* texture);
    void SetTextureWithScaleOffset(FastPropertyName name, Texture* texture, const Vector2f& scale,
                                   const Vector2f& offset);
    void SetTextureScale(FastPropertyName name, float x, float y);
    void SetTextureOffset(FastPropertyName name, float x, float y);
    void SetTextureRotation(FastPropertyName name, float degrees);
    void SetTextureScaleOffsetComponent(FastPropertyName name, int32_t component, float value);

    // Built-in properties that were cached are written without a search.
    void CacheBuiltinVector(int32_t vector);
    void CacheBuiltinMatrix(int32_t matrix);
    void SetBuiltinVector(int32_t vector, const Vector4f& value);

    // This sheet must be empty.
    void CopyFrom(const PropertySheet& other);
    void MergeFrom(const PropertySheet& other, bool overwrite);
    // Sets every float and vector of `from` to the blend of the two sheets' values.
    void LerpProperties(const PropertySheet& from, const PropertySheet& to, float t);

    struct TextureEntry {
        TexEnv texEnv;
        // For rectangle textures: this sheet's vector that holds the texel size.
        Vector4f* texelSize = nullptr;
    };
    const std::map<FastPropertyName, float>& GetFloats() const { return m_Floats; }
    const std::map<FastPropertyName, Vector4f>& GetVectors() const { return m_Vectors; }
    const std::map<FastPropertyName, TextureEntry>& GetTextures() const { return m_Textures; }

    // The shaders that have this as their active sheet; the destructor detaches them.
    IntrusiveList<IntShader> activeIn;

 private:
    using BuiltinSlots = std::array<Vector4f*, kBuiltinVectorCount>;

    TextureEntry& GetOrCreateTexture(FastPropertyName name);
    void CopyTexture(FastPropertyName name, const TextureEntry& other);
    void AddTexelSizeProperty(FastPropertyName name, TextureEntry& entry);
    BuiltinSlots& GetSlots();

    // The entries never move: slots and texture entries point at them.
    std::map<FastPropertyName, float> m_Floats;
    std::map<FastPropertyName, Vector4f> m_Vectors;
    std::map<FastPropertyName, Matrix4x4f> m_Matrices;
    std::map<FastPropertyName, TextureEntry> m_Textures;
    std::unique_ptr<BuiltinSlots> m_Slots;
};

// Sheet 0 holds the global properties; sheet 1 is reserved for a light's and is searched first. Either may be
// null.
PropertySheet* GetGlobalPropertySheet(int32_t index = 0);
// The sheet that is searched before all others: the own properties of the object that is being drawn, or
// null.
constexpr int32_t kObjectPropertySheet = 2;
// Does not delete the previous sheet.
void SetGlobalPropertySheet(int32_t index, PropertySheet* sheet);
