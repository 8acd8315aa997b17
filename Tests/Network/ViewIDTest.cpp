#include <gtest/gtest.h>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/ViewIDAllocator.h"

TEST(NetworkViewID, UsesTheShortestEncoding) {
    const auto scene = [](int32_t prefix, uint32_t id) { return NetworkViewID{prefix, id, kSceneViewID}; };
    const struct {
        NetworkViewID viewID;
        size_t bitCount;
    } cases[] = {
        {NetworkViewID(), 16},
        {NetworkViewID::Allocated(16383), 16},
        {NetworkViewID::Allocated(16384), 32},
        {NetworkViewID::Allocated(0x1FFFFFFF), 32},
        {NetworkViewID::Allocated(0x20000000), 0},
        {scene(15, 1023), 16},
        {scene(16, 1023), 32},
        {scene(15, 1024), 32},
        {scene(32767, 16383), 32},
        {scene(0, 16384), 0},
        {scene(-1, 1), 0},
    };
    for (const auto& [viewID, bitCount] : cases) {
        SCOPED_TRACE(viewID.ToString());
        BitStream stream;
        viewID.Write(stream);
        EXPECT_EQ(stream.GetBitCount(), bitCount);
        NetworkViewID read = scene(3, 3);
        EXPECT_EQ(read.Read(stream), bitCount != 0);
        EXPECT_EQ(read, bitCount != 0 ? viewID : NetworkViewID());
    }
    BitStream half;
    half.Write(uint16_t{0xFFFF});
    NetworkViewID read;
    EXPECT_FALSE(read.Read(half));
}

TEST(ViewIDAllocator, PeersAllocateDisjointIDs) {
    ViewIDAllocator server;
    server.Initialize(50, 100, 0, -1);
    server.FeedAvailableBatch(server.AllocateBatch(0));
    // 49 are free: two batches more make enough.
    ASSERT_EQ(server.BatchesToRequest(), 2);
    for (int i = 0; i < 2; ++i) server.FeedAvailableBatch(server.AllocateBatch(0));
    EXPECT_EQ(server.BatchesToRequest(), 0);
    EXPECT_EQ(server.AllocateViewID(), NetworkViewID::Allocated(1));
    EXPECT_EQ(server.AllocateViewID(), NetworkViewID::Allocated(2));

    ViewIDAllocator client;
    client.Initialize(50, 100, 0, 7);
    const int32_t batch = server.AllocateBatch(7);
    ASSERT_TRUE(client.AddBatch(batch));
    for (uint32_t i = 0; i < 50; ++i) {
        const NetworkViewID viewID = client.AllocateViewID();
        EXPECT_EQ(viewID, NetworkViewID::Allocated(150 + i));
        EXPECT_EQ(client.FindOwner(viewID), 7);
        EXPECT_EQ(server.FindOwner(viewID), 7);
    }
    EXPECT_FALSE(client.AllocateViewID().IsAssigned());
    EXPECT_EQ(client.BatchesToRequest(), 2);
    client.AddRequestedBatches(1);
    EXPECT_EQ(client.BatchesToRequest(), 1);

    EXPECT_EQ(client.FindOwner(NetworkViewID::Allocated(1)), 0);
    EXPECT_EQ(client.FindOwner(NetworkViewID::Scene(170)), 0);
    EXPECT_EQ(server.FindOwner(NetworkViewID::Allocated(200)), -1);
    // Batches that are out of range.
    for (const int32_t impossible : {-1, 1 << 29, 0x7FFFFFFF}) EXPECT_FALSE(client.AddBatch(impossible));
}
