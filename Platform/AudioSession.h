#pragma once

#include <functional>

namespace Platform {

enum class SoundCategory {
    MediaPlayback,
    Ambient,      // beside what other programs play
    SoloAmbient,  // in place of it
};

// How the game shares the loudspeaker with the phone's music and calls. A computer plays everything at once
// and interrupts nobody: there the session only remembers.
class AudioSession {
 public:
    // A call or an alarm begins (true) or ends.
    std::function<void(bool)> onInterruption;

    bool IsOtherAudioPlaying() const { return m_IsOtherAudioPlaying; }
    void SetCategory(SoundCategory category) { m_Category = category; }
    SoundCategory GetCategory() const { return m_Category; }
    void SetActive(bool active) { m_IsActive = active; }
    bool IsActive() const { return m_IsActive; }

    // Stand in for the phone's music and calls.
    void SetOtherAudioPlaying(bool playing) { m_IsOtherAudioPlaying = playing; }
    void Interrupt(bool begins) {
        if (onInterruption) onInterruption(begins);
    }

 private:
    SoundCategory m_Category = SoundCategory::SoloAmbient;
    bool m_IsOtherAudioPlaying = false;
    bool m_IsActive = false;
};

// The phone's one session.
AudioSession& MainAudioSession();

}  // namespace Platform
