#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Utilities/IntrusiveList.h"

class TexEnv;

// An image on the graphics device and its sampling settings. Its instance ID is its GL name.
class Texture : public NamedObject {
    ENGINE_ABSTRACT_CLASS(Texture, NamedObject, 27)
    ENGINE_FIELDS

    using NamedObject::NamedObject;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;

    virtual TextureDimension GetDimension() const = 0;
    virtual int32_t GetDataWidth() const = 0;
    virtual int32_t GetDataHeight() const = 0;
    // The size on the device, where the image may be padded.
    virtual int32_t GetGLWidth() const { return GetDataWidth(); }
    virtual int32_t GetGLHeight() const { return GetDataHeight(); }
    virtual bool HasMipMap() const = 0;
    // Whether the mip levels were uploaded too.
    virtual bool HasMipMapOnDevice() const { return HasMipMap(); }
    // Uploads the texture's pixels and settings.
    virtual void UploadToDevice() = 0;

    int32_t GetGLTextureName() const { return GetInstanceID(); }

    FilterMode GetFilterMode() const { return m_FilterMode; }
    void SetFilterMode(FilterMode mode);
    TextureWrapMode GetWrapMode() const { return m_WrapMode; }
    void SetWrapMode(TextureWrapMode mode);
    int32_t GetAnisoLevel() const { return m_AnisoLevel; }
    void SetAnisoLevel(int32_t level);
    float GetMipBias() const { return m_MipBias; }
    void SetMipBias(float bias);
    // Sends the sampling settings to the device.
    void ApplySettings();

    // The fraction of the device's texture that the image fills.
    const Vector2f& GetUVScale() const { return m_UVScale; }
    // The reciprocal of the size on the device.
    Vector2f GetTexelSize() const;

    // Users are notified when the UV scale or mip bias changes, and when the texture is destroyed.
    void AddTexEnvUser(IntrusiveListNode<TexEnv>& user) { m_TexEnvUsers.Append(user); }
    void NotifyUsersUVScale();

 protected:
    void SetUVScale(const Vector2f& scale);

 private:
    FilterMode m_FilterMode = kFilterBilinear;
    TextureWrapMode m_WrapMode = kTextureWrapRepeat;
    int32_t m_AnisoLevel = 1;
    float m_MipBias = 0;

    Vector2f m_UVScale{1, 1};
    IntrusiveList<TexEnv> m_TexEnvUsers;
};

// Uploads the textures that were loaded before the device existed.
void UploadAllTextures();

enum AnisotropicFiltering : int32_t {
    kAnisotropyOff = 0,
    kAnisotropyPerTexture = 1,
    kAnisotropyForcedOn = 2
};
void SetAnisotropicFilteringMode(AnisotropicFiltering mode);
AnisotropicFiltering GetAnisotropicFilteringMode();

// The number of largest mip levels that every texture skips.
void SetMasterTextureLimit(int32_t limit);
int32_t GetMasterTextureLimit();
