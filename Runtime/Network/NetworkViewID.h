#pragma once

#include <cstdint>
#include <string>

class BitStream;

enum NetworkViewIDType : uint32_t { kAllocatedViewID = 0, kSceneViewID = 1 };

// Identifies a network view on all peers. Scene IDs come with a level; the others are allocated at run time.
// All zeros means unassigned. The managed struct has the same layout.
struct NetworkViewID {
    static constexpr const char* kTypeName = "NetworkViewID";
    template <class Context>
    void Transfer(Context& transfer);

    // The number of allocated IDs that a message can encode.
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
    // Writes 16 or 32 bits, or nothing for an ID that is not writable.
    void Write(BitStream& stream) const;
    // Returns false, and leaves the ID unassigned, when the stream is too short.
    bool Read(BitStream& stream);

    std::string ToString() const;
};

template <class Context>
void NetworkViewID::Transfer(Context& transfer) {
    transfer.Transfer(m_ID, "m_ID");
    transfer.Transfer(m_Type, "m_Type");
}
