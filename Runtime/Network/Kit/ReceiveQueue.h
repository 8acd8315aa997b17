#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <vector>

#include "Runtime/Network/Kit/SystemAddress.h"

// The first byte is a MessageID, or one of the game's own. Never empty.
struct NetworkPacket {
    SystemAddress sender;
    std::vector<uint8_t> data;
};

// The packets that a peer's thread has received and the game has not yet taken. Each sender's packets stay in
// order, and the senders take turns, so that one who floods delays only its own packets. Thread-safe.
class ReceiveQueue {
 public:
    void Push(NetworkPacket packet);
    std::optional<NetworkPacket> Pop();
    void Clear();

    size_t GetCount() const;
    // Whether the sender has used up its share of memory.
    bool IsFullFor(const SystemAddress& sender) const;

 private:
    struct Backlog {
        std::deque<std::vector<uint8_t>> messages;
        size_t memorySize = 0;
    };

    mutable std::mutex m_Mutex;
    // No backlog is empty, and each has one entry in m_Turns.
    std::unordered_map<SystemAddress, Backlog> m_Backlogs;
    std::deque<SystemAddress> m_Turns;
    size_t m_Count = 0;
};
