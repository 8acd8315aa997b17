#pragma once

#include <cstdint>

#include "Runtime/Network/Kit/NATPunchthrough.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/SystemAddress.h"

enum ConnectionTesterStatus : int32_t {
    kTestError = -2,
    // Also while a test runs.
    kTestUndetermined = -1,
    kTestNATFailed = 0,
    kTestNATWorks = 1,
    kTestPublicAddressWorks = 2,
    kTestPortIsBlocked = 3,
    kTestNoServerRunning = 4,
};

// Tests whether other peers can connect to this device. An outside server makes the attempt: through the
// facilitator when the device is behind a router, else directly to the game's port.
class ConnectionTester {
 public:
    // Host 0 selects the default host. Setting the address forgets the result of the last test.
    const SystemAddress& GetAddress() const { return m_Address; }
    void SetAddress(const SystemAddress& address);
    // Returns the result of the last test if there is one, else starts a test unless one is running.
    ConnectionTesterStatus GetResult();
    // Starts a test unless one is running.
    ConnectionTesterStatus Test() { return Start(false); }
    // Goes through the facilitator even if the device has a public address.
    ConnectionTesterStatus TestNAT() { return Start(true); }
    // Once a frame.
    void Update();

    // The outside server, once a test has started.
    const SystemAddress& GetServer() const { return m_Server; }
    // The tester has connected to the game's own port.
    void FinishReachable() { Finish(kTestPublicAddressWorks, kNotificationTime); }

 private:
    static constexpr int kNotificationTime = 200;
    enum Phase { kIdle, kTestingNAT, kTestingPublicAddress };

    ConnectionTesterStatus Start(bool forceNAT);
    ConnectionTesterStatus StartNATTest();
    ConnectionTesterStatus StartPublicTest();
    void HandlePacket(const NetworkPacket& packet);
    void HandleConnectionAccepted(const SystemAddress& sender);
    void Finish(ConnectionTesterStatus status, int notificationTime);

    SystemAddress m_Address;
    SystemAddress m_Server;
    NetworkPeer m_Peer;
    NATPunchthrough m_Punchthrough{m_Peer};
    ConnectionTesterStatus m_Status = kTestUndetermined;
    Phase m_Phase = kIdle;
    // The network time at which the last test started.
    uint32_t m_StartTime = 0;
};
