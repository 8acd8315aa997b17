#pragma once

#include "Runtime/Audio/AudioClip.h"
#include "Runtime/BaseClasses/PPtr.h"

// Plays platform-native clips through the phone's audio queue, one at a time.
namespace CompressedAudioPlayer {

enum class State {
    kStopped,
    kPlaying,
    kPaused,
    kHeld,  // paused together with all other sound
};

// While the audio session is inactive, playback waits; it continues on activation.
void SetActive(bool active);
bool IsActive();

// The clip that was played last, whether or not it still plays.
PPtr<AudioClip> GetCurrentClip();
State GetState();
// Replaces the current clip. Resume starts it.
void PlayClip(const AudioClip& clip);
// After a stop, this plays from the beginning.
void Resume();
void Pause();
void Stop();
// For the global pause: what plays, or starts meanwhile, waits for its end.
void SetHeld(bool held);
void SetLoop(bool loop);
void SetVolume(float volume);
float GetTime();
// Seeks, or sets where playback will start.
void SetTime(float seconds);

// The number of packets that are handed to the queue at a time: about half a second of sound, within limits.
size_t DerivePacketsPerBuffer(const SoundData& sound);
// Returns the packet that contains the time, and rounds the time down to its start. Past the end it returns
// the first packet.
size_t PacketForTime(const SoundData& sound, double& seconds);

}  // namespace CompressedAudioPlayer
