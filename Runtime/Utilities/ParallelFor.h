#pragma once

#include <cstddef>
#include <functional>

// Calls work(0) to work(count - 1), each once, on up to four threads, and returns when all are done. Which
// thread makes a call, and when, differs from run to run, so no call may touch what another one writes. An
// exception ends the program. Neither work itself nor two threads at a time may call this.
//
// The expected time of all calls together, in seconds, need not be exact: it tells whether it is worth waking
// the other threads.
void ParallelFor(size_t count, float expectedTime, const std::function<void(size_t)>& work) noexcept;

// What is expected to take less, in seconds, is done in place. Tests change it.
inline float gShortestParallelTime = 100e-6f;
