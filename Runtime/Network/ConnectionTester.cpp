#include "Runtime/Network/ConnectionTester.h"

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkServices.h"
#include "Runtime/Network/NetworkUtility.h"

// Milliseconds from the start of a test until it times out, and until a failed one may be retried.
static constexpr uint32_t kTestTimeout = 10000;
// The facilitator and the tester.
static constexpr int kConnectionCount = 2;
static constexpr int kPollInterval = 1;  // milliseconds

void ConnectionTester::SetAddress(const SystemAddress& address) {
    m_Address = address;
    Finish(kTestUndetermined, 0);
}

void ConnectionTester::Finish(ConnectionTesterStatus status, int notificationTime) {
    m_Status = status;
    m_Phase = kIdle;
    m_Punchthrough.Cancel();
    m_Peer.ShutDown(notificationTime);
}

ConnectionTesterStatus ConnectionTester::GetResult() {
    return m_Status == kTestUndetermined || m_Status == kTestError ? Test() : m_Status;
}

ConnectionTesterStatus ConnectionTester::Start(bool forceNAT) {
    if (m_Status == kTestError) {
        if (!IsNetworkTimeOver(m_StartTime + kTestTimeout)) return kTestError;
        m_Status = kTestUndetermined;
    }
    if (m_Phase != kIdle) return kTestUndetermined;
    m_Server = m_Address;
    if (!ResolveService(m_Server, kConnectionTesterService))
        NetworkFailure(
            "Cannot resolve connection tester address, you must be connected to the internet before performing this or set the address to something accessible to you.");
    if (!m_Peer.IsActive() && !m_Peer.Start(kConnectionCount, kAnyPort, kPollInterval)) {
        NetworkFailure("Failed to initialize network connection before NAT test.");
        return kTestError;
    }
    m_StartTime = GetNetworkTime();
    return HavePublicAddress() && !forceNAT ? StartPublicTest() : StartNATTest();
}

ConnectionTesterStatus ConnectionTester::StartPublicTest() {
    if (!GetNetworkManager().IsServer()) {
        Finish(kTestNoServerRunning, kNotificationTime);
        return kTestUndetermined;
    }
    if (!m_Peer.Connect(m_Server, "")) {
        NetworkFailure("Failed to connect the connection tester.\n");
        return kTestError;
    }
    m_Phase = kTestingPublicAddress;
    return kTestUndetermined;
}

ConnectionTesterStatus ConnectionTester::StartNATTest() {
    const SystemAddress facilitator = GetNetworkManager().GetHelpers().FindFacilitator();
    if (m_Peer.IsConnected(facilitator)) {
        m_Punchthrough.ConnectThrough(facilitator, m_Server, "");
    } else if (!m_Peer.Connect(facilitator, "")) {
        NetworkFailure("Failed to connect to NAT facilitator during NAT test.\n");
        return kTestError;
    }
    m_Phase = kTestingNAT;
    return kTestUndetermined;
}

void ConnectionTester::Update() {
    if (m_Phase != kIdle && IsNetworkTimeOver(m_StartTime + kTestTimeout)) {
        NetworkNotice("Timeout during connection test");
        // The status stays, so that the next test can start at once.
        return Finish(m_Status, 0);
    }
    const NetworkReportThrottle throttle;
    ReceiveBatch batch(m_Peer);
    while (m_Phase != kIdle) {
        const std::optional<NetworkPacket> packet = batch.Next();
        if (!packet) break;
        HandlePacket(*packet);
    }
}

void ConnectionTester::HandlePacket(const NetworkPacket& packet) {
    const SystemAddress facilitator = GetNetworkManager().GetHelpers().GetFacilitatorAddress();
    const bool isFromFacilitator = packet.sender == facilitator;
    if (isFromFacilitator && m_Punchthrough.HandlePacket(packet)) return;
    BitStream message(packet.data);
    uint8_t messageID = 0;
    SystemAddress target;
    message.Read(messageID);
    switch (messageID) {
        case kConnectionAccepted:
            return HandleConnectionAccepted(packet.sender);
        case kConnectionAttemptFailed:
            if (isFromFacilitator) {
                NetworkError(nullptr,
                             "ConnectionTester is unable to connect to the facilitator, test finished.");
                return Finish(kTestError, 0);
            }
            return Finish(m_Phase == kTestingNAT ? kTestNATFailed : kTestError, 0);
        case kNoFreeIncomingConnections:
            NetworkError(nullptr, "The facilitator is not accepting new connections, test finished.");
            return Finish(kTestError, 0);
        case kDisconnectionNotification:
        case kPublicKeyMismatch:
        case kConnectionBanned:
        case kInvalidPassword:
            return Finish(kTestError, 0);
        case kConnectionLost:
            NetworkError(nullptr, "Connection Tester lost connection with facilitator.");
            return Finish(kTestError, 0);
        case kNATTargetNotConnected:
            if (!isFromFacilitator) break;
            message.Read(target);
            NetworkLog(nullptr,
                       "Connection Tester reports NAT target %s not connected to NAT facilitator %s.",
                       ToString(target).c_str(), ToString(packet.sender).c_str());
            return Finish(kTestError, 0);
        case kNATConnectionToTargetLost:
            if (!isFromFacilitator) break;
            message.Read(target);
            NetworkLog(nullptr, "ConnectionTester reports, connection to target %s lost\n",
                       ToString(target).c_str());
            return Finish(kTestError, 0);
        case kPortIsBlocked:
            if (packet.sender != m_Server) break;
            return Finish(kTestPortIsBlocked, kNotificationTime);
        default:
            break;
    }
    NetworkLog(nullptr, "ConnectionTester received invalid message type %d from %s", messageID,
               ToString(packet.sender).c_str());
}

void ConnectionTester::HandleConnectionAccepted(const SystemAddress& sender) {
    NetworkManager& manager = GetNetworkManager();
    if (sender == manager.GetHelpers().GetFacilitatorAddress()) {
        m_Punchthrough.ConnectThrough(sender, m_Server, "");
    } else if (m_Phase == kTestingNAT) {
        Finish(kTestNATWorks, kNotificationTime);
    } else {
        const uint32_t port = manager.GetPeer().GetOwnAddress().port;
        BitStream request;
        request.Write(uint8_t{kTestPort});
        request.Write(port);
        m_Peer.Send(request.GetBytes(), m_Server, Delivery::kReliable);
        NetworkLog(nullptr, "Connection Tester requesting test on external IP and port %u", port);
    }
}
