// Sending and receiving the state of a view's observed component.

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Network/StateSerializer.h"

static BitstreamPacker MakePacker(BitStream& stream, NetworkStateSynchronization synchronization,
                                  BitstreamPacker::Record& newRecord, const BitstreamPacker::Record& base,
                                  bool isReading) {
    if (synchronization == kStateUnreliable) return {stream, isReading};
    return {stream, newRecord, base, isReading};
}

// A new object's first state is often sent, and arrives, in the frame in which the object is made. A Start
// that came later would undo it. A view may observe a child of its object, whose scripts may pose that child.
static void StartScripts(const NetworkView& view, const Component* observed) {
    for (const Component* component : {static_cast<const Component*>(&view), observed}) {
        GameObject* gameObject = component ? component->GetGameObject() : nullptr;
        if (!gameObject) continue;
        gameObject->WalkComponents([](Component& sibling, ClassID) {
            MonoBehaviour* script = ObjectCast<MonoBehaviour>(&sibling);
            if (script) script->InvokeStartOnce();
            return true;
        });
    }
}

NetworkView::PackResult NetworkView::PackState(BitStream& stream, BitstreamPacker::Record& newRecord,
                                               const BitstreamPacker::Record& base, uint8_t messageID) {
    stream.Write(uint8_t{kTimeStamp});
    stream.Write(GetNetworkTime());
    stream.Write(messageID);
    m_ViewID.Write(stream);
    Component* observed = m_Observed;
    if (!observed) return PackResult::kUnchanged;
    BitstreamPacker packer = MakePacker(stream, GetStateSynchronization(), newRecord, base, false);
    SerializeNetworkState(*observed, packer, {-1, kNoPlayer, m_ViewID});
    if (packer.HasTruncatedText())
        NetworkError(
            this,
            "A text in the state of view ID %s is longer than %zu bytes of UTF-8. The rest was not sent.",
            m_ViewID.ToString().c_str(), kNetworkStringLimit - 1);
    if (packer.IsOk()) return packer.HasChanged() ? PackResult::kChanged : PackResult::kUnchanged;
    NetworkError(nullptr, "Couldn't send a state because a view ID in it is out of range for a message.");
    return PackResult::kFailed;
}

// The script serialises once for all, since it may empty what it has written. One receiver who needs an
// initial state therefore brings it to the others too.
void NetworkView::SendState() {
    StartScripts(*this, m_Observed);
    // A script has just switched it off, or no other player can know it.
    if (!IsAddedToManager() || m_StateSynchronization == kStateOff || !m_ViewID.IsAssigned()) return;
    const Component* observed = m_Observed;
    if (observed && !HasNetworkState(*observed)) {
        NetworkError(
            this,
            "Network View synchronization of  %s is not supported. Pack the state manually from a script.",
            observed->GetClassName().c_str());
        return;
    }
    if (!NetworkManager::CheckWritable(m_ViewID, "state update")) return;
    std::vector<NetworkPlayerRecord> receivers;
    std::vector<int32_t> absentSlots;
    uint8_t messageID = kStateUpdate;
    for (const NetworkPlayerRecord& player : GetNetworkManager().GetPlayers().GetRecords()) {
        const bool isSelected =
            player.address != m_Owner && (player.sendMask & GetNetworkGroupBit(m_Group)) != 0;
        // A client's only player is its server.
        if ((isSelected || GetNetworkManager().IsClient()) && !player.isDisconnected &&
            IsInScope(player.slot)) {
            receivers.push_back(player);
            if (!IsInitialStateSent(player.slot)) messageID = kInitialState;
        } else {
            absentSlots.push_back(player.slot);
        }
    }
    if (receivers.empty()) return;
    BitStream state;
    BitstreamPacker::Record record;
    const PackResult result = PackState(
        state, record, messageID == kInitialState ? BitstreamPacker::Record() : m_LastSentState, messageID);
    // Peers must get no state for a view that a script has just destroyed.
    if (IsDestroyed() || m_IsGone || result == PackResult::kFailed) return;
    if (result == PackResult::kUnchanged && messageID == kStateUpdate) return;
    if (record != m_LastSentState)
        for (const int32_t slot : absentSlots)
            if (IsInitialStateSent(slot)) m_InitialStateSent.Set(static_cast<uint32_t>(slot), false);
    for (const NetworkPlayerRecord& player : receivers) SendStateToPlayer(player, state, messageID);
    NetworkLogFull(this, "Sending generic %s update, broadcast %s, view ID '%s'\n",
                   messageID == kInitialState ? "initial state" : "state",
                   GetNetworkManager().IsServer() ? "true" : "false", m_ViewID.ToString().c_str());
    m_LastSentState = std::move(record);
}

void NetworkView::SendStateToPlayer(const NetworkPlayerRecord& player, const BitStream& state,
                                    uint8_t messageID) {
    NetworkManager& manager = GetNetworkManager();
    const bool isInitial = messageID == kInitialState;
    const bool isReliable = isInitial || m_StateSynchronization == kStateReliable;
    const Delivery delivery = isReliable ? Delivery::kReliable : Delivery::kUnreliable;
    if (isInitial) SetInitialStateSent(player.slot, true);
    if (player.IsProxied())
        NetworkLogFull(this, "Sending %s relay message through proxy, destination is %s",
                       isInitial ? "initial state" : "state update", ToString(player.address).c_str());
    if (!manager.SendToPlayer(player, state.GetBytes(), delivery))
        NetworkError(this, "Failed to send %s%s update", player.IsProxied() ? "relayed " : "",
                     isInitial ? "initial" : "state");
}

void NetworkView::ReceiveState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID) {
    StartScripts(*this, m_Observed);
    // Until its owner hears that it is off, states still come, and nothing here tells how they are coded.
    if (!IsAddedToManager() || m_StateSynchronization == kStateOff) return;
    if (messageID == kInitialState) {
        m_HasReceivedInitialState = true;
    } else if (!m_HasReceivedInitialState && m_StateSynchronization == kStateReliable) {
        NetworkError(
            this,
            "Received state update for view ID %s but no initial state has ever been sent. Ignoring message.\n",
            m_ViewID.ToString().c_str());
        return;
    }
    Component* observed = m_Observed;
    if (!observed) {
        NetworkLog(
            this,
            "Receiving state for an object whose network view exists but the observed object no longer exists");
        return;
    }
    if (!HasNetworkState(*observed)) {
        ORVEL_NETWORK_REPORT(
            kAlways, kReportError, this,
            "Network View synchronization error. Received packet but the observed class is not supported as a synchronization type");
        return;
    }
    const BitstreamPacker::Record base =
        messageID == kInitialState ? BitstreamPacker::Record() : m_LastReceivedState;
    BitstreamPacker::Record record;
    BitstreamPacker packer = MakePacker(stream, GetStateSynchronization(), record, base, true);
    if (!SerializeNetworkState(*observed, packer, info))
        return NetworkError(this, "The state update for view ID %s is truncated, and was ignored.",
                            m_ViewID.ToString().c_str());
    NetworkLogFull(this, "Received state update for view ID %s\n", m_ViewID.ToString().c_str());
    // A script may read nothing, as in a hidden part of the object. What it has read before remains its base.
    if (!record.empty() || m_StateSynchronization != kStateReliable) m_LastReceivedState = std::move(record);
}
