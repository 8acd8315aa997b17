#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Network/HostData.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/Table.h"

class BitStream;

// Registers this game with a master server, and queries it for others. The master server keeps a table for
// each game type, with a row for each host. Registration goes through the game's peer, so that the master
// server sees the game's public address; queries have a peer of their own and need no running game.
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

    // Handles a packet from the master server, received by either peer.
    void ProcessPacket(const NetworkPacket& packet);
    // For a redirect that has arrived at the game's peer.
    void RedirectHost(BitStream message);
    // Called when the game's peer has lost the master server, which then forgets this host's row.
    void ResetPendingFlags();
    void DisconnectQueryPeer();

    const SystemAddress& GetAddress() const { return m_Address; }
    void SetAddress(const SystemAddress& address);
    // Seconds between updates of the host row; 0 or less turns them off.
    int32_t GetUpdateRate() const { return m_UpdateRate; }
    void SetUpdateRate(int32_t seconds) { m_UpdateRate = seconds; }
    // A dedicated server is not a player itself.
    bool IsDedicatedServer() const { return m_IsDedicatedServer; }
    void SetDedicatedServer(bool isDedicated) { m_IsDedicatedServer = isDedicated; }

 private:
    static constexpr int32_t kDefaultUpdateRate = 10;
    static constexpr int32_t kNoRowID = -1;

    bool ResolveAddress();
    // Both return whether a connection attempt has started.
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
    int32_t m_UpdateRate = kDefaultUpdateRate;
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
    // The master server's identifier for this host's row.
    int32_t m_RowID = kNoRowID;
    std::vector<TableCell> m_HostRow;
};

// Null during start-up and shutdown.
MasterServerInterface* GetMasterServerInterfacePtr();
MasterServerInterface& GetMasterServerInterface();
