#pragma once

#include <map>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Network/BitstreamPacker.h"
#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Network/NetworkPlayerTable.h"
#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Network/NetworkViewList.h"
#include "Runtime/Utilities/DynamicBitset.h"
#include "Runtime/Utilities/IntrusiveList.h"

struct NetworkMessageInfo;
struct RemoteCall;
typedef struct _MonoArray MonoArray;

enum NetworkStateSynchronization : int32_t {
    kStateOff = 0,
    // Only what has changed since the last state; nothing gets lost.
    kStateReliable = 1,
    // Everything every time.
    kStateUnreliable = 2,
};

// Who gets a remote call. Bit 2 keeps it for players who join later.
enum RPCMode : uint32_t {
    kRPCServer = 0,
    kRPCOthers = 1,
    kRPCAll = 2,
    kRPCOnePlayer = 3,
    kRPCTargetMask = 3,
    kRPCBuffered = 4,
};

// Joins a game object with its likenesses on the other peers: scripts call each other through it, and it
// keeps one component, the observed one, alike everywhere. The peer to whom the view ID belongs says how that
// component is.
class NetworkView : public Behaviour {
    ENGINE_CLASS(NetworkView, Behaviour, 148)
    ENGINE_FIELDS

    explicit NetworkView(ObjectCreationMode mode);
    static void InitializeClass();

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;
    void AddToManager() override;
    void RemoveFromManager() override { m_ManagerEntry.Unlink(); }

    Component* GetObserved() const { return m_Observed; }
    void SetObserved(Component* component);
    // Heeded when the view is next switched on.
    int32_t GetStateSynchronization() const { return m_StateSynchronization; }
    void SetStateSynchronization(int32_t mode);
    int32_t GetGroup() const { return static_cast<int32_t>(m_Group); }
    void SetGroup(int32_t group);
    const NetworkViewID& GetViewID() const { return m_ViewID; }
    void SetViewID(const NetworkViewID& viewID);
    // Host 0 when it is not known here.
    const SystemAddress& GetOwnerAddress() const { return m_Owner; }

    // A player out of scope hears nothing of the state. False when there is no such player.
    bool SetScope(int32_t playerID, bool isInScope);
    // For a player who is new in this slot.
    void WelcomePlayer(int32_t slot);
    // When all connections end.
    void ForgetPlayers();

    // The arguments are an object[], which may be null.
    void SendRPC(const std::string& name, int32_t playerID, MonoArray* arguments);
    void SendRPCByMode(const std::string& name, uint32_t mode, MonoArray* arguments);
    static void ReceiveRPC(RemoteCall& call);

    // To the player with the address, or to all but him.
    void SendState(const SystemAddress& address, bool broadcast);
    void SendStateToAll() { SendState(m_Owner, true); }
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
    // One message for players who have the same.
    struct StateParcel {
        uint8_t messageID;
        BitstreamPacker::Record base;
        std::vector<NetworkPlayerRecord> players;
    };
    std::vector<StateParcel> SortReceivers(const SystemAddress& address, bool broadcast,
                                           std::vector<int32_t>& absentSlots);
    void SendParcel(const StateParcel& parcel, const BitStream& state);

    int32_t m_StateSynchronization = kStateReliable;
    PPtr<Component> m_Observed;
    NetworkViewID m_ViewID;

    SystemAddress m_Owner = kNoAddress;
    uint32_t m_Group = 0;
    // What the others have, and what came from them: see BitstreamPacker.
    BitstreamPacker::Record m_LastSentState;
    BitstreamPacker::Record m_LastReceivedState;
    bool m_HasReceivedInitialState = false;
    // By player slot.
    DynamicBitset m_InitialStateSent;
    DynamicBitset m_Scope;
    // What those have who were out of scope, or whose group was off, while others were told more.
    std::map<int32_t, BitstreamPacker::Record> m_OutdatedStates;

    IntrusiveListNode<NetworkView> m_AllNode{this};
    NetworkViewList::Entry m_ManagerEntry{this};
};
