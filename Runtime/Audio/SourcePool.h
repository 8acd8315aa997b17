#pragma once

#include <cstdint>

// A pool of OpenAL sources, whose number is limited. A released source is reused from the next frame on.

// Returns 0 if OpenAL has no source left.
uint32_t AcquireALSource();
// Stops the source and detaches its buffers.
void ReleaseALSource(uint32_t source);
// Once a frame.
void RecycleReleasedALSources();
void DeletePooledALSources();
