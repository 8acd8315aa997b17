#include "Platform/SoundOutput.h"

#include <SDL.h>

#include "Runtime/Utilities/Report.h"

namespace Platform {

static constexpr int kChannels = 2;

SoundOutput::SoundOutput(int samplesPerSecond) : m_SamplesPerSecond(samplesPerSecond) {
    SDL_AudioSpec wanted = {};
    wanted.freq = samplesPerSecond;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = kChannels;
    wanted.samples = 1024;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        m_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (m_Device == 0) PrintConsole("No sound device: %s\n", SDL_GetError());
}

SoundOutput::~SoundOutput() {
    if (m_Device != 0) SDL_CloseAudioDevice(m_Device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundOutput::Queue(std::span<const int16_t> samples) {
    if (m_Device != 0) SDL_QueueAudio(m_Device, samples.data(), Uint32(samples.size_bytes()));
}

double SoundOutput::QueuedSeconds() const {
    if (m_Device == 0) return 0;
    return double(SDL_GetQueuedAudioSize(m_Device)) / (sizeof(int16_t) * kChannels * m_SamplesPerSecond);
}

void SoundOutput::SetPaused(bool paused) {
    if (m_Device != 0) SDL_PauseAudioDevice(m_Device, paused);
}

}  // namespace Platform
