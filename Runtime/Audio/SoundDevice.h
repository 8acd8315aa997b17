#pragma once

// The process's OpenAL device and context.

// Prints the reason and returns false if OpenAL cannot be initialised. Without a sound card, and with
// recorded input, which runs faster than real time, a silent device advances sounds by the clock.
bool OpenSoundDevice();
// Returns false if OpenAL reports an error.
bool CloseSoundDevice();

// While the context is suspended no sound advances, but sounds can still be stopped, started and changed.
void SuspendAudioContext();
void ResumeAudioContext();

// Advances the silent device, if it is in use. Called once a frame.
void LetSilentSoundPass();
