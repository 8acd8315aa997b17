#include "Runtime/Audio/SoundBuffer.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include "Runtime/Audio/VorbisDecoder.h"

struct FormatEntry {
    ALenum format;
    size_t bytesPerFrame;
};

static FormatEntry s_Formats[kAudioFormatCount] = {
    {0, 1}, {AL_FORMAT_MONO8, 1}, {AL_FORMAT_MONO16, 2}, {AL_FORMAT_STEREO8, 2}, {AL_FORMAT_STEREO16, 4},
    {0, 1}};

// Data files may hold any number.
static const FormatEntry& GetEntry(AudioFormat audioFormat) {
    const bool isKnown = audioFormat > kAudioNone && audioFormat < kAudioFormatCount;
    return s_Formats[isKnown ? audioFormat : kAudioNone];
}

// The extension that lets a buffer use our memory without copying it; null if OpenAL lacks it.
static PFNALBUFFERDATASTATICPROC s_BufferDataStatic = nullptr;

void ProbeOpenALExtensions() {
    if (alIsExtensionPresent("AL_EXT_vorbis"))
        s_Formats[kAudioVorbis].format = alGetEnumValue("AL_FORMAT_VORBIS_EXT");
    s_BufferDataStatic =
        reinterpret_cast<PFNALBUFFERDATASTATICPROC>(alcGetProcAddress(nullptr, "alBufferDataStatic"));
}

int32_t GetOpenALFormat(AudioFormat audioFormat) {
    return GetEntry(audioFormat).format;
}

size_t GetBytesPerFrame(AudioFormat audioFormat) {
    return GetEntry(audioFormat).bytesPerFrame;
}

SoundBuffer::SoundBuffer() {
    alGenBuffers(1, &m_Name);
}

SoundBuffer::~SoundBuffer() {
    if (m_Name != 0) alDeleteBuffers(1, &m_Name);
}

void SoundBuffer::Upload(AudioFormat audioFormat, int32_t frequency,
                         const std::shared_ptr<const SoundData>& data) {
    const std::vector<uint8_t>& samples = data->samples;
    const ALenum format = GetOpenALFormat(audioFormat);
    // OpenAL rejects data that ends in the middle of a frame.
    const size_t frames = samples.size() / GetBytesPerFrame(audioFormat);
    const ALsizei size = static_cast<ALsizei>(frames * GetBytesPerFrame(audioFormat));
    if (s_BufferDataStatic) {
        m_Data = data;
        s_BufferDataStatic(static_cast<ALint>(m_Name), format, const_cast<uint8_t*>(samples.data()), size,
                           frequency);
    } else {
        alBufferData(m_Name, format, samples.data(), size, frequency);
    }
}

void SoundBuffer::UploadDecodedVorbis(const SoundData& data) {
    std::vector<uint8_t> samples;
    int32_t format = 0;
    int32_t frequency = 0;
    if (DecodeVorbisClip(data.samples.data(), data.samples.size(), samples, format, frequency))
        alBufferData(m_Name, format, samples.data(), static_cast<ALsizei>(samples.size()), frequency);
}
