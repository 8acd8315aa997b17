#include "External/lumishade/Library/TexEnv.h"

#include <cmath>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertyRevision.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Shaders/BuiltinTextures.h"

static int32_t s_LastID = 0;

static bool IsNear(const Vector2f& a, const Vector2f& b) {
    return std::abs(a.x - b.x) <= 1e-6f && std::abs(a.y - b.y) <= 1e-6f;
}

TexEnv::TexEnv() : m_ID(++s_LastID) {
    Reset();
}

TexEnv::TexEnv(const TexturePropertyDesc& desc)
    : m_Dimension(desc.dimension),
      m_DeclaredDimension(desc.dimension),
      m_MatrixProperty(desc.matrixProperty),
      m_Matrix(desc.matrix),
      m_IsIdentity(!desc.hasMatrix),
      m_IsLightmap(desc.isLightmap),
      m_TexGen(desc.texGen),
      m_DefaultTexture(desc.defaultTexture),
      m_ID(++s_LastID) {}

TexEnv::TexEnv(const TexEnv& other)
    : m_Dimension(other.m_Dimension),
      m_DeclaredDimension(other.m_DeclaredDimension),
      m_Texture(other.m_Texture),
      m_GLName(other.m_GLName),
      m_UVScale(other.m_UVScale),
      m_MipBias(other.m_MipBias),
      m_MatrixProperty(other.m_MatrixProperty),
      m_Matrix(other.m_Matrix),
      m_Rotation(other.m_Rotation),
      m_Scale(other.m_Scale),
      m_Offset(other.m_Offset),
      m_IsIdentity(other.m_IsIdentity),
      m_IsLightmap(other.m_IsLightmap),
      m_TexGen(other.m_TexGen),
      m_DefaultTexture(other.m_DefaultTexture),
      m_ID(++s_LastID) {
    if (other.m_UserNode.IsLinked()) IntrusiveList<TexEnv>::InsertBefore(other.m_UserNode, m_UserNode);
}

void TexEnv::Changed() {
    ++m_ChangeCount;
    ++gPropertyRevision;
}

void TexEnv::Reset() {
    m_UserNode.Unlink();
    m_Dimension = kTextureDimensionNone;
    m_DeclaredDimension = kTextureDimensionAny;
    m_Texture = 0;
    m_GLName = 0;
    m_UVScale = {1, 1};
    m_MipBias = 0;
    m_IsLightmap = false;
    m_TexGen = kTexGenNone;
    m_DefaultTexture = {};
    Changed();
    ResetMatrix();
}

void TexEnv::SetTexture(InstanceID texture, int32_t glName, TextureDimension dimension) {
    m_Texture = texture;
    m_GLName = glName != 0 ? glName : FindGlobalSheetTexture(m_DefaultTexture);
    m_Dimension = dimension;
    m_UVScale = {1, 1};
    m_UserNode.Unlink();
    if (Texture* object = PPtr<Texture>::FromInstanceID(texture)) {
        m_UVScale = object->GetUVScale();
        m_MipBias = object->GetMipBias();
        object->AddTexEnvUser(m_UserNode);
    }
    Changed();
}

void TexEnv::SetTextureAndScale(int32_t glName, float uvScaleX, float uvScaleY) {
    m_UserNode.Unlink();
    m_GLName = glName;
    m_MipBias = 0;
    m_UVScale = {uvScaleX, uvScaleY};
    Changed();
}

void TexEnv::SetUVScale(const Vector2f& scale) {
    m_UVScale = scale;
    Changed();
}

void TexEnv::SetMipBias(float bias) {
    m_MipBias = bias;
    Changed();
}

void TexEnv::SetScale(float x, float y) {
    if (IsNear({x, y}, {1, 1})) {
        m_Scale = {1, 1};
    } else {
        m_Scale = {x, y};
        m_IsIdentity = false;
    }
    if (m_Rotation == 0) {
        m_Matrix.Get(0, 0) = x;
        m_Matrix.Get(1, 1) = y;
    } else {
        UpdateMatrix();
    }
    Changed();
}

void TexEnv::SetOffset(float x, float y) {
    if (IsNear({x, y}, {0, 0})) {
        m_Offset = {0, 0};
    } else {
        m_Offset = {x, y};
        m_IsIdentity = false;
    }
    if (m_Rotation == 0) {
        m_Matrix.SetTranslation({x, y, 0});
    } else {
        UpdateMatrix();
    }
    Changed();
}

void TexEnv::SetScaleOffsetComponent(int32_t component, float value) {
    float* const components[] = {&m_Scale.x, &m_Scale.y, &m_Offset.x, &m_Offset.y};
    *components[component] = value;
    m_IsIdentity = false;
    if (m_Rotation == 0) {
        m_Matrix.Get(0, 0) = m_Scale.x;
        m_Matrix.Get(1, 1) = m_Scale.y;
        m_Matrix.Get(0, 3) = m_Offset.x;
        m_Matrix.Get(1, 3) = m_Offset.y;
    } else {
        UpdateMatrix();
    }
    Changed();
}

void TexEnv::SetRotation(float degrees) {
    m_Rotation = degrees;
    m_IsIdentity = false;
    UpdateMatrix();
    Changed();
}

// Scales and translates, then rotates.
void TexEnv::UpdateMatrix() {
    m_Matrix.Get(0, 0) = m_Scale.x;
    m_Matrix.Get(1, 0) = 0;
    m_Matrix.Get(0, 1) = 0;
    m_Matrix.Get(1, 1) = m_Scale.y;
    m_Matrix.Get(0, 3) = m_Offset.x;
    m_Matrix.Get(1, 3) = m_Offset.y;

    const float angle = m_Rotation / 360 * 2 * kPI;
    Matrix4x4f rotation = Matrix4x4f::identity;
    rotation.Get(0, 0) = rotation.Get(1, 1) = std::cos(angle);
    rotation.Get(0, 1) = std::sin(angle);
    rotation.Get(1, 0) = -std::sin(angle);
    MultiplyMatrices4x4(rotation, m_Matrix, m_Matrix);
}

void TexEnv::SetTextureMatrix(const Matrix4x4f& matrix) {
    m_Matrix = matrix;
    m_MatrixProperty = {};
    m_IsIdentity = false;
    Changed();
}

void TexEnv::SetMatrixProperty(FastPropertyName property) {
    m_MatrixProperty = property;
    m_IsIdentity = false;
    Changed();
}

void TexEnv::ResetMatrix() {
    m_Matrix = Matrix4x4f::identity;
    m_MatrixProperty = {};
    m_IsIdentity = true;
    m_Scale = {1, 1};
    m_Offset = {0, 0};
    m_Rotation = 0;
    Changed();
}

void TexEnv::SetTexGen(TexGenMode mode) {
    m_TexGen = mode;
    Changed();
}

void TexEnv::SetLightmapMode(bool isLightmap) {
    m_IsLightmap = isLightmap;
    Changed();
}

void TexEnv::ApplyToUnit(int32_t unit) {
    if (m_GLName == 0) {
        m_GLName = GetBuiltinTexture(m_DeclaredDimension);
        if (m_Dimension == kTextureDimensionNone || m_Dimension == kTextureDimensionAny)
            m_Dimension = kTextureDimension2D;
        ++m_ChangeCount;
    }
    const int32_t lightmap = m_IsLightmap ? GetCurrentLightmapTexture() : 0;
    gGfxDevice->SetTexture(unit, lightmap != 0 ? lightmap : m_GLName, m_Dimension);

    // A matrix property or the lightmap's tiling may change with every draw.
    if (m_MatrixProperty.IsInitialised() || m_IsLightmap) ++m_ChangeCount;
    TexEnvStamp& stamp = gGfxDevice->GetTexEnvStamp(unit);
    if (stamp == TexEnvStamp{m_ID, m_ChangeCount}) return;
    stamp = {m_ID, m_ChangeCount};

    bool isIdentity = false;
    const Matrix4x4f matrix = GetMatrixForDraw(isIdentity);
    gGfxDevice->SetTextureMatrix(unit, m_TexGen, isIdentity, matrix);
    gGfxDevice->SetTextureLODBias(unit, m_MipBias);
}

static void ScaleRows(Matrix4x4f& matrix, float x, float y) {
    for (int column = 0; column < 4; ++column) {
        matrix.Get(0, column) *= x;
        matrix.Get(1, column) *= y;
    }
}

Matrix4x4f TexEnv::GetMatrixForDraw(bool& isIdentity) const {
    isIdentity = m_IsIdentity && !m_MatrixProperty.IsInitialised();
    Matrix4x4f matrix =
        m_MatrixProperty.IsInitialised() ? gCurrentShader->GetMatrix(m_MatrixProperty) : m_Matrix;
    if (m_UVScale != Vector2f{1, 1}) {
        ScaleRows(matrix, m_UVScale.x, m_UVScale.y);
        isIdentity = false;
    }
    const Vector4f& lightmapST = GetCurrentLightmapST();
    if (m_IsLightmap && lightmapST != Vector4f{1, 1, 0, 0}) {
        ScaleRows(matrix, lightmapST.x, lightmapST.y);
        matrix.Get(0, 3) += lightmapST.z;
        matrix.Get(1, 3) += lightmapST.w;
        isIdentity = false;
    }
    return matrix;
}
