#pragma once

#include <cstdint>

// Estimates the offset of another peer's clock, and the round-trip time to it.
class PeerClock {
 public:
    // Called when a request is sent.
    void StartMeasuring();
    // Called with the other peer's time from the reply.
    void FinishMeasuring(uint32_t theirTime);

    // Milliseconds; -1 before the first measurement.
    int32_t GetRoundTripTime() const { return m_RoundTripTime; }
    uint32_t ToOwnTime(uint32_t theirTime) const { return theirTime - m_Lead; }

 private:
    uint32_t m_AskTime = 0;
    bool m_IsMeasuring = false;
    int32_t m_RoundTripTime = -1;
    uint32_t m_Lead = 0;
    // Milliseconds; the shorter the round trip, the more exact the offset.
    int32_t m_LeadError = 0;
};
