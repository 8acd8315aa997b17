#pragma once

#include <optional>
#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/PeerClock.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/Kit/SystemAddress.h"

struct _ENetPeer;

// One peer's side of a connection, and the login that establishes it:
//
//     server: challenge    the salt, whether messages are to be sealed, its key
//     client: answer       its key, its proof of the password, its clock, the address that it has connected
//     to server: acceptance   its proof of the password, its clock, the address that the client comes from
//
// The server proves the password last, and only to a client that has proven it.
class PeerConnection {
 public:
    enum class Stage { kAwaitingChallenge, kAwaitingAnswer, kAwaitingAcceptance, kEstablished };
    enum class Verdict { kMalformed, kWrongPassword, kAccepted };

    // Both sides must have the same password, which may be empty.
    PeerConnection(_ENetPeer* link, const SystemAddress& address, bool isIncoming, std::string_view password);
    ~PeerConnection();

    BitStream MakeChallenge(bool isSealed);
    // Returns false for a malformed challenge.
    bool AnswerChallenge(BitStream& challenge, BitStream& answer);
    Verdict ReadAnswer(BitStream& answer);
    BitStream MakeAcceptance();
    Verdict ReadAcceptance(BitStream& acceptance);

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

    // Before the login ends, the time at which an outgoing attempt fails; then that of the next clock
    // request.
    uint32_t nextCheckTime = 0;
    // A client's answer to the challenge until it is looked at.
    std::optional<BitStream> answer;

 private:
    // Forgets the password, and writes this side's public key.
    void BeginSession(const SecureSession::Salt& salt, BitStream& message);
    // The answer and the acceptance end alike.
    void WriteProof(BitStream& message) const;
    Verdict ReadProof(BitStream& message);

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
