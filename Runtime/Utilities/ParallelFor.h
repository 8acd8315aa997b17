#pragma once

#include <cstddef>
#include <functional>

// Calls work(0) to work(count - 1), each once, on up to eight threads, and returns when all are done. Which
// thread makes a call, and when, differs from run to run, so no call may touch what another one writes. An
// exception ends the program. Neither work itself nor two threads at a time may call this.
//
// The shared time tells whether it is worth waking the other threads: roughly what all calls but the longest
// take, in seconds.
void ParallelFor(size_t count, float sharedTime, const std::function<void(size_t)>& work) noexcept;

// With less shared time, in seconds, the caller does all the work. Tests change it.
inline float gShortestSharedTime = 200e-6f;
