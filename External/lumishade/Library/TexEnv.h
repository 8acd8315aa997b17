#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Shaders/FastPropertyName.h"
#include "Runtime/Utilities/IntrusiveList.h"

// A texture property as declared in shader source.
struct TexturePropertyDesc {
    Matrix4x4f matrix = Matrix4x4f::identity;
    FastPropertyName matrixProperty;
    // The built-in texture used while none is assigned, such as "white".
    FastPropertyName defaultTexture;
    TextureDimension dimension = kTextureDimensionAny;
    TexGenMode texGen = kTexGenNone;
    bool hasMatrix = false;
    bool isLightmap = false;
};

// The runtime state of a texture property: the texture, the source of its coordinates, and its matrix. The ID
// and the change count identify this state, so that the device can skip a unit that already has it.
class TexEnv {
 public:
    TexEnv();
    TexEnv(const TexturePropertyDesc& desc);
    // A copy has an ID of its own, and uses the same texture.
    TexEnv(const TexEnv& other);
    TexEnv& operator=(const TexEnv&) = delete;

    // Restores the default state.
    void Reset();

    // A `glName` of 0 selects the default texture.
    void SetTexture(InstanceID texture, int32_t glName, TextureDimension dimension);
    // Binds a texture of the device directly.
    void SetTextureAndScale(int32_t glName, float uvScaleX, float uvScaleY);
    // For padded textures, whose image fills only part of the surface.
    void SetUVScale(const Vector2f& scale);
    void SetMipBias(float bias);

    void SetScale(float x, float y);
    void SetOffset(float x, float y);
    // 0 scale x, 1 scale y, 2 offset x, 3 offset y.
    void SetScaleOffsetComponent(int32_t component, float value);
    void SetRotation(float degrees);
    void SetTextureMatrix(const Matrix4x4f& matrix);
    // The matrix is read from this property at every draw.
    void SetMatrixProperty(FastPropertyName property);
    void ResetMatrix();
    void SetTexGen(TexGenMode mode);
    void SetLightmapMode(bool isLightmap);

    // Binds the texture to a unit and sets the unit's matrix and mip bias.
    void ApplyToUnit(int32_t unit);

    InstanceID GetTexture() const { return m_Texture; }
    int32_t GetGLName() const { return m_GLName; }
    bool HasTexture() const { return m_Texture != 0; }
    TextureDimension GetDimension() const { return m_Dimension; }
    TextureDimension GetDeclaredDimension() const { return m_DeclaredDimension; }
    TexGenMode GetTexGen() const { return m_TexGen; }
    FastPropertyName GetDefaultTexture() const { return m_DefaultTexture; }
    FastPropertyName GetMatrixProperty() const { return m_MatrixProperty; }
    const Matrix4x4f& GetMatrix() const { return m_Matrix; }
    bool IsIdentity() const { return m_IsIdentity; }
    const Vector2f& GetUVScale() const { return m_UVScale; }

 private:
    void Changed();
    void UpdateMatrix();
    Matrix4x4f GetMatrixForDraw(bool& isIdentity) const;

    TextureDimension m_Dimension = kTextureDimensionNone;
    TextureDimension m_DeclaredDimension = kTextureDimensionAny;
    InstanceID m_Texture = 0;
    int32_t m_GLName = 0;
    // Links this into the texture's list of users.
    mutable IntrusiveListNode<TexEnv> m_UserNode{this};
    Vector2f m_UVScale{1, 1};
    float m_MipBias = 0;
    FastPropertyName m_MatrixProperty;
    Matrix4x4f m_Matrix = Matrix4x4f::identity;
    float m_Rotation = 0;
    Vector2f m_Scale{1, 1};
    Vector2f m_Offset;
    bool m_IsIdentity = true;
    bool m_IsLightmap = false;
    TexGenMode m_TexGen = kTexGenNone;
    FastPropertyName m_DefaultTexture;
    int32_t m_ID;
    int32_t m_ChangeCount = 0;
};
