#include "Runtime/Graphics/Texture.h"

#include <algorithm>

#include "External/lumishade/Library/TexEnv.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Texture)

template <class Context>
void Texture::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_FilterMode, "m_FilterMode");
    transfer.Transfer(m_WrapMode, "m_WrapMode");
    transfer.Transfer(m_AnisoLevel, "m_AnisoLevel");
    transfer.Transfer(m_MipBias, "m_MipBias");
}
IMPLEMENT_ENGINE_FIELDS(Texture)

constexpr int32_t kMaxAnisotropy = 16;
constexpr int32_t kForcedAnisotropy = 9;

static AnisotropicFiltering s_AnisotropicFilteringMode = kAnisotropyPerTexture;
static int32_t s_MinimumAnisotropy = 1;
static int32_t s_MaximumAnisotropy = kMaxAnisotropy;
static int32_t s_MasterTextureLimit = 0;

void Texture::Withdraw() {
    // Each user unlinks itself, and falls back to its default texture.
    while (!m_TexEnvUsers.IsEmpty())
        m_TexEnvUsers.First().GetOwner()->SetTexture(0, 0, kTextureDimensionNone);
    if (gGfxDevice) gGfxDevice->DeleteTexture(GetGLTextureName());
    Super::Withdraw();
}

void Texture::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    CheckConsistency();
}

void Texture::CheckConsistency() {
    Super::CheckConsistency();
    m_FilterMode = std::clamp(m_FilterMode, kFilterPoint, kFilterTrilinear);
    m_WrapMode = std::clamp(m_WrapMode, kTextureWrapRepeat, kTextureWrapClamp);
    if (!std::isfinite(m_MipBias)) m_MipBias = 0;
}

void Texture::SetFilterMode(FilterMode mode) {
    m_FilterMode = std::clamp(mode, kFilterPoint, kFilterTrilinear);
    MarkChanged();
    ApplySettings();
}

void Texture::SetWrapMode(TextureWrapMode mode) {
    m_WrapMode = std::clamp(mode, kTextureWrapRepeat, kTextureWrapClamp);
    MarkChanged();
    ApplySettings();
}

void Texture::SetAnisoLevel(int32_t level) {
    m_AnisoLevel = level;
    MarkChanged();
    ApplySettings();
}

// The bias is a state of the texture unit, so the texture environments apply it.
void Texture::SetMipBias(float bias) {
    m_MipBias = bias;
    for (TexEnv& user : m_TexEnvUsers) user.SetMipBias(bias);
    MarkChanged();
}

void Texture::ApplySettings() {
    if (!gGfxDevice) return;
    const int32_t anisotropy = std::clamp(m_AnisoLevel, s_MinimumAnisotropy, s_MaximumAnisotropy);
    gGfxDevice->SetTextureSampling(
        GetGLTextureName(), {m_FilterMode, m_WrapMode, static_cast<float>(anisotropy), HasMipMapOnDevice()});
}

Vector2f Texture::GetTexelSize() const {
    return {1.0f / static_cast<float>(std::max(GetGLWidth(), 1)),
            1.0f / static_cast<float>(std::max(GetGLHeight(), 1))};
}

void Texture::SetUVScale(const Vector2f& scale) {
    if (m_UVScale == scale) return;
    m_UVScale = scale;
    NotifyUsersUVScale();
}

void Texture::NotifyUsersUVScale() {
    for (TexEnv& user : m_TexEnvUsers) user.SetUVScale(m_UVScale);
}

static std::vector<Texture*> FindAllTextures() {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(Texture::kClassID, &objects);
    std::vector<Texture*> textures;
    for (Object* object : objects) textures.push_back(static_cast<Texture*>(object));
    return textures;
}

void UploadAllTextures() {
    for (Texture* texture : FindAllTextures()) texture->UploadToDevice();
}

void SetAnisotropicFilteringMode(AnisotropicFiltering mode) {
    if (mode == s_AnisotropicFilteringMode) return;
    s_AnisotropicFilteringMode = mode;
    s_MinimumAnisotropy = mode == kAnisotropyForcedOn ? kForcedAnisotropy : 1;
    s_MaximumAnisotropy = mode == kAnisotropyOff ? 1 : kMaxAnisotropy;
    for (Texture* texture : FindAllTextures()) texture->ApplySettings();
}

AnisotropicFiltering GetAnisotropicFilteringMode() {
    return s_AnisotropicFilteringMode;
}

void SetMasterTextureLimit(int32_t limit) {
    limit = std::max(limit, 0);
    if (limit == s_MasterTextureLimit) return;
    s_MasterTextureLimit = limit;
    UploadAllTextures();
}

int32_t GetMasterTextureLimit() {
    return s_MasterTextureLimit;
}
