#include "Runtime/Network/Kit/ReceiveQueue.h"

static constexpr size_t kMaxBacklogBytes = 32 << 20;
// What even the shortest message costs in a queue and on the heap.
static constexpr size_t kMessageOverheadBytes = 64;

void ReceiveQueue::Push(NetworkPacket packet) {
    const std::lock_guard lock(m_Mutex);
    Backlog& backlog = m_Backlogs[packet.sender];
    if (backlog.messages.empty()) m_Turns.push_back(packet.sender);
    backlog.memorySize += packet.data.size() + kMessageOverheadBytes;
    backlog.messages.push_back(std::move(packet.data));
    ++m_Count;
}

std::optional<NetworkPacket> ReceiveQueue::Pop() {
    const std::lock_guard lock(m_Mutex);
    if (m_Turns.empty()) return std::nullopt;
    const SystemAddress sender = m_Turns.front();
    m_Turns.pop_front();
    Backlog& backlog = m_Backlogs.at(sender);
    NetworkPacket packet = {sender, std::move(backlog.messages.front())};
    backlog.messages.pop_front();
    backlog.memorySize -= packet.data.size() + kMessageOverheadBytes;
    --m_Count;
    if (backlog.messages.empty()) {
        m_Backlogs.erase(sender);
    } else {
        m_Turns.push_back(sender);
    }
    return packet;
}

void ReceiveQueue::Clear() {
    const std::lock_guard lock(m_Mutex);
    m_Backlogs.clear();
    m_Turns.clear();
    m_Count = 0;
}

size_t ReceiveQueue::GetCount() const {
    const std::lock_guard lock(m_Mutex);
    return m_Count;
}

bool ReceiveQueue::IsFullFor(const SystemAddress& sender) const {
    const std::lock_guard lock(m_Mutex);
    const auto backlog = m_Backlogs.find(sender);
    return backlog != m_Backlogs.end() && backlog->second.memorySize >= kMaxBacklogBytes;
}
