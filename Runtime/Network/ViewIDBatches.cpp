// The network manager's part in allocating view IDs: clients get batches of them from their server in
// advance.

#include <algorithm>

#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkReport.h"

static constexpr const char* kBatchRequestCall = "__RPCRequestViewIDBatch";
static constexpr const char* kBatchCall = "__RPCReceiveViewIDBatch";

void NetworkManager::SetMinimumAllocatableViewIDs(int32_t count) {
    // The server allocates this many IDs for every player who joins, and sends their batches in one message.
    constexpr int32_t kLargestMinimum = 100000;
    m_MinimumAllocatable = std::clamp(count, 0, kLargestMinimum);
    m_ViewIDs.SetMinimumAvailable(m_MinimumAllocatable);
}

NetworkViewID NetworkManager::AllocateViewID() {
    const int32_t missing = m_ViewIDs.BatchesToRequest();
    for (int32_t i = 0; i < missing && IsServer(); ++i)
        m_ViewIDs.FeedAvailableBatch(m_ViewIDs.AllocateBatch(m_OwnPlayerID));
    for (int32_t i = 0; i < missing && IsClient(); ++i) {
        m_ViewIDs.AddRequestedBatches(1);
        if (!SendToServer(EncodeRemoteCall(kBatchRequestCall, {}, std::nullopt).GetBytes(),
                          Delivery::kReliable))
            NetworkFailure("Failed to request view id batch");
    }
    const NetworkViewID viewID = m_ViewIDs.AllocateViewID();
    if (viewID.IsAssigned()) {
        NetworkLog(nullptr, "Allocating view ID %s.\n", viewID.ToString().c_str());
    } else {
        NetworkFailure(
            "Failed to allocate view id because no NetworkView's were available to allocate from. You should increase the minimum client NetworkViewID count.");
    }
    return viewID;
}

static void HandleBatchRequest(RemoteCall& request) {
    NetworkManager& manager = GetNetworkManager();
    const NetworkPlayerRecord* player =
        manager.IsServer() ? manager.GetPlayers().FindByAddress(request.sender) : nullptr;
    if (!player) {
        NetworkError(nullptr, "Failed to send RPC batch to because he is not in the player list!");
        return;
    }
    if (manager.GetViewIDs().CountBatches(player->playerID) >= ViewIDAllocator::kMaxBatchesPerPlayer) {
        manager.ThrowOut(player->playerID, "it has asked for too many view IDs");
        return;
    }
    BitStream arguments;
    arguments.Write(manager.GetViewIDs().AllocateBatch(player->playerID));
    if (!manager.SendToPlayer(*player, EncodeRemoteCall(kBatchCall, arguments, std::nullopt).GetBytes(),
                              Delivery::kReliable))
        NetworkError(nullptr, "Failed to send RPC batch to client!");
}

static void HandleBatch(RemoteCall& answer) {
    NetworkManager& manager = GetNetworkManager();
    int32_t batch = 0;
    if (manager.IsClient() && answer.sender == manager.GetServerAddress() && answer.arguments.Read(batch) &&
        manager.GetViewIDs().AddBatch(batch)) {
        manager.GetViewIDs().AddRequestedBatches(-1);
    } else {
        NetworkError(nullptr, "Failed receiving RPC batch index");
    }
}

void NetworkManager::RegisterViewIDCalls() {
    RegisterRPC(kBatchRequestCall, &HandleBatchRequest);
    RegisterRPC(kBatchCall, &HandleBatch);
}

bool NetworkManager::CheckWritable(const NetworkViewID& viewID, const char* messageName) {
    if (viewID.IsWritable()) return true;
    NetworkError(nullptr, "Couldn't send '%s' because the view ID '%s' is out of range for a message.",
                 messageName, viewID.ToString().c_str());
    return false;
}
