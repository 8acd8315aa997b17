#pragma once

// The OpenAL device and context through which the whole process is heard.

// False when there is no OpenAL to play with, which is printed. A computer without a sound device plays on
// silently: sounds take their time by the clock. So they do with recorded input, which runs faster than
// anybody could listen.
bool OpenSoundDevice();
// False when OpenAL reports an error.
bool CloseSoundDevice();

// While the context is suspended all sounds stand still, but they can be stopped, started and changed.
void SuspendAudioContext();
void ResumeAudioContext();

// Once a frame, for a device that nobody hears.
void LetSilentSoundPass();
