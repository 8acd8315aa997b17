#include "Runtime/Network/Kit/PeerConnection.h"

#include "Runtime/Network/Kit/NetworkClock.h"

static constexpr uint32_t kLoginVersion = 2;

PeerConnection::PeerConnection(_ENetPeer* link, const SystemAddress& address, bool isIncoming,
                               std::string_view password)
    : m_Link(link),
      m_Address(address),
      m_IsIncoming(isIncoming),
      m_Stage(isIncoming ? Stage::kAwaitingAnswer : Stage::kAwaitingChallenge),
      m_Password(password),
      m_Session(isIncoming ? SecureSession::Role::kServer : SecureSession::Role::kClient) {}

PeerConnection::~PeerConnection() {
    WipeSecret(m_Password);
}

void PeerConnection::BeginSession(const SecureSession::Salt& salt, BitStream& message) {
    message.WriteBytes(m_Session.Begin(m_Password, salt, m_IsSealed));
    WipeSecret(m_Password);
}

void PeerConnection::WriteProof(BitStream& message) const {
    message.WriteBytes(m_Session.MakeProof());
    message.Write(GetNetworkTime());
    message.Write(m_Address);
}

PeerConnection::Verdict PeerConnection::ReadProof(BitStream& message) {
    SecureSession::Proof proof;
    uint32_t time = 0;
    if (!message.ReadBytes(proof) || !message.Read(time) || !message.Read(m_ExternalAddress))
        return Verdict::kMalformed;
    m_Clock.FinishMeasuring(time);
    return m_Session.IsProofValid(proof) ? Verdict::kAccepted : Verdict::kWrongPassword;
}

BitStream PeerConnection::MakeChallenge(bool isSealed) {
    m_IsSealed = isSealed;
    const SecureSession::Salt salt = SecureSession::MakeSalt();
    BitStream challenge;
    challenge.Write(kLoginVersion);
    challenge.WriteBytes(salt);
    challenge.WriteBit(isSealed);
    BeginSession(salt, challenge);
    m_Clock.StartMeasuring();
    return challenge;
}

bool PeerConnection::AnswerChallenge(BitStream& challenge, BitStream& answer) {
    uint32_t version = 0;
    SecureSession::Salt salt;
    SecureSession::PublicKey serverKey;
    if (!challenge.Read(version) || version != kLoginVersion || !challenge.ReadBytes(salt) ||
        !challenge.ReadBit(m_IsSealed) || !challenge.ReadBytes(serverKey))
        return false;
    BeginSession(salt, answer);
    if (!m_Session.Agree(serverKey)) return false;
    WriteProof(answer);
    m_Clock.StartMeasuring();
    m_Stage = Stage::kAwaitingAcceptance;
    return true;
}

PeerConnection::Verdict PeerConnection::ReadAnswer(BitStream& answer) {
    SecureSession::PublicKey clientKey;
    if (!answer.ReadBytes(clientKey) || !m_Session.Agree(clientKey)) return Verdict::kMalformed;
    return ReadProof(answer);
}

BitStream PeerConnection::MakeAcceptance() {
    m_Stage = Stage::kEstablished;
    BitStream acceptance;
    WriteProof(acceptance);
    return acceptance;
}

PeerConnection::Verdict PeerConnection::ReadAcceptance(BitStream& acceptance) {
    const Verdict verdict = ReadProof(acceptance);
    if (verdict == Verdict::kAccepted) m_Stage = Stage::kEstablished;
    return verdict;
}
