#include "Runtime/Network/ViewIDAllocator.h"

#include <algorithm>

void ViewIDAllocator::Initialize(int32_t batchSize, int32_t minimum, int32_t serverPlayerID,
                                 int32_t ownPlayerID) {
    *this = {};
    m_BatchSize = batchSize;
    m_MinimumAvailable = minimum;
    m_ServerPlayerID = serverPlayerID;
    m_OwnPlayerID = ownPlayerID;
}

int32_t ViewIDAllocator::AllocateBatch(int32_t playerID) {
    m_BatchOwners.push_back(playerID);
    return static_cast<int32_t>(m_BatchOwners.size()) - 1;
}

int32_t ViewIDAllocator::CountBatches(int32_t playerID) const {
    return static_cast<int32_t>(std::ranges::count(m_BatchOwners, playerID));
}

void ViewIDAllocator::FeedAvailableBatch(int32_t batch) {
    // ID 0 is the unassigned ID.
    if (batch == 0) {
        m_Available.push_back({1, m_BatchSize - 1});
    } else {
        m_Available.push_back({batch * m_BatchSize, m_BatchSize});
    }
}

bool ViewIDAllocator::AddBatch(int32_t batch) {
    if (batch < 0 || (int64_t{batch} + 1) * m_BatchSize > NetworkViewID::kAllocatedIDCount) return false;
    m_ReceivedBatches.push_back(batch);
    m_Available.push_back({batch * m_BatchSize, m_BatchSize});
    return true;
}

int32_t ViewIDAllocator::BatchesToRequest() const {
    int64_t available = int64_t{m_BatchSize} * m_RequestedBatches;
    for (const Range& range : m_Available) available += range.count;
    if (available >= m_MinimumAvailable) return 0;
    return static_cast<int32_t>((m_MinimumAvailable - available - 1) / m_BatchSize + 1);
}

NetworkViewID ViewIDAllocator::AllocateViewID() {
    if (m_Available.empty()) return {};
    Range& range = m_Available.front();
    const NetworkViewID id = NetworkViewID::Allocated(static_cast<uint32_t>(range.nextID++));
    if (--range.count == 0) m_Available.erase(m_Available.begin());
    return id;
}

int32_t ViewIDAllocator::FindOwner(const NetworkViewID& viewID) const {
    if (viewID.IsScene()) return m_ServerPlayerID;
    const uint32_t batch = viewID.m_ID / static_cast<uint32_t>(m_BatchSize);
    if (m_ReceivedBatches.empty()) return batch < m_BatchOwners.size() ? m_BatchOwners[batch] : kNoPlayer;
    const bool isOwn = std::find(m_ReceivedBatches.begin(), m_ReceivedBatches.end(),
                                 static_cast<int32_t>(batch)) != m_ReceivedBatches.end();
    return isOwn ? m_OwnPlayerID : m_ServerPlayerID;
}
