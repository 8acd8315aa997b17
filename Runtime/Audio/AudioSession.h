#pragma once

#include <string>

// The game's sound beside the phone's: its music, its calls, and full-screen movies.

// Does nothing while the session is active. The music that the player listens to goes on, unless it is asked
// or set (PlayerSettings) to give way.
void ActivateAudioSession(bool takeOver);
// All sound stands still until the next activation.
void DeactivateAudioSession();
void SetAudioSessionActive(bool active);

// Whether other programs' music goes on: the game then plays no compressed music of its own.
bool IsOtherAudioPlaying();

struct AudioPolicy {
    bool takesOver;
    bool silencesOthers;
};
AudioPolicy ChooseAudioPolicy(const std::string& systemVersion, bool isOtherAudioPlaying, bool mustTakeOver);
