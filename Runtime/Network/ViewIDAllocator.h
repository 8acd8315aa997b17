#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Network/NetworkViewID.h"

// Hands out view IDs that no other peer hands out. The server gives them away in batches: batch b holds the
// IDs from b times the batch size on.
class ViewIDAllocator {
 public:
    void Initialize(int32_t batchSize, int32_t minimum, int32_t serverPlayerID, int32_t ownPlayerID);

    // On the server: the number of a new batch that belongs to the player.
    int32_t AllocateBatch(int32_t playerID);
    // The server's own batches, and those that a client has got from it.
    void FeedAvailableBatch(int32_t batch);
    // False for a batch whose IDs no message could hold.
    bool AddBatch(int32_t batch);
    // How many more are needed for the minimum of free IDs, those on their way counted in.
    int32_t BatchesToRequest() const;

    // Unassigned when there is none left.
    NetworkViewID AllocateViewID();
    // The player ID; -1 when the batch belongs to nobody.
    int32_t FindOwner(const NetworkViewID& viewID) const;

    int32_t GetBatchSize() const { return m_BatchSize; }
    void SetMinimumAvailable(int32_t minimum) { m_MinimumAvailable = minimum; }
    void AddRequestedBatches(int32_t count) { m_RequestedBatches += count; }

 private:
    struct Range {
        int32_t nextID;
        int32_t count;
    };

    // On the server, by batch number.
    std::vector<int32_t> m_BatchOwners;
    // On a client.
    std::vector<int32_t> m_ReceivedBatches;
    std::vector<Range> m_Available;
    int32_t m_BatchSize = 50;
    int32_t m_MinimumAvailable = 100;
    int32_t m_RequestedBatches = 0;
    int32_t m_OwnPlayerID = -1;
    int32_t m_ServerPlayerID = 0;
};
