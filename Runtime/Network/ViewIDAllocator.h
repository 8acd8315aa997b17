#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Network/NetworkPlayerTable.h"
#include "Runtime/Network/NetworkViewID.h"

// Allocates view IDs that are unique among all peers. The server assigns them in batches: batch b starts at
// ID b times the batch size.
class ViewIDAllocator {
 public:
    static constexpr int32_t kDefaultBatchSize = 50;
    static constexpr int32_t kDefaultMinimum = 100;
    // 800,000 IDs. Those that a message can hold are to suffice for all players.
    static constexpr int32_t kMaxBatchesPerPlayer = 1 << 14;

    void Initialize(int32_t batchSize, int32_t minimum, int32_t serverPlayerID, int32_t ownPlayerID);

    // On the server: returns the number of a new batch that the player owns.
    int32_t AllocateBatch(int32_t playerID);
    int32_t CountBatches(int32_t playerID) const;
    // On the server: makes the IDs of one of its own batches available.
    void FeedAvailableBatch(int32_t batch);
    // On a client: adds a received batch. Returns false when no message could encode its IDs.
    bool AddBatch(int32_t batch);
    // The number of batches missing for the minimum of free IDs, counting those already requested.
    int32_t BatchesToRequest() const;

    // Returns the unassigned ID when none is left.
    NetworkViewID AllocateViewID();
    // Returns kNoPlayer for a batch that was never allocated.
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
    int32_t m_BatchSize = kDefaultBatchSize;
    int32_t m_MinimumAvailable = kDefaultMinimum;
    int32_t m_RequestedBatches = 0;
    int32_t m_OwnPlayerID = kNoPlayer;
    int32_t m_ServerPlayerID = kServerPlayer;
};
