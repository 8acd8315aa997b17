#pragma once

#include "Runtime/Audio/SoundBuffer.h"
#include "Runtime/BaseClasses/NamedObject.h"

// A sound that audio sources play.
class AudioClip : public NamedObject {
    ENGINE_CLASS(AudioClip, NamedObject, 83)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;

    void SetSamples(AudioFormat audioFormat, int32_t frequency, std::vector<uint8_t> samples);
    // Makes this a platform-native clip. The phone's audio queue plays those, one at a time.
    void SetCompressedSound(const Platform::SoundFormat& format, std::vector<uint8_t> magicCookie,
                            std::vector<Platform::SoundPacket> packets, std::vector<uint8_t> data);

    float GetLength() const { return m_Length; }  // seconds
    bool IsReadyToPlay() const { return true; }
    bool IsPlatformNative() const { return m_AppleNative != 0; }
    // Whether the clip has to be decoded while it plays.
    bool IsStreamed() const;
    const std::shared_ptr<SoundData>& GetData() const { return m_Data; }

    // Returns the OpenAL buffer, creating it at the first call. Null for streamed, platform-native and
    // invalid clips.
    std::shared_ptr<const SoundBuffer> CreateALBuffer();

 private:
    template <class Context>
    void TransferSamples(Context& transfer);

    AudioFormat m_Format = kAudioNone;
    float m_Length = 0;
    int32_t m_Frequency = 0;
    int32_t m_Size = 0;
    bool m_DecompressOnLoad = false;
    int32_t m_AppleNative = 0;
    std::shared_ptr<SoundData> m_Data = std::make_shared<SoundData>();

    std::shared_ptr<const SoundBuffer> m_Buffer;
};
