#include "Runtime/Network/Kit/PeerConnection.h"

#include "Runtime/Network/Kit/NetworkClock.h"

static constexpr uint32_t kProtocolVersion = 1;

PeerConnection::PeerConnection(_ENetPeer* link, const SystemAddress& address, bool isIncoming,
                               std::string_view password)
    : m_Link(link),
      m_Address(address),
      m_IsIncoming(isIncoming),
      m_Stage(isIncoming ? Stage::kAwaitingProof : Stage::kAwaitingChallenge),
      m_Password(password) {}

PeerConnection::~PeerConnection() {
    ForgetPassword();
}

void PeerConnection::ForgetPassword() {
    WipeSecret(m_Password);
}

BitStream PeerConnection::MakeChallenge(bool wantsSeals) {
    m_IsSealed = wantsSeals;
    BitStream challenge;
    challenge.Write(kProtocolVersion);
    challenge.WriteBytes(m_Session.GetPublicKey());
    challenge.Write(GetNetworkTime());
    challenge.WriteBit(wantsSeals);
    m_Clock.StartMeasuring();
    return challenge;
}

bool PeerConnection::AnswerChallenge(BitStream& challenge, BitStream& proof) {
    uint32_t version = 0, serverTime = 0;
    SecureSession::PublicKey serverKey;
    if (!challenge.Read(version) || version != kProtocolVersion || !challenge.ReadBytes(serverKey) ||
        !challenge.Read(serverTime) || !challenge.ReadBit(m_IsSealed) || !m_Session.AgreeAsClient(serverKey))
        return false;
    proof.WriteBytes(m_Session.GetPublicKey());
    proof.WriteBytes(m_Session.ProvePassword(m_Password));
    proof.Write(GetNetworkTime());
    proof.Write(m_Address);
    ForgetPassword();
    m_Clock.StartMeasuring();
    m_Stage = Stage::kAwaitingAcceptance;
    return true;
}

bool PeerConnection::ReadProof(BitStream& proof, std::string_view password, bool& isPasswordRight) {
    SecureSession::PublicKey clientKey;
    SecureSession::PasswordProof passwordProof;
    uint32_t clientTime = 0;
    if (!proof.ReadBytes(clientKey) || !proof.ReadBytes(passwordProof) || !proof.Read(clientTime) ||
        !proof.Read(m_ExternalAddress) || !m_Session.AgreeAsServer(clientKey))
        return false;
    isPasswordRight = password.empty() || m_Session.IsPasswordProven(passwordProof, password);
    m_Clock.FinishMeasuring(clientTime);
    return true;
}

BitStream PeerConnection::MakeAcceptance() {
    m_Stage = Stage::kEstablished;
    BitStream acceptance;
    acceptance.Write(GetNetworkTime());
    acceptance.Write(m_Address);
    return acceptance;
}

bool PeerConnection::ReadAcceptance(BitStream& acceptance) {
    uint32_t serverTime = 0;
    if (!acceptance.Read(serverTime) || !acceptance.Read(m_ExternalAddress)) return false;
    m_Clock.FinishMeasuring(serverTime);
    m_Stage = Stage::kEstablished;
    return true;
}
