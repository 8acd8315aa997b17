#include "Runtime/Network/Kit/PeerClock.h"

#include "Runtime/Network/Kit/NetworkClock.h"

void PeerClock::StartMeasuring() {
    m_AskTime = GetNetworkTime();
    m_IsMeasuring = true;
}

void PeerClock::FinishMeasuring(uint32_t theirTime) {
    if (!m_IsMeasuring) return;
    m_IsMeasuring = false;
    const uint32_t now = GetNetworkTime();
    const bool isFirst = m_RoundTripTime < 0;
    m_RoundTripTime = static_cast<int32_t>(now - m_AskTime);
    // Clocks drift, so an old measurement counts as less exact with every new one.
    ++m_LeadError;
    if (!isFirst && m_RoundTripTime > m_LeadError) return;
    m_LeadError = m_RoundTripTime;
    m_Lead = theirTime + static_cast<uint32_t>(m_RoundTripTime / 2) - now;
}
