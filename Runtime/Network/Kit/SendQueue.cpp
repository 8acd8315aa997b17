#include "Runtime/Network/Kit/SendQueue.h"

#include <utility>

void SendQueue::AddReceiver(const SystemAddress& address) {
    const std::lock_guard lock(m_Mutex);
    m_Receivers.emplace(address, 0);
}

void SendQueue::RemoveReceiver(const SystemAddress& address) {
    const std::lock_guard lock(m_Mutex);
    m_Receivers.erase(address);
    // They must not reach a later connection from the same address.
    std::erase_if(m_Messages, [&](const Message& message) { return message.receiver == address; });
}

bool SendQueue::HasReceiver(const SystemAddress& address) const {
    const std::lock_guard lock(m_Mutex);
    return m_Receivers.contains(address);
}

void SendQueue::SetBacklogSize(const SystemAddress& receiver, size_t size) {
    const std::lock_guard lock(m_Mutex);
    const auto backlog = m_Receivers.find(receiver);
    if (backlog != m_Receivers.end()) backlog->second = size;
}

size_t SendQueue::GetBacklogSize(const SystemAddress& receiver) const {
    const std::lock_guard lock(m_Mutex);
    const auto backlog = m_Receivers.find(receiver);
    return backlog != m_Receivers.end() ? backlog->second : 0;
}

bool SendQueue::Push(SharedMessage data, const SystemAddress& receiver, Delivery delivery) {
    const std::lock_guard lock(m_Mutex);
    if (!m_Receivers.contains(receiver)) return false;
    m_Messages.push_back({receiver, delivery, std::move(data)});
    return true;
}

std::vector<SendQueue::Message> SendQueue::TakeAll() {
    const std::lock_guard lock(m_Mutex);
    return std::exchange(m_Messages, {});
}
