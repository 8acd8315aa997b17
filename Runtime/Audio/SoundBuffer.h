#pragma once

#include <memory>

#include "Runtime/Audio/SoundData.h"

// The stored values of a clip's sample format.
enum AudioFormat : int32_t {
    kAudioNone,
    kAudioMono8,
    kAudioMono16,
    kAudioStereo8,
    kAudioStereo16,
    kAudioVorbis,
    kAudioFormatCount,
};

// Looks up the optional Vorbis and static-buffer extensions.
void ProbeOpenALExtensions();
// Returns 0 if OpenAL does not support the format.
int32_t GetOpenALFormat(AudioFormat audioFormat);
// The size of one sample for all channels; 1 for Vorbis.
size_t GetBytesPerFrame(AudioFormat audioFormat);

// An OpenAL buffer with a clip's samples, shared by the clip and the channels that play it.
class SoundBuffer {
 public:
    SoundBuffer();
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;
    SoundBuffer& operator=(const SoundBuffer&) = delete;

    // 0 if OpenAL could not create the buffer.
    uint32_t GetName() const { return m_Name; }
    void Upload(AudioFormat audioFormat, int32_t frequency, const std::shared_ptr<const SoundData>& data);
    // Leaves the buffer empty when it cannot be decoded.
    void UploadDecodedVorbis(const SoundData& data);

 private:
    uint32_t m_Name = 0;
    // Keeps the samples of a static buffer alive.
    std::shared_ptr<const SoundData> m_Data;
};
