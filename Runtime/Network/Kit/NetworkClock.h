#pragma once

#include <cstdint>

// Milliseconds since the process first asked. It wraps around after 49 days: compare times by their
// difference.
uint32_t GetNetworkTime();

// Moves the clock forward, so that a test need not wait for a time-out.
void AdvanceNetworkTime(uint32_t milliseconds);

inline double NetworkTimeToSeconds(uint32_t milliseconds) {
    return milliseconds / 1000.0;
}

inline bool IsNetworkTimeOver(uint32_t deadline) {
    return static_cast<int32_t>(GetNetworkTime() - deadline) >= 0;
}
