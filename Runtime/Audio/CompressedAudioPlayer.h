#pragma once

#include "Runtime/Audio/AudioClip.h"
#include "Runtime/BaseClasses/PPtr.h"

// Plays platform-native clips through the phone's audio queue, one at a time.
namespace CompressedAudioPlayer {

enum class State {
    Stopped,
    Playing,
    Paused,
    Held,  // paused together with all other sound
};

// Nothing is heard before the audio session is active, nor once it no longer is: what plays waits and goes
// on.
void SetActive(bool active);
bool IsActive();

// The clip that was played last, whether or not it still plays.
PPtr<AudioClip> GetCurrentClip();
State GetState();
// Puts the clip in the place of the current one, to be started by Resume.
void PlayClip(const AudioClip& clip);
// After a stop it begins anew.
void Resume();
void Pause();
void Stop();
// For the pause of all sound: pauses what plays, and later resumes nothing else.
void SetHeld(bool held);
void SetLoop(bool loop);
void SetVolume(float volume);
float GetTime();
// Where it plays on, or where it will start.
void SetTime(float seconds);

// The number of packets that are handed to the queue at a time: about half a second of sound, within limits.
size_t DerivePacketsPerBuffer(const Platform::SoundFormat& format, uint32_t largestPacket);
// The packet that sounds at a time, which becomes the exact time of its beginning. Behind the end it is the
// first one.
size_t PacketForTime(const SoundData& sound, double& seconds);

}  // namespace CompressedAudioPlayer
