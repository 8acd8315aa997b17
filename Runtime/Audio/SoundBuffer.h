#pragma once

#include <memory>

#include "Runtime/Audio/SoundData.h"

// What the sound of a clip is.
enum AudioFormat : int32_t {
    kAudioNone,
    kAudioMono8,
    kAudioMono16,
    kAudioStereo8,
    kAudioStereo16,
    kAudioVorbis,
    kAudioFormatCount,
};

// Asks OpenAL what it can do beyond the standard.
void ProbeOpenALExtensions();
// 0 when OpenAL does not play the format.
int32_t GetOpenALFormat(AudioFormat audioFormat);
// The size of a sample of every channel; 1 for Vorbis.
size_t GetBytesPerFrame(AudioFormat audioFormat);

// The sound of a clip in OpenAL's hands, for as long as anybody plays it.
class SoundBuffer {
 public:
    SoundBuffer();
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;
    SoundBuffer& operator=(const SoundBuffer&) = delete;

    // 0 when OpenAL gave none.
    uint32_t GetName() const { return m_Name; }
    void Upload(AudioFormat audioFormat, int32_t frequency, const std::shared_ptr<const SoundData>& data);
    // Leaves the buffer empty when it cannot be decoded.
    void UploadDecodedVorbis(const SoundData& data);

 private:
    uint32_t m_Name = 0;
    // Where OpenAL reads the clip's own data.
    std::shared_ptr<const SoundData> m_Data;
};
