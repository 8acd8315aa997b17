#pragma once

#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/SystemAddress.h"

// One copy of a message serves all its receivers.
using SharedMessage = std::shared_ptr<const BitStream>;

// Messages to one peer arrive in the order in which they were sent. Unreliable ones may be lost.
enum class Delivery { kReliable, kUnreliable };

// The messages that the game has sent and the peer's thread has not yet taken. It has a lock of its own, so
// that sending never waits for a thread that is busy receiving. Thread-safe.
class SendQueue {
 public:
    struct Message {
        SystemAddress receiver;
        Delivery delivery;
        SharedMessage data;
    };

    void AddReceiver(const SystemAddress& address);
    void RemoveReceiver(const SystemAddress& address);
    bool HasReceiver(const SystemAddress& address) const;

    // The bytes that the peer's thread has taken and the receiver has yet to acknowledge.
    void SetBacklogSize(const SystemAddress& receiver, size_t size);
    size_t GetBacklogSize(const SystemAddress& receiver) const;

    // Returns false for an unknown receiver.
    bool Push(SharedMessage data, const SystemAddress& receiver, Delivery delivery);
    std::vector<Message> TakeAll();

 private:
    mutable std::mutex m_Mutex;
    // With their backlogs.
    std::unordered_map<SystemAddress, size_t> m_Receivers;
    std::vector<Message> m_Messages;
};
