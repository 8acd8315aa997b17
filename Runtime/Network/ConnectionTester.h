#pragma once

#include <cstdint>

#include "Runtime/Network/Kit/NATPunchthrough.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/SystemAddress.h"

enum ConnectionTesterStatus : int32_t {
    kTestError = -2,
    // Or still running.
    kTestUndetermined = -1,
    kTestNATFailed = 0,
    kTestNATWorks = 1,
    kTestPublicAddressWorks = 2,
    kTestPortIsBlocked = 3,
    kTestNoServerRunning = 4,
};

// Finds out whether others can connect to this device. A server outside tries it: behind a router through the
// facilitator, else straight to the game's own port.
class ConnectionTester {
 public:
    // Host 0 stands for the default one.
    explicit ConnectionTester(const SystemAddress& address);

    const SystemAddress& GetAddress() const { return m_Address; }
    void SetAddress(const SystemAddress& address);
    // Both give a status.
    int32_t Start(bool forceNAT);
    int32_t Poll();
    // The tester has connected to the game's own port.
    void FinishReachable() { Finish(kTestPublicAddressWorks, kNotificationTime); }

 private:
    static constexpr int kNotificationTime = 200;
    enum Phase { kIdle, kTestingNAT, kTestingPublicAddress };

    int32_t StartNATTest();
    int32_t StartPublicTest();
    void HandlePacket(const NetworkPacket& packet);
    void HandleConnectionAccepted(const SystemAddress& sender);
    void Finish(int32_t status, int notificationTime);

    SystemAddress m_Address;
    NetworkPeer m_Peer;
    NATPunchthrough m_Punchthrough{m_Peer};
    int32_t m_Status = kTestUndetermined;
    Phase m_Phase = kIdle;
    // On the network's clock: of the running test, or of the last error.
    uint32_t m_StartTime = 0;
};
