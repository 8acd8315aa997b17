#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Shaders/FastPropertyName.h"
#include "Runtime/Utilities/IntrusiveList.h"

// How a shader text describes one of its texture properties.
struct TexturePropertyDesc {
    Matrix4x4f matrix = Matrix4x4f::identity;
    FastPropertyName matrixProperty;
    // The built-in texture that stands in while none is assigned, such as "white".
    FastPropertyName defaultTexture;
    int32_t dimension = kTextureDimensionAny;
    int32_t texGen = kTexGenNone;
    bool hasMatrix = false;
    bool isLightmap = false;
};

// Everything that a texture property contributes to a draw: the texture, where its coordinates come from, and
// the matrix that they go through. The unique ID and the change count together name one state of it, so that
// the device skips a texture unit which has that state already.
class TexEnv {
 public:
    TexEnv();
    TexEnv(const TexturePropertyDesc& desc);
    // A copy has an ID of its own, and uses the same texture.
    TexEnv(const TexEnv& other);
    TexEnv& operator=(const TexEnv&) = delete;

    // Back to the state of a new one.
    void Reset();

    // `glName` 0 takes the default texture's.
    void SetTexture(InstanceID texture, int32_t glName, int32_t dimension);
    // Binds a texture of the device directly.
    void SetTextureAndScale(int32_t glName, float uvScaleX, float uvScaleY);
    // The texture fills only part of its surface.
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
    void SetTexGen(int32_t mode);
    void SetLightmapMode(bool isLightmap);

    // Makes the device's texture unit sample as this property says.
    void ApplyToUnit(int32_t unit);

    InstanceID GetTexture() const { return m_Texture; }
    int32_t GetGLName() const { return m_GLName; }
    bool HasTexture() const { return m_Texture != 0; }
    int32_t GetDimension() const { return m_Dimension; }
    int32_t GetDeclaredDimension() const { return m_DeclaredDimension; }
    int32_t GetTexGen() const { return m_TexGen; }
    FastPropertyName GetDefaultTexture() const { return m_DefaultTexture; }
    FastPropertyName GetMatrixProperty() const { return m_MatrixProperty; }
    const Matrix4x4f& GetMatrix() const { return m_Matrix; }
    bool IsIdentity() const { return m_IsIdentity; }
    const Vector2f& GetUVScale() const { return m_UVScale; }
    int32_t GetID() const { return m_ID; }
    int32_t GetChangeCount() const { return m_ChangeCount; }

 private:
    void Changed();
    void UpdateMatrix();
    Matrix4x4f GetMatrixForDraw(bool& isIdentity) const;

    int32_t m_Dimension = kTextureDimensionNone;
    int32_t m_DeclaredDimension = kTextureDimensionAny;
    InstanceID m_Texture = 0;
    int32_t m_GLName = 0;
    // In the texture's list of the environments that use it.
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
    int32_t m_TexGen = kTexGenNone;
    FastPropertyName m_DefaultTexture;
    int32_t m_ID;
    int32_t m_ChangeCount = 0;
};
