#pragma once

#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/PeerClock.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/Kit/SystemAddress.h"

struct _ENetPeer;

// One peer's side of a connection, and what the two say to each other before it stands:
//
//     server: challenge    its key, its clock, and whether it wants all messages sealed
//     client: proof        its key, its clock, that it knows the password, and how it sees the server
//     server: acceptance   its clock, and how it sees the client
//
// All that is read here comes from outside; what makes no sense gives false, and the connection is given up.
class PeerConnection {
 public:
    enum class Stage { kAwaitingChallenge, kAwaitingProof, kAwaitingAcceptance, kEstablished };

    // The password is that which a client has for its server.
    PeerConnection(_ENetPeer* link, const SystemAddress& address, bool isIncoming, std::string_view password);
    ~PeerConnection();

    BitStream MakeChallenge(bool wantsSeals);
    bool AnswerChallenge(BitStream& challenge, BitStream& proof);
    bool ReadProof(BitStream& proof, std::string_view password, bool& isPasswordRight);
    BitStream MakeAcceptance();
    bool ReadAcceptance(BitStream& acceptance);

    _ENetPeer* GetLink() const { return m_Link; }
    const SystemAddress& GetAddress() const { return m_Address; }
    bool IsIncoming() const { return m_IsIncoming; }
    Stage GetStage() const { return m_Stage; }
    bool IsEstablished() const { return m_Stage == Stage::kEstablished; }

    bool IsSealed() const { return m_IsSealed; }
    SecureSession& GetSession() { return m_Session; }
    PeerClock& GetClock() { return m_Clock; }
    // This peer's own address as the other one sees it.
    const SystemAddress& GetExternalAddress() const { return m_ExternalAddress; }

    // The time at which the other side has to have answered, or is asked for its clock again.
    uint32_t nextCheckTime = 0;

 private:
    void ForgetPassword();

    _ENetPeer* m_Link;
    SystemAddress m_Address;
    bool m_IsIncoming;
    Stage m_Stage;
    std::string m_Password;
    bool m_IsSealed = false;
    SecureSession m_Session;
    PeerClock m_Clock;
    SystemAddress m_ExternalAddress;
};
