#pragma once

// Finalisers run on a thread of their own, but what they release belongs to the main thread, so the releases
// are queued for it.

// May be called from any thread.
void ReleaseOnMainThread(void (*release)(void*), void* object);
// Call once a frame.
void RunQueuedScriptReleases();
