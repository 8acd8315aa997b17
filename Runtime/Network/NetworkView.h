#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Network/BitstreamPacker.h"
#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Network/NetworkPlayerTable.h"
#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Network/NetworkViewList.h"
#include "Runtime/Utilities/DynamicBitset.h"
#include "Runtime/Utilities/EnumFlags.h"
#include "Runtime/Utilities/IntrusiveList.h"

struct NetworkMessageInfo;
struct RemoteCall;
typedef struct _MonoArray MonoArray;

enum NetworkStateSynchronization : int32_t {
    kStateOff = 0,
    // Delta-compressed against the last state, and delivered reliably.
    kStateReliable = 1,
    // The whole state with every send.
    kStateUnreliable = 2,
};

// The receivers of a remote call. kRPCBuffered also keeps it for players who join later.
enum RPCMode : uint32_t {
    kRPCServer = 0,
    kRPCOthers = 1,
    kRPCAll = 2,
    kRPCOnePlayer = 3,
    kRPCTargetMask = 3,
    kRPCBuffered = 4,
};
template <>
constexpr bool kIsFlagEnum<RPCMode> = true;
constexpr int kRPCModeBits = 3;

// Links a game object to its counterparts on the other peers: scripts send remote calls through it, and it
// synchronises one observed component. The owner of the view ID sends that component's state.
class NetworkView : public Behaviour {
    ENGINE_CLASS(NetworkView, Behaviour, 148)
    ENGINE_FIELDS

    explicit NetworkView(ObjectCreationMode mode);
    static void InitializeClass();

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;
    void AddToManager() override;
    void RemoveFromManager() override;

    Component* GetObserved() const { return m_Observed; }
    void SetObserved(Component* component);
    // A view joins or leaves the synchronised ones only when it is next enabled.
    NetworkStateSynchronization GetStateSynchronization() const {
        return static_cast<NetworkStateSynchronization>(m_StateSynchronization);
    }
    void SetStateSynchronization(NetworkStateSynchronization mode);
    int32_t GetGroup() const { return static_cast<int32_t>(m_Group); }
    void SetGroup(int32_t group);
    const NetworkViewID& GetViewID() const { return m_ViewID; }
    void SetViewID(const NetworkViewID& viewID);
    // The first view ID of the Network.Instantiate call that made this view; unassigned for all other views.
    const NetworkViewID& GetInstantiationID() const { return m_InstantiationID; }
    void SetInstantiationID(const NetworkViewID& viewID) { m_InstantiationID = viewID; }
    // Network.Destroy has taken the view from all players. Here it exists until the end of the frame.
    bool IsGone() const { return m_IsGone; }
    void MarkGone() { m_IsGone = true; }
    // Host 0 when the owner is unknown.
    const SystemAddress& GetOwnerAddress() const { return m_Owner; }

    // A player out of scope is sent no state. Returns false for an unknown player.
    bool SetScope(int32_t playerID, bool isInScope);
    // Called when a new player takes the slot.
    void ResetPlayerSlot(int32_t slot);
    // Called when the session ends.
    void ForgetPlayers();
    // Call this when the owner no longer tells what becomes of the observed body, which may be held in the
    // air.
    void LetGo();

    // The arguments are an object[], which may be null.
    void SendRPC(const std::string& name, int32_t playerID, MonoArray* arguments);
    void SendRPCByMode(const std::string& name, RPCMode mode, MonoArray* arguments);
    static void ReceiveRPC(RemoteCall& call);

    // A server sends to all players but the owner, a client to its server.
    void SendState();
    void ReceiveState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID);

 private:
    bool MaySendRPC(const std::string& name) const;

    void SetScopeIndex(int32_t slot, bool isInScope);
    bool IsInScope(int32_t slot);
    bool IsInitialStateSent(int32_t slot) const;
    void SetInitialStateSent(int32_t slot, bool isSent);

    enum class PackResult { kFailed, kUnchanged, kChanged };
    PackResult PackState(BitStream& stream, BitstreamPacker::Record& newRecord,
                         const BitstreamPacker::Record& base, uint8_t messageID);
    void SendStateToPlayer(const NetworkPlayerRecord& player, const BitStream& state, uint8_t messageID);

    int32_t m_StateSynchronization = kStateReliable;
    PPtr<Component> m_Observed;
    NetworkViewID m_ViewID;

    NetworkViewID m_InstantiationID;
    bool m_IsGone = false;
    SystemAddress m_Owner = kNoAddress;
    uint32_t m_Group = 0;
    // Delta bases; see BitstreamPacker.
    BitstreamPacker::Record m_LastSentState;
    BitstreamPacker::Record m_LastReceivedState;
    bool m_HasReceivedInitialState = false;
    // By player slot. The players whose delta base is m_LastSentState; who misses a change while out of scope
    // or with the group disabled is no longer one of them.
    DynamicBitset m_InitialStateSent;
    DynamicBitset m_Scope;

    IntrusiveListNode<NetworkView> m_AllNode{this};
    NetworkViewList::Entry m_ManagerEntry{this};
};
