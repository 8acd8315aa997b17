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

    // PCM samples in one of the AudioFormats.
    void SetSamples(AudioFormat audioFormat, int32_t frequency, std::vector<uint8_t> samples);
    // What only the phone's audio queue plays, one clip at a time.
    void SetCompressedSound(const Platform::SoundFormat& format, std::vector<uint8_t> magicCookie,
                            std::vector<Platform::SoundPacket> packets, std::vector<uint8_t> data);

    float GetLength() const { return m_Length; }  // seconds
    int32_t GetFrequency() const { return m_Frequency; }
    bool IsReadyToPlay() const { return true; }
    bool IsPlatformNative() const { return m_AppleNative != 0; }
    // Whether the clip has to be decoded while it plays.
    bool IsStreamed() const;
    const std::shared_ptr<SoundData>& GetData() const { return m_Data; }

    // What OpenAL plays, made when it is first needed. Null for clips that are played otherwise, or not at
    // all.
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
