#include "Runtime/Network/NetworkCalls.h"

#include <algorithm>
#include <utility>

#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessage.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"

// For all clients together, including those who have left. Players who join are sent all buffered calls at
// once.
static constexpr size_t kMaxBufferedBytes = NetworkManager::kMaxBacklogBytes / 2;

void NetworkCalls::SendRPCToPlayer(const std::string& name, const NetworkPlayerRecord& player,
                                   const BitStream& arguments, uint32_t group) {
    if (!m_Manager.IsSendingEnabled(player.address, group)) return;
    if (m_Manager.GetHelpers().GetUseProxy() && (m_Manager.IsClient() || player.IsProxied()))
        NetworkLogFull(nullptr, "%s sending specific target RPC '%s' to %s",
                       m_Manager.IsClient() ? "Client" : "Server", name.c_str(),
                       ToString(player.address).c_str());
    const BitStream message = EncodeRemoteCall(name, arguments, GetNetworkTime());
    if (!m_Manager.SendToPlayer(player, message.GetBytes(), Delivery::kReliable))
        NetworkError(nullptr, "Couldn't send RPC function '%s'\n", name.c_str());
}

void NetworkCalls::SendRPCByMode(const std::string& name, RPCMode mode, const BitStream& arguments,
                                 const RPCView& view) {
    const uint32_t now = GetNetworkTime();
    if (m_Manager.IsClient()) {
        if (m_Manager.GetHelpers().GetUseProxy())
            NetworkLogFull(nullptr, "Performing proxied RPC '%s' to server %s using proxy %s", name.c_str(),
                           ToString(m_Manager.GetServerAddress()).c_str(),
                           ToString(m_Manager.GetHelpers().GetProxyAddress()).c_str());
        if (!m_Manager.SendToServer(EncodeRemoteCall(name, arguments, now).GetBytes(), Delivery::kReliable))
            NetworkError(nullptr,
                         m_Manager.GetHelpers().GetUseProxy()
                             ? "Couldn't send proxied RPC function '%s' to proxy server\n"
                             : "Couldn't send RPC function '%s' to server\n",
                         name.c_str());
    } else if (m_Manager.IsServer()) {
        SendRPCToAllPlayers(name, arguments, kUnassignedAddress, now, view.group);
        NetworkLog(nullptr, "Sent RPC call '%s' to all connected clients\n", name.c_str());
        if (mode & kRPCBuffered) AddRPCToBuffer({name, view, m_Manager.GetOwnPlayerID(), arguments});
    }
}

void NetworkCalls::SendRPCToAllPlayers(const std::string& name, const BitStream& arguments,
                                       const SystemAddress& except, std::optional<uint32_t> time,
                                       uint32_t group) {
    const auto message = std::make_shared<const BitStream>(EncodeRemoteCall(name, arguments, time));
    for (const NetworkPlayerRecord& player : m_Manager.GetPlayers().GetRecords()) {
        if (player.address == except || player.isDisconnected ||
            !m_Manager.IsSendingEnabled(player.address, group))
            continue;
        const bool isSent = player.IsProxied()
                                ? m_Manager.SendToPlayer(player, message->GetBytes(), Delivery::kReliable)
                                : m_Manager.GetPeer().Send(message, player.address, Delivery::kReliable);
        if (!isSent)
            NetworkError(nullptr,
                         player.IsProxied() ? "Couldn't send RPC function '%s' through proxy\n"
                                            : "Couldn't send RPC function '%s'\n",
                         name.c_str());
    }
}

void NetworkCalls::RelayRPCToPlayer(const std::string& name, const BitStream& arguments, int32_t playerID) {
    const NetworkPlayerRecord* player = m_Manager.GetPlayers().Find(playerID);
    if (!player) {
        NetworkError(nullptr, "Couldn't relay RPC call '%s' because the player %d is not connected",
                     name.c_str(), playerID);
        return;
    }
    if (player->IsProxied())
        NetworkLogFull(nullptr, "Server sending proxied relay specific target RPC '%s' to %s", name.c_str(),
                       ToString(player->address).c_str());
    if (!m_Manager.SendToPlayer(*player, EncodeRemoteCall(name, arguments, GetNetworkTime()).GetBytes(),
                                Delivery::kReliable))
        NetworkError(nullptr, "Couldn't relay RPC call '%s'", name.c_str());
}

void NetworkCalls::RelayAndBufferRPC(const RemoteCall& call, RPCMode mode, const RPCView& view) {
    const uint32_t target = mode & kRPCTargetMask;
    NetworkLogFull(nullptr, "Relay RPC - name: %s - mode %u - sender %s", call.name.c_str(), target,
                   ToString(call.sender).c_str());
    if (!m_Manager.IsServer()) return;
    if (target == kRPCOthers || target == kRPCAll)
        SendRPCToAllPlayers(call.name, call.arguments, call.sender, call.time, view.group);
    if (mode & kRPCBuffered)
        AddRPCToBuffer({call.name, view, m_Manager.FindPlayerID(call.sender), call.arguments});
}

void NetworkCalls::AddRPCToBuffer(BufferedRPC call) {
    // A script may destroy an instantiated object in the call itself. Late players never get such an object.
    // But if it only lost a part, they do, and the call may have changed the rest.
    const NetworkViewID& instantiationID = call.view.instantiationID;
    if (call.view.isGone && instantiationID.IsAssigned() && !m_Buffer.HasCallsFor(instantiationID)) return;
    NetworkLog(nullptr, "Added RPC '%s' to buffer.", call.name.c_str());
    m_Buffer.Add(std::move(call));
    LimitClientsCalls();
}

// Whoever leaves and joins again is a new client each time. So the calls of those who have left count too,
// and the client with the most loses them, who is no honest one.
void NetworkCalls::LimitClientsCalls() {
    size_t size = 0;
    std::pair<size_t, int32_t> largest;
    for (const auto& [sender, senderSize] : m_Buffer.GetSizes()) {
        if (sender == m_Manager.GetOwnPlayerID()) continue;
        size += senderSize;
        largest = std::max(largest, {senderSize, sender});
    }
    if (size <= kMaxBufferedBytes) return;
    const int32_t sender = largest.second;
    const char* reason = "its buffered calls take too much memory";
    if (m_Manager.GetPlayers().Find(sender)) {
        m_Manager.ThrowOut(sender, reason);
    } else {
        NetworkFailure("Removing the calls of player %d, who has left, because %s.", sender, reason);
    }
    RemoveBufferedRPCs(sender, {}, kAllNetworkGroups);
}

void NetworkCalls::SendBufferedRPCs(const NetworkPlayerRecord& player) {
    const uint32_t now = GetNetworkTime();
    for (const BufferedRPC& call : m_Buffer) {
        if (!m_Manager.SendToPlayer(player, EncodeRemoteCall(call.name, call.arguments, now).GetBytes(),
                                    Delivery::kReliable))
            NetworkFailure("Couldn't send buffered RPCs to %s",
                           player.IsProxied() ? "proxied client" : "client");
    }
}

void NetworkCalls::RemoveRPCs(int32_t playerID, const NetworkViewID& viewID, uint32_t groupMask) {
    if (!m_Manager.IsClient()) {
        RemoveBufferedRPCs(playerID, viewID, groupMask);
        return;
    }
    if (!NetworkManager::CheckWritable(viewID, "RemoveRPCs")) return;
    BitStream request;
    request.Write(uint8_t{kRemoveRPCs});
    request.Write(playerID);
    viewID.Write(request);
    request.Write(groupMask);
    if (m_Manager.SendToServer(request.GetBytes(), Delivery::kReliable)) {
        NetworkLog(nullptr, "Sent remove RPCs player command to server");
    } else {
        NetworkError(nullptr, "Failed to send remove RPCs command to network");
    }
}

void NetworkCalls::RemoveBufferedRPCs(int32_t playerID, const NetworkViewID& viewID, uint32_t groupMask) {
    const size_t removedCount = m_Buffer.RemoveIf([&](const BufferedRPC& call) {
        const bool isSelected = (groupMask & GetNetworkGroupBit(call.view.group)) != 0 &&
                                (!viewID.IsAssigned() || call.view.viewID == viewID) &&
                                (playerID == kNoPlayer || call.sender == playerID);
        if (!isSelected) return false;
        NetworkLog(nullptr, "RPC %s with %s, player ID %d and group %u, removed from RPC buffer.",
                   call.name.c_str(), call.view.viewID.ToString().c_str(), call.sender, call.view.group);
        return true;
    });
    NetworkLog(nullptr, "%zu RPC function were removed with RemoveRPC", removedCount);
}

// Any player may remove any call.
void NetworkCalls::ProcessRemoveRPCs(const NetworkMessage& message) {
    BitStream body = message.ReadBody();
    int32_t playerID = 0;
    NetworkViewID viewID;
    uint32_t groupMask = 0;
    if (!m_Manager.IsServer() || !m_Manager.GetPlayers().FindByAddress(message.sender) ||
        !body.Read(playerID) || !viewID.Read(body) || !body.Read(groupMask))
        return message.ReportUnhandled();
    RemoveBufferedRPCs(playerID, viewID, groupMask);
}
