#include <memory>
#include <utility>

#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkInstantiation.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkUtility.h"
#include "Runtime/Network/NetworkView.h"

using SharedPing = std::shared_ptr<PingTime>;

template <>
inline constexpr ManagedRecord kManagedRecord<BitstreamPacker> = ManagedRecord::kHeldByAddress;
// The script holds one reference; the ping may still be running when the script drops it.
template <>
inline constexpr ManagedRecord kManagedRecord<SharedPing> = ManagedRecord::kHeldByAddress;

// ref string
template <bool kByReference>
struct ScriptCrossing::Parameter<MonoString*&, kByReference> {
    using Wire = MonoString**;
    static constexpr CrossingType kType{CrossingType::kReference, 0};
    static MonoString*& FromScript(Wire wire) { return *wire; }
};

static NetworkManager& Manager() {
    return GetNetworkManager();
}

static NetworkHelpers& Helpers() {
    return GetNetworkManager().GetHelpers();
}

static ConnectionTester& Tester() {
    return Helpers().GetConnectionTester();
}

static SystemAddress WithHost(SystemAddress address, const std::string& host) {
    address.host = ParseHost(host);
    return address;
}

static SystemAddress WithPort(SystemAddress address, int32_t port) {
    address.port = static_cast<uint16_t>(port);
    return address;
}

// An unknown player has an empty address and port 0.
static std::string GetHostOf(const SystemAddress& address) {
    return address.IsAssigned() ? GetHostText(address.host) : "";
}

static int32_t GetPortOf(const SystemAddress& address) {
    return address.IsAssigned() ? address.port : 0;
}

static const InternalCalls s_NetworkPlayerCalls([] {
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetIPAddress",
         [](int32_t player) { return GetHostOf(Manager().GetPublishedAddress(player)); }>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetPort",
         [](int32_t player) { return GetPortOf(Manager().GetPublishedAddress(player)); }>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetExternalIP",
         [] { return GetHostOf(Manager().GetPeer().GetExternalAddress()); }>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetExternalPort",
         [] { return GetPortOf(Manager().GetPeer().GetExternalAddress()); }>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetLocalIP", &GetLocalIP>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetLocalPort",
         [] { return int32_t{Manager().GetPeer().GetOwnAddress().port}; }>();
    Bind<"OrvelEngine.NetworkPlayer::INTERNAL_CALL_Internal_GetPlayerIndex",
         [] { return Manager().GetOwnPlayerID(); }>();
});

static const InternalCalls s_NetworkViewCalls([] {
    Bind<"OrvelEngine.NetworkViewID::get_unassigned", [] { return NetworkViewID(); }>();
    Bind<"OrvelEngine.NetworkViewID::INTERNAL_CALL_Internal_IsMine",
         [](const NetworkViewID& viewID) { return Manager().IsMine(viewID); }>();
    Bind<"OrvelEngine.NetworkViewID::INTERNAL_CALL_Internal_GetOwner",
         [](const NetworkViewID& viewID, int32_t& player) { player = Manager().GetOwner(viewID); }>();
    Bind<"OrvelEngine.NetworkViewID::INTERNAL_CALL_Internal_GetString", &NetworkViewID::ToString>();
    Bind<"OrvelEngine.NetworkViewID::INTERNAL_CALL_Internal_Compare",
         [](const NetworkViewID& a, const NetworkViewID& b) { return a == b; }>();

    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_Internal_RPC", &NetworkView::SendRPCByMode>();
    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_Internal_RPC_Target", &NetworkView::SendRPC>();
    BindProperty<"OrvelEngine.NetworkView", "observed", &NetworkView::GetObserved,
                 &NetworkView::SetObserved>();
    BindProperty<"OrvelEngine.NetworkView", "stateSynchronization", &NetworkView::GetStateSynchronization,
                 &NetworkView::SetStateSynchronization>();
    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_Internal_GetViewID",
         [](const NetworkView& view, NetworkViewID& viewID) { viewID = view.GetViewID(); }>();
    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_Internal_SetViewID", &NetworkView::SetViewID>();
    BindProperty<"OrvelEngine.NetworkView", "group", &NetworkView::GetGroup, &NetworkView::SetGroup>();
    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_SetScope", &NetworkView::SetScope>();
    Bind<"OrvelEngine.NetworkView::INTERNAL_CALL_Find",
         [](const NetworkViewID& viewID) { return Manager().GetViews().ViewIDToNetworkView(viewID); }>();
});

static const InternalCalls s_BitStreamCalls([] {
    Bind<"OrvelEngine.BitStream::get_isReading", &BitstreamPacker::IsReading>();
    Bind<"OrvelEngine.BitStream::get_isWriting", &BitstreamPacker::IsWriting>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializeb", [](BitstreamPacker& packer, int32_t& value) {
        bool isTrue = value != 0;
        packer.Serialize(isTrue);
        value = isTrue;
    }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializec", [](BitstreamPacker& packer, uint16_t& value) {
        int8_t low = static_cast<int8_t>(value);
        packer.Serialize(low);
        value = static_cast<uint8_t>(low);
    }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializes",
         [](BitstreamPacker& packer, int16_t& value) { packer.Serialize(value); }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializei",
         [](BitstreamPacker& packer, int32_t& value) { packer.Serialize(value); }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializef",
         [](BitstreamPacker& packer, float& value, float maxDelta) { packer.Serialize(value, maxDelta); }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializeq",
         [](BitstreamPacker& packer, Quaternionf& value, float maxDelta) {
             packer.Serialize(value, maxDelta);
         }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializev",
         [](BitstreamPacker& packer, Vector3f& value, float maxDelta) {
             packer.Serialize(value, maxDelta);
         }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serializen",
         [](BitstreamPacker& packer, NetworkViewID& value) { packer.Serialize(value); }>();
    Bind<"OrvelEngine.BitStream::INTERNAL_CALL_Serialize", [](BitstreamPacker& packer, MonoString*& value) {
        std::string text = ManagedStringToStdString(value);
        packer.Serialize(text);
        if (packer.IsReading())
            SetScriptReference(reinterpret_cast<MonoObject*&>(value),
                               reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text)));
    }>();
});

static const InternalCalls s_PingCalls([] {
    Bind<"OrvelEngine.Ping::.ctor", [](MonoObject* self, const std::string& address) {
        auto ping = std::make_shared<PingTime>(address);
        GetFirstScriptField<SharedPing*>(self) = new SharedPing(ping);
        Manager().StartPing(std::move(ping));
    }>();
    BindRelease<"OrvelEngine.Ping::INTERNAL_CALL_DestroyPing", [](MonoObject* self) {
        delete std::exchange(GetFirstScriptField<SharedPing*>(self), nullptr);
    }>();
    Bind<"OrvelEngine.Ping::get_isDone", [](SharedPing& ping) { return ping->IsDone(); }>();
    Bind<"OrvelEngine.Ping::get_time", [](SharedPing& ping) { return ping->GetTime(); }>();
    Bind<"OrvelEngine.Ping::get_ip", [](SharedPing& ping) { return ping->GetAddress(); }>();
});

static std::vector<int32_t> GetConnectedPlayers() {
    std::vector<int32_t> players;
    for (const NetworkPlayerRecord& player : Manager().GetPlayers().GetRecords())
        players.push_back(player.playerID);
    return players;
}

static const InternalCalls s_NetworkCalls([] {
    Bind<"OrvelEngine.Network::INTERNAL_CALL_InitializeServer", [](int32_t connections, int32_t listenPort) {
        return Manager().InitializeServer(connections, listenPort);
    }>();
    BindProperty<"OrvelEngine.Network", "incomingPassword",
                 [] { return Manager().GetPeer().GetIncomingPassword(); },
                 [](const std::string& password) { Manager().GetPeer().SetIncomingPassword(password); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_InitializeSecurity", [] { Manager().InitializeSecurity(); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_ConnectToSingleIP",
         [](const std::string& host, int32_t port, int32_t listenPort, const std::string& password) {
             return Manager().Connect(host, port, listenPort, password);
         }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_ConnectToIPs",
         [](const std::vector<std::string>& hosts, int32_t port, int32_t listenPort,
            const std::string& password) { return Manager().Connect(hosts, port, listenPort, password); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Disconnect",
         [](int32_t timeout) { Manager().Disconnect(timeout, true); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_CloseConnection",
         [](int32_t player, bool notify) { Manager().CloseConnection(player, notify); }>();

    Bind<"OrvelEngine.Network::get_connections", &GetConnectedPlayers>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_GetPlayer",
         [] { return Manager().GetOwnPlayerID(); }>();
    Bind<"OrvelEngine.Network::get_isClient", [] { return Manager().IsClient(); }>();
    Bind<"OrvelEngine.Network::get_isServer", [] { return Manager().IsServer(); }>();
    Bind<"OrvelEngine.Network::get_peerType", [] { return Manager().GetPeerType(); }>();
    BindProperty<"OrvelEngine.Network", "maxConnections", [] { return Manager().GetMaxConnections(); },
                 [](int32_t count) { Manager().SetMaxConnections(count); }>();
    // Only the last measurement is kept, and it also serves as the average.
    Bind<"OrvelEngine.Network::INTERNAL_CALL_GetLastPing",
         [](int32_t player) { return Manager().GetLastPing(player); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_GetAveragePing",
         [](int32_t player) { return Manager().GetLastPing(player); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_GetTime",
         [](double& seconds) { seconds = NetworkTimeToSeconds(GetNetworkTime()); }>();

    BindProperty<"OrvelEngine.Network", "sendRate", [] { return Manager().GetSendRate(); },
                 [](float rate) { Manager().SetSendRate(rate); }>();
    BindProperty<"OrvelEngine.Network", "isMessageQueueRunning",
                 [] { return Manager().IsMessageQueueRunning(); },
                 [](bool isRunning) { Manager().SetMessageQueueRunning(isRunning); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_SetLevelPrefix",
         [](int32_t prefix) { Manager().SetLevelPrefix(prefix); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_SetReceivingEnabled",
         [](int32_t player, uint32_t group, bool enabled) {
             Manager().SetReceivingEnabled(player, group, enabled);
         }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_SetSendingGlobal",
         [](uint32_t group, bool enabled) { Manager().SetSendingEnabled(group, enabled); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_SetSendingSpecific",
         [](int32_t player, uint32_t group, bool enabled) {
             Manager().SetSendingEnabled(player, group, enabled);
         }>();

    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_AllocateViewID",
         [](NetworkViewID& viewID) { viewID = Manager().AllocateViewID(); }>();
    BindProperty<"OrvelEngine.Network", "minimumAllocatableViewIDs",
                 [] { return Manager().GetMinimumAllocatableViewIDs(); },
                 [](int32_t count) { Manager().SetMinimumAllocatableViewIDs(count); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Instantiate", &NetworkInstantiate>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Destroy", &NetworkDestroy>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_DestroyPlayerObjects", &DestroyPlayerObjects>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_Internal_RemoveRPCs",
         [](int32_t player, const NetworkViewID& viewID, uint32_t groupMask) {
             Manager().GetCalls().RemoveRPCs(player, viewID, groupMask);
         }>();
});

static const InternalCalls s_NetworkHelperCalls([] {
    BindProperty<"OrvelEngine.Network", "useNat", [] { return Helpers().GetUseNAT(); },
                 [](bool useNAT) { Helpers().SetUseNAT(useNAT); }>();
    BindProperty<"OrvelEngine.Network", "natFacilitatorIP",
                 [] { return ToString(Helpers().FindFacilitator()); },
                 [](const std::string& host) {
                     Helpers().SetFacilitatorAddress(WithHost(Helpers().GetFacilitatorAddress(), host));
                 }>();
    BindProperty<"OrvelEngine.Network", "natFacilitatorPort",
                 [] { return int32_t{Helpers().FindFacilitator().port}; },
                 [](int32_t port) {
                     Helpers().SetFacilitatorAddress(WithPort(Helpers().GetFacilitatorAddress(), port));
                 }>();

    BindProperty<"OrvelEngine.Network", "useProxy", [] { return Helpers().GetUseProxy(); },
                 [](bool useProxy) { Helpers().SetUseProxy(useProxy); }>();
    BindProperty<"OrvelEngine.Network", "proxyIP",
                 [] { return GetHostText(Helpers().GetProxyAddress().host); },
                 [](const std::string& host) {
                     Helpers().SetProxyAddress(WithHost(Helpers().GetProxyAddress(), host));
                 }>();
    BindProperty<"OrvelEngine.Network", "proxyPort", [] { return int32_t{Helpers().GetProxyAddress().port}; },
                 [](int32_t port) {
                     Helpers().SetProxyAddress(WithPort(Helpers().GetProxyAddress(), port));
                 }>();
    BindProperty<"OrvelEngine.Network", "proxyPassword", [] { return Helpers().GetProxyPassword(); },
                 [](const std::string& password) { Helpers().SetProxyPassword(password); }>();

    Bind<"OrvelEngine.Network::INTERNAL_CALL_TestConnection",
         [](bool forceTest) { return forceTest ? Tester().Test() : Tester().GetResult(); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_TestConnectionNAT", [] { return Tester().TestNAT(); }>();
    BindProperty<
        "OrvelEngine.Network", "connectionTesterIP", [] { return GetHostText(Tester().GetAddress().host); },
        [](const std::string& host) { Tester().SetAddress(WithHost(Tester().GetAddress(), host)); }>();
    BindProperty<"OrvelEngine.Network", "connectionTesterPort",
                 [] { return int32_t{Tester().GetAddress().port}; },
                 [](int32_t port) { Tester().SetAddress(WithPort(Tester().GetAddress(), port)); }>();
    Bind<"OrvelEngine.Network::INTERNAL_CALL_HavePublicAddress", &HavePublicAddress>();
});

// The fields of the managed HostData, which has a sequential layout.
namespace {
struct HostDataFields {
    int32_t useNat;
    MonoObject* gameType;
    MonoObject* gameName;
    int32_t connectedPlayers;
    int32_t playerLimit;
    MonoObject* ip;
    int32_t port;
    int32_t passwordProtected;
    MonoObject* comment;
};
}  // namespace

static MonoObject* MakeScriptText(const std::string& text) {
    return reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text));
}

static MonoObject* MakeHostData(const HostData& host) {
    MonoObject* object = CreateScriptObjectOfClass("HostData", "OrvelEngine");
    HostDataFields& fields = GetFirstScriptField<HostDataFields>(object);
    fields.useNat = host.usesNAT;
    fields.connectedPlayers = host.connectedPlayers;
    fields.playerLimit = host.playerLimit;
    fields.port = host.port;
    fields.passwordProtected = host.isPasswordProtected;
    SetScriptReference(fields.gameType, MakeScriptText(host.gameType));
    SetScriptReference(fields.gameName, MakeScriptText(host.gameName));
    SetScriptReference(fields.comment, MakeScriptText(host.comment));
    MonoArray* addresses = CreateScriptArray(host.addresses.size(), mono_get_string_class());
    for (size_t i = 0; i < host.addresses.size(); ++i)
        SetScriptArrayElement(addresses, i, MakeScriptText(host.addresses[i]));
    SetScriptReference(fields.ip, reinterpret_cast<MonoObject*>(addresses));
    return object;
}

static MonoArray* PollHostList() {
    const std::vector<HostData>& hosts = GetMasterServerInterface().PollHostList();
    MonoArray* list = CreateScriptArray(hosts.size(), FindEngineScriptClass("HostData"));
    for (size_t i = 0; i < hosts.size(); ++i) SetScriptArrayElement(list, i, MakeHostData(hosts[i]));
    return list;
}

static const InternalCalls s_MasterServerCalls([] {
    BindProperty<"OrvelEngine.MasterServer", "ipAddress",
                 [] { return GetHostText(GetMasterServerInterface().GetAddress().host); },
                 [](const std::string& host) {
                     GetMasterServerInterface().SetAddress(
                         WithHost(GetMasterServerInterface().GetAddress(), host));
                 }>();
    BindProperty<"OrvelEngine.MasterServer", "port",
                 [] { return int32_t{GetMasterServerInterface().GetAddress().port}; },
                 [](int32_t port) {
                     GetMasterServerInterface().SetAddress(
                         WithPort(GetMasterServerInterface().GetAddress(), port));
                 }>();
    Bind<"OrvelEngine.MasterServer::INTERNAL_CALL_RequestHostList",
         [](const std::string& gameType) { GetMasterServerInterface().QueryHostList(gameType); }>();
    Bind<"OrvelEngine.MasterServer::INTERNAL_CALL_PollHostList", &PollHostList>();
    Bind<"OrvelEngine.MasterServer::INTERNAL_CALL_ClearHostList",
         [] { GetMasterServerInterface().ClearHostList(); }>();
    Bind<"OrvelEngine.MasterServer::INTERNAL_CALL_RegisterHost",
         [](const std::string& gameType, const std::string& gameName, const std::string& comment) {
             GetMasterServerInterface().RegisterHost(gameType, gameName, comment);
         }>();
    Bind<"OrvelEngine.MasterServer::INTERNAL_CALL_UnregisterHost",
         [] { GetMasterServerInterface().UnregisterHost(); }>();
    BindProperty<"OrvelEngine.MasterServer", "updateRate",
                 [] { return GetMasterServerInterface().GetUpdateRate(); },
                 [](int32_t seconds) { GetMasterServerInterface().SetUpdateRate(seconds); }>();
    BindProperty<"OrvelEngine.MasterServer", "dedicatedServer",
                 [] { return GetMasterServerInterface().IsDedicatedServer(); },
                 [](bool isDedicated) { GetMasterServerInterface().SetDedicatedServer(isDedicated); }>();
});
