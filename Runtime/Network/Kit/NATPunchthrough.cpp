#include "Runtime/Network/Kit/NATPunchthrough.h"

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/SecureSession.h"

NATPunchthrough::~NATPunchthrough() {
    Cancel();
}

void NATPunchthrough::Cancel() {
    m_IsWaiting = false;
    WipeSecret(m_Password);
}

void NATPunchthrough::ConnectThrough(const SystemAddress& facilitator, const SystemAddress& target,
                                     std::string_view password) {
    m_Password = password;
    m_IsWaiting = true;
    BitStream request;
    request.Write(uint8_t{kNATPunchthroughRequest});
    request.Write(target);
    m_Peer.Send(request.GetBytes(), facilitator, Delivery::kReliable);
}

bool NATPunchthrough::HandlePacket(const NetworkPacket& packet) {
    BitStream message(packet.data);
    uint8_t messageID = 0;
    SystemAddress other;
    if (!message.Read(messageID) || messageID != kNATConnectTo) return false;
    if (!message.Read(other)) return true;
    m_Peer.OpenPathFrom(other);
    // Only the peer that made the request connects.
    if (m_IsWaiting) m_Peer.Connect(other, m_Password);
    Cancel();
    return true;
}
