#pragma once

#include <cstdint>

// OpenAL's sources, of which there are few. One that was stopped is taken again from the next frame on.

// 0 when OpenAL has none left.
uint32_t AcquireALSource();
// Stops the source and takes its buffers from it.
void ReleaseALSource(uint32_t source);
// Once a frame.
void RecycleReleasedALSources();
void DeletePooledALSources();
