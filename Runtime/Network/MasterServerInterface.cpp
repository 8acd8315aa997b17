#include "Runtime/Network/MasterServerInterface.h"

#include <algorithm>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkServices.h"
#include "Runtime/Network/NetworkUtility.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(MasterServerInterface)

// Seconds without a query after which the query peer shuts down.
static constexpr double kQueryIdleTime = 20;
// Milliseconds.
static constexpr int kQueryPollInterval = 30;
static constexpr int kIdleShutDownTime = 50;
static constexpr int kQuitShutDownTime = 100;
static constexpr int kShutDownTime = 200;

static constexpr uint8_t kUpdateOrAddRow = 1;
static constexpr size_t kGameTypeLimit = 32;
// Addresses are stored as consecutive zero-padded strings of this size.
static constexpr size_t kAddressSize = 16;
static constexpr uint8_t kRequestHeader[] = {0, 1, 0};

// The columns of a host row. In a host list they follow three columns of the master server's own.
enum HostColumn {
    kNAT,
    kGameName,
    kPlayers,
    kPlayerLimit,
    kPassword,
    kAddresses,
    kPort,
    kComment,
    kHostColumnCount
};
static constexpr size_t kFirstListedColumn = 3;
static const TableColumn kHostColumns[kHostColumnCount] = {
    {"NAT", ColumnType::kNumeric},
    {"Game name", ColumnType::kString},
    {"Connected players", ColumnType::kNumeric},
    {"Player limit", ColumnType::kNumeric},
    {"Password protected", ColumnType::kNumeric},
    {"IP address", ColumnType::kBinary},
    {"Port", ColumnType::kNumeric},
    {"Comment", ColumnType::kString},
};

static double GetSeconds() {
    return NetworkTimeToSeconds(GetNetworkTime());
}

MasterServerInterface* GetMasterServerInterfacePtr() {
    return static_cast<MasterServerInterface*>(PeekManagerBySlot(kMasterServerInterfaceSlot));
}

MasterServerInterface& GetMasterServerInterface() {
    return static_cast<MasterServerInterface&>(*GetManagerBySlot(kMasterServerInterfaceSlot));
}

template <class Context>
void MasterServerInterface::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(MasterServerInterface)

MasterServerInterface::MasterServerInterface(ObjectCreationMode mode)
    : GlobalGameManager(mode),
      m_Address{0, kMasterServerService.defaultPort},
      m_LastQueryTime(GetSeconds()) {}

bool MasterServerInterface::ResolveAddress() {
    if (ResolveService(m_Address, kMasterServerService)) return true;
    NetworkFailure(
        "Cannot resolve master server address, you must be connected to the internet before using it or set the address to something accessible to you.");
    return false;
}

void MasterServerInterface::Update() {
    const double now = GetSeconds();
    if (m_UpdateRate > 0 && m_IsRegistered && now - m_LastUpdateTime > m_UpdateRate &&
        !m_IsRegistrationPending) {
        UpdateHost();
        m_LastUpdateTime = now;
    }
    if (!m_QueryPeer.IsActive()) return;
    if (!m_IsRegistered && !m_IsRegistrationPending && now - m_LastQueryTime > kQueryIdleTime) {
        m_QueryPeer.ShutDown(kIdleShutDownTime);
        m_IsQueryPending = false;
    }
    const NetworkReportThrottle throttle;
    ReceiveBatch batch(m_QueryPeer);
    while (const std::optional<NetworkPacket> packet = batch.Next())
        if (packet->sender == m_Address) ProcessPacket(*packet);
}

void MasterServerInterface::Shutdown() {
    m_QueryPeer.ShutDown(kQuitShutDownTime);
    m_Hosts.clear();
    m_Address = {0, kMasterServerService.defaultPort};
    m_GameType.clear();
    m_GameName.clear();
    m_Comment.clear();
    m_QueriedGameType.clear();
    ResetPendingFlags();
    m_IsQueryPending = false;
    m_UpdateRate = kDefaultUpdateRate;
    m_IsDedicatedServer = false;
}

void MasterServerInterface::ResetPendingFlags() {
    m_IsRegistrationPending = false;
    m_IsUpdatePending = false;
    m_IsRegistered = false;
    ForgetHostRow();
}

// The next update then sends the whole row as a new one, though no cell has changed.
void MasterServerInterface::ForgetHostRow() {
    m_RowID = kNoRowID;
    m_HostRow.clear();
}

void MasterServerInterface::SetAddress(const SystemAddress& address) {
    if (address == m_Address) return;
    m_Address = address;
    // Whatever the previous master server still answers is ignored, so nothing may wait for it.
    m_IsQueryPending = false;
    m_IsRegistrationPending = false;
    m_IsUpdatePending = false;
    ForgetHostRow();
}

void MasterServerInterface::DisconnectQueryPeer() {
    m_QueryPeer.ShutDown(kShutDownTime);
    m_IsQueryPending = false;
}

// Queries.

bool MasterServerInterface::ConnectQueryPeer() {
    if (!m_QueryPeer.IsActive() && !m_QueryPeer.Start(1, kAnyPort, kQueryPollInterval))
        SendMessageToAllGameObjects(kOnFailedToConnectToMasterServer, int32_t{kCannotStartPeer});
    if (m_QueryPeer.Connect(m_Address, "")) return true;
    NetworkFailure("Internal error while attempting to connect to master server.");
    SendMessageToAllGameObjects(kOnFailedToConnectToMasterServer, int32_t{kCannotConnect});
    return false;
}

void MasterServerInterface::QueryHostList(const std::string& gameType) {
    m_LastQueryTime = GetSeconds();
    if (m_IsQueryPending) return;
    if (gameType.empty()) {
        NetworkFailure("Empty game type given in QueryHostList(), aborting query.");
        return;
    }
    m_QueriedGameType = gameType;
    if (!ResolveAddress()) return;
    if (!m_QueryPeer.IsConnected(m_Address)) {
        m_IsQueryPending = ConnectQueryPeer();
        return;
    }
    BitStream query;
    query.Write(uint8_t{kTableQuery});
    query.WriteBytes(kRequestHeader);
    WriteCompressedString(query, gameType, kGameTypeLimit);
    query.WriteBit(false);  // no password
    // Zero counts of columns, filters and row IDs select the whole table.
    for (int i = 0; i < 3; ++i) query.Write(uint8_t{0});
    m_QueryPeer.Send(query.GetBytes(), m_Address, Delivery::kReliable);
}

static const TableCell& GetListedCell(const TableRow& row, HostColumn column) {
    static const TableCell empty;
    const size_t index = kFirstListedColumn + column;
    return index < row.cells.size() ? row.cells[index] : empty;
}

static std::vector<std::string> ReadAddresses(const std::string& bytes) {
    std::vector<std::string> addresses;
    if (bytes.size() % kAddressSize != 0) {
        NetworkFailure("Malformed data inside IP information packet. Size was %zu", bytes.size());
        return addresses;
    }
    for (size_t i = 0; i < bytes.size() && bytes[i] != '\0'; i += kAddressSize) {
        const std::string slot = bytes.substr(i, kAddressSize);
        addresses.push_back(slot.substr(0, slot.find('\0')));
    }
    return addresses;
}

void MasterServerInterface::ReadHostList(BitStream& message) {
    NetworkLog(nullptr, "Incoming host list query response from master server.");
    m_Hosts.clear();
    Table table;
    if (!ReadTable(message, table))
        return NetworkError(nullptr, "The host list from the master server is malformed or too large.");
    for (const TableRow& row : table.rows) {
        const auto number = [&](HostColumn column) { return GetListedCell(row, column).number; };
        const auto text = [&](HostColumn column) { return GetListedCell(row, column).text; };
        if (text(kGameName).empty() || text(kAddresses).empty() || number(kPort) == 0) {
            NetworkFailure("Received malformed data in the host list from the master server\n");
            continue;
        }
        m_Hosts.push_back({.usesNAT = number(kNAT) != 0,
                           .gameType = m_QueriedGameType,
                           .gameName = text(kGameName),
                           .connectedPlayers = number(kPlayers),
                           .playerLimit = number(kPlayerLimit),
                           .addresses = ReadAddresses(text(kAddresses)),
                           .port = number(kPort),
                           .isPasswordProtected = number(kPassword) != 0,
                           .comment = text(kComment)});
    }
}

// Registration.

bool MasterServerInterface::UpdateHostRow() {
    NetworkManager& manager = GetNetworkManager();
    const std::vector<std::string> addresses = GetInterfaceAddresses();
    if (addresses.empty())
        NetworkFailure("Could not retreive internal IP address. Host registration failed.");
    std::string addressBytes;
    for (const std::string& address : addresses) {
        addressBytes += address;
        addressBytes.resize((addressBytes.size() + kAddressSize - 1) / kAddressSize * kAddressSize);
    }
    const int32_t ownPlayer = m_IsDedicatedServer ? 0 : 1;
    const int32_t playerCount = static_cast<int32_t>(manager.GetPlayers().GetRecords().size());
    std::vector<TableCell> row = {
        TableCell::Number(manager.GetHelpers().GetUseNAT()),
        TableCell::Text(m_GameName),
        TableCell::Number(playerCount + ownPlayer),
        TableCell::Number(std::min(manager.GetMaxConnections(), INT32_MAX - ownPlayer) + ownPlayer),
        TableCell::Number(!manager.GetPeer().GetIncomingPassword().empty()),
        TableCell::Text(addressBytes),
        TableCell::Number(manager.GetPeer().GetOwnAddress().port),
        TableCell::Text(m_Comment),
    };
    if (row == m_HostRow) return false;
    m_HostRow = std::move(row);
    return true;
}

void MasterServerInterface::SendHostRow() {
    BitStream update;
    update.Write(uint8_t{kRowUpdate});
    update.WriteBytes(kRequestHeader);
    WriteCompressedString(update, m_GameType, kGameTypeLimit);
    update.WriteBit(false);  // no password
    update.Write(kUpdateOrAddRow);
    update.WriteBit(m_RowID != kNoRowID);
    if (m_RowID != kNoRowID) update.Write(m_RowID);
    update.Write(static_cast<uint8_t>(kHostColumnCount));
    for (size_t i = 0; i < kHostColumnCount; ++i) WriteCellUpdate(update, kHostColumns[i], m_HostRow[i]);
    GetNetworkManager().GetPeer().Send(update.GetBytes(), m_Address, Delivery::kReliable);
    m_IsRegistered = true;
}

bool MasterServerInterface::ConnectGamePeer() {
    NetworkPeer& peer = GetNetworkManager().GetPeer();
    const bool isConnecting = peer.Connect(m_Address, "");
    if (!isConnecting)
        NetworkFailure(
            peer.IsActive()
                ? "Internal error while attempting to connect to master server\n"
                : "Internal error while attempting to connect to master server (interface inactive)\n");
    NetworkLog(nullptr, "Attempting to connect to master server at %s", ToString(m_Address).c_str());
    return isConnecting;
}

void MasterServerInterface::RegisterHost(const std::string& gameType, const std::string& gameName,
                                         const std::string& comment) {
    if (m_IsRegistrationPending) return;
    if (gameType.empty() || gameName.empty()) {
        NetworkFailure("Empty game %s given during host registration, aborting",
                       gameType.empty() ? "type" : "name");
        return;
    }
    m_GameType = gameType;
    m_GameName = gameName;
    m_Comment = comment;
    if (GetNetworkManager().GetPeer().GetOwnAddress().port == 0) {
        NetworkFailure("It's not possible to register a host until it is running.");
        return;
    }
    if (!ResolveAddress()) return;
    if (!GetNetworkManager().GetPeer().IsConnected(m_Address)) {
        m_IsRegistrationPending = ConnectGamePeer();
        return;
    }
    ForgetHostRow();
    UpdateHostRow();
    SendHostRow();
    NetworkNotice(
        "Sent host registration to master server, registering a %sNAT assisted game as\n \"%s\", %d, %d, %s, \"%s\"",
        m_HostRow[kNAT].number != 0 ? "" : "non-", m_GameName.c_str(), m_HostRow[kPlayers].number,
        m_HostRow[kPlayerLimit].number,
        m_HostRow[kPassword].number != 0 ? "password protected" : "not password protected",
        m_Comment.c_str());
}

void MasterServerInterface::UpdateHost() {
    // No host is registered.
    if (m_GameName.empty()) return;
    if (m_IsUpdatePending) {
        NetworkLog(nullptr,
                   "Still waiting for a master server reponse to another host update, ignoring this update.");
        return;
    }
    if (!GetNetworkManager().GetPeer().IsConnected(m_Address)) {
        m_IsUpdatePending = ConnectGamePeer();
        return;
    }
    if (!UpdateHostRow()) return;
    if (m_RowID == kNoRowID) {
        NetworkLog(nullptr, "Sent new host update to master server");
    } else {
        NetworkLog(nullptr, "Sent host update to master server with identifier %d", m_RowID);
    }
    SendHostRow();
}

void MasterServerInterface::UnregisterHost() {
    NetworkManager* manager = GetNetworkManagerPtr();
    if (manager && manager->IsServer() && manager->GetPeer().IsConnected(m_Address)) {
        BitStream removal;
        removal.Write(uint8_t{kRowRemoval});
        WriteCompressedString(removal, m_GameType, kGameTypeLimit);
        removal.WriteBit(false);  // no password
        removal.Write(m_RowID);
        manager->GetPeer().Send(removal.GetBytes(), m_Address, Delivery::kReliable);
    }
    m_GameType.clear();
    m_GameName.clear();
    m_Comment.clear();
    ResetPendingFlags();
}

// Messages from the master server.

void MasterServerInterface::HandleConnectionAccepted() {
    NetworkLog(nullptr, "Connected to master server at %s", ToString(m_Address).c_str());
    // Only one of the two peers has connected; a request that needs the other becomes pending again.
    if (std::exchange(m_IsRegistrationPending, false)) {
        RegisterHost(std::string(m_GameType), std::string(m_GameName), std::string(m_Comment));
        m_LastUpdateTime = GetSeconds();
    }
    if (std::exchange(m_IsQueryPending, false)) QueryHostList(std::string(m_QueriedGameType));
    if (std::exchange(m_IsUpdatePending, false)) UpdateHost();
}

// Both peers share the address, so both move, whichever of them was redirected.
bool MasterServerInterface::FollowRedirect(BitStream& message, const char* traffic) {
    SystemAddress masterServer, facilitator;
    if (!message.Read(masterServer) || !message.Read(facilitator)) return false;
    const bool wasListed = m_IsRegistered || m_IsRegistrationPending || m_IsUpdatePending;
    GetNetworkManager().ChangeFacilitator(facilitator);
    GetNetworkManager().LeaveMasterServer(m_Address);
    m_Address = masterServer;
    ResetPendingFlags();
    DisconnectQueryPeer();
    NetworkLog(nullptr, "Redirecting master server %s to %s", traffic, ToString(masterServer).c_str());
    NetworkLog(nullptr, "Changing facilitator location to %s", ToString(facilitator).c_str());
    if (wasListed) UpdateHost();
    return true;
}

void MasterServerInterface::RedirectHost(BitStream message) {
    const bool wasQueryPending = m_IsQueryPending;
    if (FollowRedirect(message, "host updates") && wasQueryPending)
        QueryHostList(std::string(m_QueriedGameType));
}

void MasterServerInterface::HandleText(BitStream& message) {
    uint32_t length = 0;
    if (!message.Read(length) || length == 0 || length > message.GetUnreadBitCount() / 8) return;
    std::string text(length, '\0');
    message.ReadBytes({reinterpret_cast<uint8_t*>(text.data()), text.size()});
    NetworkNotice("Message from master server: %s", text.c_str());
}

void MasterServerInterface::HandleConnectionFailure(uint8_t messageID, const std::string& address) {
    const bool wasConnected = messageID == kDisconnectionNotification || messageID == kConnectionLost;
    if (messageID == kDisconnectionNotification) {
        NetworkLog(nullptr, "Disconnected from master server");
    } else if (messageID == kConnectionLost) {
        NetworkFailure("Connection with master server lost");
    } else if (messageID == kConnectionBanned) {
        NetworkFailure("Temporarily banned from the master server");
    } else {
        NetworkFailure("Failed to connect to master server at %s", address.c_str());
    }
    m_IsQueryPending = false;
    SendMessageToAllGameObjects(
        wasConnected ? kOnDisconnectedFromMasterServer : kOnFailedToConnectToMasterServer,
        int32_t{messageID});
}

void MasterServerInterface::ProcessPacket(const NetworkPacket& packet) {
    BitStream message(packet.data);
    uint8_t messageID = 0;
    message.Read(messageID);
    switch (messageID) {
        case kConnectionAccepted:
            return HandleConnectionAccepted();
        case kConnectionAttemptFailed:
        case kDisconnectionNotification:
        case kConnectionLost:
        case kNoFreeIncomingConnections:
        case kPublicKeyMismatch:
        case kConnectionBanned:
        case kInvalidPassword:
            return HandleConnectionFailure(messageID, ToString(packet.sender));
        case kTableReply:
            return ReadHostList(message);
        case kUnknownTable:
            return NetworkFailure("Unkown game type");
        case kIncorrectTablePassword:
            return NetworkFailure("Incorrect master server password");
        case kHostRowID:
            if (message.Read(m_RowID))
                NetworkLog(nullptr, "Received identifier %d from master server", m_RowID);
            return;
        case kMasterServerRedirect:
            if (FollowRedirect(message, "host list queries")) QueryHostList(std::string(m_QueriedGameType));
            return;
        case kMasterServerText:
            return HandleText(message);
        default:
            return NetworkFailure("Unknown message from master server (%s) %d",
                                  ToString(packet.sender).c_str(), messageID);
    }
}
