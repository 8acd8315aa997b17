#include "Runtime/Audio/AudioSession.h"

#include "Platform/AudioSession.h"
#include "Platform/Device.h"
#include "Runtime/Audio/CompressedAudioPlayer.h"
#include "Runtime/Audio/SoundDevice.h"
#include "Runtime/Settings/PlayerSettings.h"

static bool s_IsOtherAudioPlaying = false;

bool IsOtherAudioPlaying() {
    return s_IsOtherAudioPlaying;
}

// System 2.0 cannot tell whether other music is playing, and all of 2.x mixes the game's sound with it.
AudioPolicy ChooseAudioPolicy(const std::string& systemVersion, bool isOtherAudioPlaying, bool mustTakeOver) {
    const bool takesOver = mustTakeOver || !isOtherAudioPlaying || systemVersion.starts_with("2.0");
    return {takesOver, takesOver && !systemVersion.starts_with("2.")};
}

void ActivateAudioSession(bool takeOver) {
    if (CompressedAudioPlayer::IsActive()) return;
    Platform::AudioSession& session = Platform::MainAudioSession();
    session.onInterruption = [](bool begins) { SetAudioSessionActive(!begins); };

    const PlayerSettings* settings = GetPlayerSettings();
    const AudioPolicy policy = ChooseAudioPolicy(Platform::GetSystemVersion(), session.IsOtherAudioPlaying(),
                                                 takeOver || (settings && settings->OverridesIPodMusic()));
    s_IsOtherAudioPlaying = !policy.takesOver;
    if (policy.takesOver) {
        // Only this category stops other applications' music.
        session.SetCategory(Platform::SoundCategory::kMediaPlayback);
        session.SetActive(true);
    }
    session.SetCategory(policy.silencesOthers ? Platform::SoundCategory::kSoloAmbient
                                              : Platform::SoundCategory::kAmbient);
    session.SetActive(true);

    ResumeAudioContext();
    CompressedAudioPlayer::SetActive(true);
}

void DeactivateAudioSession() {
    if (!CompressedAudioPlayer::IsActive()) return;
    CompressedAudioPlayer::SetActive(false);
    SuspendAudioContext();
    Platform::MainAudioSession().SetActive(false);
}

void SetAudioSessionActive(bool active) {
    if (active) {
        ActivateAudioSession(false);
    } else {
        DeactivateAudioSession();
    }
}
