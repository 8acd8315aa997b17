#pragma once

// The runtime's finalisers run on a thread of their own, but what they give back belongs to the main thread:
// it waits here until that comes for it.

// From any thread.
void ReleaseOnMainThread(void (*release)(void*), void* object);
// Once a frame.
void RunQueuedScriptReleases();
