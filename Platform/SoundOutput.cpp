#include "Platform/SoundOutput.h"

#include <SDL.h>

#include <algorithm>

#include "Platform/Clock.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

static constexpr int kDeviceBufferFrames = 1024;

SoundOutput::SoundOutput(int samplesPerSecond) : m_SamplesPerSecond(samplesPerSecond) {
    if (IsClockDrivenByFrames()) return;
    SDL_AudioSpec wanted = {};
    wanted.freq = samplesPerSecond;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = kStereoChannels;
    wanted.samples = kDeviceBufferFrames;
    wanted.callback = FeedDevice;
    wanted.userdata = this;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        m_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (m_Device != 0) return;
    PrintConsole("No sound device: %s\n", SDL_GetError());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

SoundOutput::~SoundOutput() {
    if (m_Device == 0) return;
    SDL_CloseAudioDevice(m_Device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundOutput::FeedDevice(void* outputPointer, uint8_t* bytes, int byteCount) {
    SoundOutput& output = *static_cast<SoundOutput*>(outputPointer);
    int16_t* to = reinterpret_cast<int16_t*>(bytes);
    const size_t wanted = size_t(byteCount) / sizeof(int16_t);
    std::lock_guard lock(output.m_Lock);
    const size_t count = std::min(wanted, output.CountWaiting());
    const float volume = output.m_Volume;
    std::transform(output.m_Samples.begin() + ptrdiff_t(output.m_Next),
                   output.m_Samples.begin() + ptrdiff_t(output.m_Next + count), to,
                   [volume](int16_t sample) { return int16_t(float(sample) * volume); });
    std::fill(to + count, to + wanted, int16_t(0));
    output.m_Next += count;
}

void SoundOutput::LetTimePass() {
    if (m_Device != 0) return;
    const double now = ClockSeconds();
    if (!m_IsPaused) {
        // Rounds, since accumulated time steps may fall just short of the exact time.
        const double passed = (now - m_PassedUntil) * m_SamplesPerSecond + 0.5;
        m_Next += std::min(size_t(std::max(0.0, passed)) * kStereoChannels, CountWaiting());
    }
    m_PassedUntil = now;
}

void SoundOutput::Queue(std::span<const int16_t> samples) {
    std::lock_guard lock(m_Lock);
    LetTimePass();
    m_Samples.erase(m_Samples.begin(), m_Samples.begin() + ptrdiff_t(m_Next));
    m_Next = 0;
    m_Samples.insert(m_Samples.end(), samples.begin(), samples.end());
}

double SoundOutput::QueuedSeconds() {
    std::lock_guard lock(m_Lock);
    LetTimePass();
    return double(CountWaiting()) / (kStereoChannels * m_SamplesPerSecond);
}

void SoundOutput::SetPaused(bool paused) {
    {
        std::lock_guard lock(m_Lock);
        LetTimePass();
        m_IsPaused = paused;
    }
    if (m_Device != 0) SDL_PauseAudioDevice(m_Device, paused);
}

void SoundOutput::SetVolume(float volume) {
    std::lock_guard lock(m_Lock);
    m_Volume = std::clamp(volume, 0.0f, 1.0f);
}

}  // namespace Platform
