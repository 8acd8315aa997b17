#pragma once

#include <cstdint>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Utilities/IntrusiveList.h"

class TexEnv;

// A picture on the graphics device, with the way it is sampled. Its instance ID is its name there.
class Texture : public NamedObject {
    ENGINE_ABSTRACT_CLASS(Texture, NamedObject, 27)
    ENGINE_FIELDS

    using NamedObject::NamedObject;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;

    // A TextureDimension.
    virtual int32_t GetDimension() const = 0;
    virtual int32_t GetDataWidth() const = 0;
    virtual int32_t GetDataHeight() const = 0;
    // The size on the device, where the picture may have been padded.
    virtual int32_t GetGLWidth() const { return GetDataWidth(); }
    virtual int32_t GetGLHeight() const { return GetDataHeight(); }
    virtual bool HasMipMap() const = 0;
    // Whether the device has the smaller levels too.
    virtual bool HasMipMapOnDevice() const { return HasMipMap(); }
    // Brings the whole texture to the device again, with its settings.
    virtual void UploadToDevice() = 0;

    int32_t GetGLTextureName() const { return GetInstanceID(); }

    // 0 point, 1 bilinear, 2 trilinear.
    int32_t GetFilterMode() const { return m_FilterMode; }
    void SetFilterMode(int32_t mode);
    // 0 repeat, 1 clamp.
    int32_t GetWrapMode() const { return m_WrapMode; }
    void SetWrapMode(int32_t mode);
    int32_t GetAnisoLevel() const { return m_AnisoLevel; }
    void SetAnisoLevel(int32_t level);
    float GetMipBias() const { return m_MipBias; }
    void SetMipBias(float bias);
    // Tells the device how to sample the texture.
    void ApplySettings();

    // The part of the device's texture that the picture fills.
    const Vector2f& GetUVScale() const { return m_UVScale; }
    // One over the size on the device.
    Vector2f GetTexelSize() const;

    // The texture environments that use the texture hear of changes to its UV scale and mip bias.
    void AddTexEnvUser(IntrusiveListNode<TexEnv>& user) { m_TexEnvUsers.Append(user); }
    void NotifyUsersUVScale();

 protected:
    void SetUVScale(const Vector2f& scale);

 private:
    int32_t m_FilterMode = 1;
    int32_t m_WrapMode = 0;
    int32_t m_AnisoLevel = 1;
    float m_MipBias = 0;

    Vector2f m_UVScale{1, 1};
    IntrusiveList<TexEnv> m_TexEnvUsers;
};

// For textures that were loaded while there was no device yet.
void UploadAllTextures();

// Anisotropic filtering of all textures: 0 off, 1 as each texture says, 2 forced on.
void SetAnisotropicFilteringMode(int32_t mode);
int32_t GetAnisotropicFilteringMode();

// How many of the largest mip levels every texture leaves out.
void SetMasterTextureLimit(int32_t limit);
int32_t GetMasterTextureLimit();
