#pragma once

#include <cstdint>
#include <string>

class BitStream;

enum NetworkViewIDType : uint32_t { kAllocatedViewID = 0, kSceneViewID = 1 };

// Names a network view alike on all peers: scene IDs come with a level, the others are handed out at run
// time. Scripts have the same three words. All zeros stand for none.
struct NetworkViewID {
    static constexpr const char* kTypeName = "NetworkViewID";
    template <class Context>
    void Transfer(Context& transfer);

    // Higher numbers have no place in a message.
    static constexpr int64_t kAllocatedIDCount = int64_t{1} << 29;

    int32_t levelPrefix = 0;
    uint32_t m_ID = 0;
    uint32_t m_Type = kAllocatedViewID;

    static NetworkViewID Allocated(uint32_t id) { return {0, id, kAllocatedViewID}; }
    static NetworkViewID Scene(uint32_t id) { return {0, id, kSceneViewID}; }

    bool IsAssigned() const { return *this != NetworkViewID(); }
    bool IsScene() const { return m_Type != kAllocatedViewID; }
    friend bool operator==(const NetworkViewID&, const NetworkViewID&) = default;

    // False when the number or the level prefix is too large for a message.
    bool IsWritable() const;
    // 16 bits for small numbers, 32 for others. An ID that is too large for both is not written.
    void Write(BitStream& stream) const;
    // False for a stream that is too short; the ID is unassigned then.
    bool Read(BitStream& stream);

    std::string ToString() const;
};

template <class Context>
void NetworkViewID::Transfer(Context& transfer) {
    transfer.Transfer(m_ID, "m_ID");
    transfer.Transfer(m_Type, "m_Type");
}
