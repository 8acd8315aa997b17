#pragma once

#include <functional>

namespace Platform {

enum class SoundCategory {
    kMediaPlayback,
    kAmbient,      // mixes with other programs' audio
    kSoloAmbient,  // silences other programs' audio
};

// How the game shares the speaker with the phone's music and calls. A computer mixes everything and never
// interrupts, so the session only stores its state.
class AudioSession {
 public:
    // Called when a phone call or an alarm begins (true) or ends.
    std::function<void(bool)> onInterruption;

    bool IsOtherAudioPlaying() const { return m_IsOtherAudioPlaying; }
    void SetCategory(SoundCategory category) { m_Category = category; }
    SoundCategory GetCategory() const { return m_Category; }
    void SetActive(bool active) { m_IsActive = active; }
    bool IsActive() const { return m_IsActive; }

    // Simulate the phone's music and calls.
    void SetOtherAudioPlaying(bool playing) { m_IsOtherAudioPlaying = playing; }
    void Interrupt(bool begins) {
        if (onInterruption) onInterruption(begins);
    }

 private:
    SoundCategory m_Category = SoundCategory::kSoloAmbient;
    bool m_IsOtherAudioPlaying = false;
    bool m_IsActive = false;
};

AudioSession& MainAudioSession();

}  // namespace Platform
