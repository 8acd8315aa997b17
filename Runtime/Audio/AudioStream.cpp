#include "Runtime/Audio/AudioStream.h"

#include <AL/al.h>

#include <set>

#include "Runtime/Utilities/Mutex.h"
#include "Runtime/Utilities/Thread.h"

static constexpr int kBufferSize = 16384;
// A buffer holds at least 4096 sample frames.
static constexpr double kSecondsBetweenRefills = 4096.0 / 44100;

// Guards the set of streams, their decoders and their buffers.
static Mutex s_StreamingMutex;
static std::set<AudioStream*> s_Streams;

static Thread s_StreamedAudioThread;
static bool s_IsThreadWanted = false;
static bool s_IsStopped = true;

void* StreamedAudioThreadMain(void*) {
    while (!s_StreamedAudioThread.IsQuitRequested()) {
        {
            const Mutex::AutoLock lock(s_StreamingMutex);
            for (AudioStream* stream : s_Streams) stream->Refill();
        }
        Thread::Sleep(kSecondsBetweenRefills);
    }
    return nullptr;
}

void SetStreamedAudioStopped(bool stop) {
    s_IsStopped = stop;
    if (!s_IsThreadWanted || stop != s_StreamedAudioThread.IsRunning()) return;
    if (stop) {
        s_StreamedAudioThread.WaitForExit();
    } else {
        s_StreamedAudioThread.Run(StreamedAudioThreadMain, nullptr);
    }
}

AudioStream::AudioStream(uint32_t source, std::shared_ptr<const SoundData> data, bool loop)
    : m_Source(source), m_Data(std::move(data)), m_Loop(loop) {}

std::unique_ptr<AudioStream> AudioStream::Open(uint32_t source, std::shared_ptr<const SoundData> data,
                                               bool loop, float startTime) {
    s_IsThreadWanted = true;
    SetStreamedAudioStopped(s_IsStopped);
    std::unique_ptr<AudioStream> stream(new AudioStream(source, std::move(data), loop));
    return stream->Start(startTime) ? std::move(stream) : nullptr;
}

bool AudioStream::Start(float startTime) {
    const Mutex::AutoLock lock(s_StreamingMutex);
    if (!VorbisOpen(m_Decoder, m_Data->samples.data(), m_Data->samples.size())) return false;
    if (startTime > 0) VorbisSeek(m_Decoder, startTime);
    alGenBuffers(static_cast<ALsizei>(m_Buffers.size()), m_Buffers.data());
    for (const uint32_t buffer : m_Buffers) {
        if (!FillBuffer(buffer)) break;
        alSourceQueueBuffers(m_Source, 1, &buffer);
    }
    s_Streams.insert(this);
    return true;
}

AudioStream::~AudioStream() {
    const Mutex::AutoLock lock(s_StreamingMutex);
    s_Streams.erase(this);
    VorbisClear(m_Decoder);
    alSourceStop(m_Source);
    alSourcei(m_Source, AL_BUFFER, 0);
    if (m_Buffers.front() != 0) alDeleteBuffers(static_cast<ALsizei>(m_Buffers.size()), m_Buffers.data());
}

// Returns false at the end of the stream.
bool AudioStream::FillBuffer(uint32_t buffer) {
    uint8_t samples[kBufferSize];
    int total = 0;
    bool isRewound = false;
    while (total < kBufferSize) {
        const int count = VorbisRead(m_Decoder, samples + total, kBufferSize - total);
        if (count > 0) {
            total += count;
        } else if (count == 0 && m_Loop && !isRewound) {
            VorbisRewind(m_Decoder);
            isRewound = true;
        } else {
            if (count < 0) total = 0;
            break;
        }
    }
    m_HasEnded = total == 0;
    if (m_HasEnded) return false;
    alBufferData(buffer, m_Decoder.format, samples, total, m_Decoder.frequency);
    return true;
}

void AudioStream::Refill() {
    ALint processed = 0;
    alGetSourcei(m_Source, AL_BUFFERS_PROCESSED, &processed);
    for (; processed > 0; --processed) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(m_Source, 1, &buffer);
        if (buffer == 0) return;
        if (FillBuffer(buffer)) alSourceQueueBuffers(m_Source, 1, &buffer);
    }
}

void AudioStream::Relaunch() {
    const Mutex::AutoLock lock(s_StreamingMutex);
    Refill();
    alSourcePlay(m_Source);
}

void AudioStream::Seek(float seconds) {
    const Mutex::AutoLock lock(s_StreamingMutex);
    VorbisSeek(m_Decoder, seconds);
}

float AudioStream::Tell() {
    const Mutex::AutoLock lock(s_StreamingMutex);
    return static_cast<float>(VorbisTell(m_Decoder));
}
