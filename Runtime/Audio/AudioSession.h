#pragma once

#include <string>

// Coordinates the game's sound with the phone's music player, calls and full-screen movies.

// Does nothing if the session is already active. The user's music keeps playing unless `takeOver` or
// PlayerSettings override it.
void ActivateAudioSession(bool takeOver);
// Suspends all sound until the next activation.
void DeactivateAudioSession();
void SetAudioSessionActive(bool active);

// Whether another application's music is playing. The game then plays no compressed music of its own.
bool IsOtherAudioPlaying();

struct AudioPolicy {
    bool takesOver;
    bool silencesOthers;
};
AudioPolicy ChooseAudioPolicy(const std::string& systemVersion, bool isOtherAudioPlaying, bool mustTakeOver);
