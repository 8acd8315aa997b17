#pragma once

#include <cstdint>

// What a peer knows of another one's clock: how far it is ahead, and how long a message takes there and back.
class PeerClock {
 public:
    // A question goes out now.
    void StartMeasuring();
    // Its answer, with the time that the other clock showed.
    void FinishMeasuring(uint32_t theirTime);

    // Milliseconds; -1 before the first measurement.
    int32_t GetRoundTripTime() const { return m_RoundTripTime; }
    uint32_t ToOwnTime(uint32_t theirTime) const { return theirTime - m_Lead; }

 private:
    uint32_t m_AskTime = 0;
    bool m_IsMeasuring = false;
    int32_t m_RoundTripTime = -1;
    uint32_t m_Lead = 0;
    // The quicker the answer, the truer the time in it.
    int32_t m_LeadError = 0;
};
