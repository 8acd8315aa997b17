#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Network/HostData.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/Table.h"

class BitStream;

// Lists this game with a master server, and finds others there. The master server keeps a table for each game
// type, with a row for each host. A registered game talks to it through the game's own peer, so that it sees
// the address under which the game is reached; questions go through a peer of their own and need no game.
class MasterServerInterface : public GlobalGameManager {
    ENGINE_CLASS(MasterServerInterface, GlobalGameManager, 155)
    ENGINE_FIELDS

    explicit MasterServerInterface(ObjectCreationMode mode);

    // Once a frame.
    void Update();
    void Shutdown();

    void RegisterHost(const std::string& gameType, const std::string& gameName, const std::string& comment);
    void UpdateHost();
    void UnregisterHost();
    void QueryHostList(const std::string& gameType);
    const std::vector<HostData>& PollHostList() const { return m_Hosts; }
    void ClearHostList() { m_Hosts.clear(); }

    // From the master server, whichever peer it came to.
    void ProcessPacket(const NetworkPacket& packet);
    // For a redirect that has arrived at the game's peer.
    void RedirectHost(BitStream message);
    // Called when the game's peer has lost the master server, which then forgets this host's row.
    void ResetPendingFlags();
    void DisconnectQueryPeer();

    const SystemAddress& GetAddress() const { return m_Address; }
    void SetAddress(const SystemAddress& address);
    // In seconds; 0 and less for never.
    int32_t GetUpdateRate() const { return m_UpdateRate; }
    void SetUpdateRate(int32_t seconds) { m_UpdateRate = seconds; }
    // A dedicated server is not a player itself.
    bool IsDedicatedServer() const { return m_IsDedicatedServer; }
    void SetDedicatedServer(bool isDedicated) { m_IsDedicatedServer = isDedicated; }

 private:
    bool ResolveAddress();
    // Both give whether a connection is on its way.
    bool ConnectQueryPeer();
    bool ConnectGamePeer();
    bool UpdateHostRow();
    void SendHostRow();
    void HandleConnectionAccepted();
    void HandleConnectionFailure(uint8_t messageID, const std::string& address);
    bool FollowRedirect(BitStream& message, const char* traffic);
    void ForgetHostRow();
    void HandleText(BitStream& message);
    void ReadHostList(BitStream& message);

    SystemAddress m_Address;
    int32_t m_UpdateRate = 10;
    bool m_IsDedicatedServer = false;

    NetworkPeer m_QueryPeer;
    std::string m_QueriedGameType;
    bool m_IsQueryPending = false;
    double m_LastQueryTime = 0;
    std::vector<HostData> m_Hosts;

    std::string m_GameType;
    std::string m_GameName;
    std::string m_Comment;
    bool m_IsRegistrationPending = false;
    bool m_IsUpdatePending = false;
    bool m_IsRegistered = false;
    double m_LastUpdateTime = 0;
    // The master server's number for this host's row, -1 for none.
    int32_t m_RowID = -1;
    std::vector<TableCell> m_HostRow;
};

// Null during start-up and shutdown.
MasterServerInterface* GetMasterServerInterfacePtr();
MasterServerInterface& GetMasterServerInterface();
