// Sending and receiving the state of a view's observed component.

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Network/StateSerializer.h"

static BitstreamPacker MakePacker(BitStream& stream, NetworkStateSynchronization synchronization,
                                  BitstreamPacker::Record& newRecord, const BitstreamPacker::Record& base,
                                  bool isReading) {
    if (synchronization == kStateReliable) return {stream, newRecord, base, isReading};
    return {stream, isReading};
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
    if (packer.IsOk()) return packer.HasChanged() ? PackResult::kChanged : PackResult::kUnchanged;
    NetworkError(nullptr, "Couldn't send a state because a view ID in it is out of range for a message.");
    return PackResult::kFailed;
}

std::vector<NetworkView::Audience> NetworkView::SortReceivers(const SystemAddress& address, bool broadcast,
                                                              std::vector<int32_t>& absentSlots) {
    Audience updates = {kStateUpdate, m_LastSentState, {}};
    Audience initialStates = {kInitialState, {}, {}};
    std::vector<Audience> audiences;
    for (const NetworkPlayerRecord& player : GetNetworkManager().GetPlayers().GetRecords()) {
        const bool isSelected =
            (player.address == address) != broadcast && (player.sendMask & GetNetworkGroupBit(m_Group)) != 0;
        // A client's only player is its server.
        const bool isReceiver = (isSelected || GetNetworkManager().IsClient()) && !player.isDisconnected &&
                                IsInScope(player.slot);
        const auto outdated = m_OutdatedStates.find(player.slot);
        if (!IsInitialStateSent(player.slot)) {
            if (isReceiver) initialStates.players.push_back(player);
        } else if (!isReceiver) {
            absentSlots.push_back(player.slot);
        } else if (outdated != m_OutdatedStates.end()) {
            audiences.push_back({kStateUpdate, outdated->second, {player}});
        } else {
            updates.players.push_back(player);
        }
    }
    if (!updates.players.empty()) audiences.insert(audiences.begin(), std::move(updates));
    if (!initialStates.players.empty()) audiences.push_back(std::move(initialStates));
    return audiences;
}

void NetworkView::SendState(const SystemAddress& address, bool broadcast) {
    const Component* observed = m_Observed;
    if (observed && !HasNetworkState(*observed)) {
        NetworkError(
            this,
            "Network View synchronization of  %s is not supported. Pack the state manually from a script.",
            observed->GetClassName().c_str());
        return;
    }
    if (!NetworkManager::CheckWritable(m_ViewID, "state update")) return;
    std::vector<int32_t> absentSlots;
    const std::vector<Audience> audiences = SortReceivers(address, broadcast, absentSlots);
    const BitstreamPacker::Record stateBefore = m_LastSentState;
    // Whether any current receiver has m_LastSentState as its base.
    bool isBaseInUse = !audiences.empty() && audiences.front().base == stateBefore;
    for (const Audience& audience : audiences) {
        BitStream state;
        BitstreamPacker::Record record;
        const PackResult result = PackState(state, record, audience.base, audience.messageID);
        // Peers must get no state for a view that its script has just destroyed.
        if (IsDestroyed()) return;
        if (result == PackResult::kFailed) continue;
        for (const NetworkPlayerRecord& player : audience.players) m_OutdatedStates.erase(player.slot);
        const bool isSent = result == PackResult::kChanged || audience.messageID == kInitialState;
        if (isSent) {
            SendToAudience(audience, state);
            NetworkLogFull(this, "Sending generic %s update, broadcast %s, view ID '%s'\n",
                           audience.messageID == kInitialState ? "initial state" : "state",
                           broadcast ? "true" : "false", m_ViewID.ToString().c_str());
        }
        if (isSent || !isBaseInUse) m_LastSentState = std::move(record);
        isBaseInUse = true;
    }
    if (m_LastSentState == stateBefore) return;
    for (const int32_t slot : absentSlots) m_OutdatedStates.emplace(slot, stateBefore);
}

void NetworkView::SendToAudience(const Audience& audience, const BitStream& state) {
    NetworkManager& manager = GetNetworkManager();
    const bool isInitial = audience.messageID == kInitialState;
    const bool isReliable = isInitial || m_StateSynchronization == kStateReliable;
    const Delivery delivery = isReliable ? Delivery::kReliable : Delivery::kUnreliable;
    for (const NetworkPlayerRecord& player : audience.players) {
        if (isInitial) SetInitialStateSent(player.slot, true);
        if (player.IsProxied())
            NetworkLogFull(this, "Sending %s relay message through proxy, destination is %s",
                           isInitial ? "initial state" : "state update", ToString(player.address).c_str());
        const bool isSent = manager.IsClient() ? manager.SendToServer(state.GetBytes(), delivery)
                                               : manager.SendToPlayer(player, state.GetBytes(), delivery);
        if (!isSent)
            NetworkError(this, "Failed to send %s%s update", player.IsProxied() ? "relayed " : "",
                         isInitial ? "initial" : "state");
    }
}

void NetworkView::ReceiveState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID) {
    if (messageID == kInitialState) {
        m_HasReceivedInitialState = true;
        m_LastReceivedState.clear();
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
    BitstreamPacker::Record record;
    BitstreamPacker packer = MakePacker(stream, GetStateSynchronization(), record, m_LastReceivedState, true);
    if (!SerializeNetworkState(*observed, packer, info))
        return NetworkError(this, "The state update for view ID %s is truncated, and was ignored.",
                            m_ViewID.ToString().c_str());
    NetworkLogFull(this, "Received state update for view ID %s\n", m_ViewID.ToString().c_str());
    m_LastReceivedState = std::move(record);
}
