// What a server accepts from its clients, and what it refuses.

#include <algorithm>
#include <random>

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Tests/Network/NetworkFixture.h"

static BitStream MakeDestroyCall(const NetworkViewID& viewID) {
    BitStream arguments;
    viewID.Write(arguments);
    return EncodeRemoteCall("__RPCNetworkDestroy", arguments, std::nullopt);
}

static BitStream MakeBufferedCall(size_t size, const NetworkViewID& viewID = NetworkViewID::Scene(1)) {
    BitStream arguments;
    viewID.Write(arguments);
    arguments.WriteBits(kRPCServer | kRPCBuffered, kRPCModeBits);
    arguments.WriteBytes(std::vector<uint8_t>(size));
    return EncodeRemoteCall("Greet", arguments, std::nullopt);
}

TEST_F(NetworkTest, OnlyOwnersSendStateButAnyPlayerDestroys) {
    StartServer();
    RawClient owner, other, noPlayer;
    EXPECT_EQ(owner.Join(), 1);
    EXPECT_EQ(other.Join(), 2);
    noPlayer.Connect();
    for (const NetworkViewID& viewID :
         {owner.GetOwnViewID(), Manager().AllocateViewID(), NetworkViewID::Scene(5)}) {
        SCOPED_TRACE(viewID.ToString());
        NetworkView& view = MakeView(viewID);
        other.Deliver(MakeState(viewID, {7, 7, 7}));
        EXPECT_EQ(GetPosition(view), Vector3f::zero);
        owner.Deliver(MakeState(viewID, {1, 2, 3}));
        EXPECT_EQ(GetPosition(view), (viewID == owner.GetOwnViewID() ? Vector3f{1, 2, 3} : Vector3f::zero));

        for (RawClient* sender : {&noPlayer, &other}) {
            sender->Deliver(MakeDestroyCall(viewID));
            GetDelayedCallManager().Update(kDelayedCallFrameEnd);
            EXPECT_EQ(!Manager().GetViews().ViewIDToNetworkView(viewID), sender == &other);
            EXPECT_EQ(owner.CountCalls(), sender == &other ? 1 : 0);
        }
    }
}

TEST_F(NetworkTest, LeavingPlayersLoseTheirHiddenObjectsToo) {
    StartServer();
    RawClient owner, other;
    const int32_t ownerID = owner.Join();
    other.Join();
    NetworkView &hero = MakeView(owner.GetOwnViewID()), &withoutID = MakeView({});
    hero.GetGameObject()->BecomeInactive(kDeactivate);
    DestroyPlayerObjects(ownerID);
    NetworkDestroy({});
    EXPECT_TRUE(hero.IsGone());
    EXPECT_FALSE(withoutID.IsGone());
    EXPECT_EQ(other.CountCalls(), 1);
}

TEST_F(NetworkTest, AnyPlayerRemovesBufferedCalls) {
    StartServer();
    RawClient player, noPlayer;
    player.Join();
    noPlayer.Connect();
    for (const uint32_t group : {0, 0, 1})
        Manager().GetCalls().SendRPCByMode("Greet", kRPCOthers | kRPCBuffered, {}, {{}, group, {}});
    BitStream removeGroup = MakeMessage(kRemoveRPCs, kNoPlayer);
    NetworkViewID().Write(removeGroup);
    removeGroup.Write(GetNetworkGroupBit(0));
    RawClient early, late;
    noPlayer.Deliver(removeGroup);
    early.Join();
    EXPECT_EQ(early.CountCalls(), 3);
    player.Deliver(removeGroup);
    late.Join();
    EXPECT_EQ(late.CountCalls(), 1);
}

TEST_F(NetworkTest, ServerRelaysACallFromOneClientToAnother) {
    StartServer();
    RegisterRPC("Greet", &NetworkView::ReceiveRPC);
    RawClient sender, target, bystander;
    sender.Join();
    const int32_t targetID = target.Join();
    bystander.Join();
    const auto makeCall = [](std::optional<int32_t> relayTo) {
        BitStream arguments;
        NetworkViewID::Scene(1).Write(arguments);
        arguments.WriteBits(kRPCOnePlayer, kRPCModeBits);
        arguments.WriteBit(relayTo.has_value());
        if (relayTo) arguments.Write(*relayTo);
        arguments.Write(1.5f);
        return EncodeRemoteCall("Greet", arguments, std::nullopt);
    };
    sender.Deliver(makeCall(targetID));
    EXPECT_TRUE(std::ranges::equal(target.WaitFor(kRemoteCallMessage).GetBytes(),
                                   makeCall(std::nullopt).GetBytes().subspan(1)));
    EXPECT_EQ(sender.CountCalls() + bystander.CountCalls(), 0);
}

TEST_F(NetworkTest, RefusedInstantiationsAreNeitherRelayedNorBuffered) {
    StartServer();
    constexpr uint32_t kPrefab = 1, kUnknownPrefab = 2;
    Manager().GetPrefabs()[{{kPrefab}}] = MakeView({}).GetGameObject();
    RawClient sender, other;
    sender.Join();
    other.Join();
    const auto makeCall = [](uint32_t prefab, float x, const std::vector<NetworkViewID>& viewIDs,
                             size_t cutBytes = 0) {
        BitStream arguments;
        for (const uint32_t word : {0u, prefab, 0u, 0u, 0u}) arguments.Write(word);
        arguments.Write(uint8_t{255});
        for (const float value : {x, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 1.0f}) arguments.Write(value);
        arguments.Write(static_cast<uint32_t>(viewIDs.size()));
        for (const NetworkViewID& viewID : viewIDs) viewID.Write(arguments);
        const BitStream cut(arguments.GetBytes().first(arguments.GetBytes().size() - cutBytes));
        return EncodeRemoteCall("__RPCNetworkInstantiate", cut, std::nullopt);
    };
    const auto countViews = [] {
        std::vector<Object*> views;
        return static_cast<int>(Object::FindAllDerivedObjects(NetworkView::kClassID, &views));
    };
    const NetworkViewID own = sender.GetOwnViewID();
    const struct {
        const char* name;
        BitStream call;
        int cloneCount;
    } cases[] = {
        {"a scene ID", makeCall(kPrefab, 0, {NetworkViewID::Scene(1)}), 0},
        {"another player's ID", makeCall(kPrefab, 0, {other.GetOwnViewID()}), 0},
        {"the unassigned ID", makeCall(kPrefab, 0, {NetworkViewID()}), 0},
        {"fewer IDs than views", makeCall(kPrefab, 0, {}), 0},
        {"more IDs than views", makeCall(kPrefab, 0, {own, own}), 0},
        {"cut in the ID", makeCall(kPrefab, 0, {own}, 1), 0},
        {"cut after the GUID", makeCall(kPrefab, 0, {own}, 35), 0},
        {"an unknown prefab", makeCall(kUnknownPrefab, 0, {own}), 0},
        {"an infinite position", makeCall(kPrefab, std::numeric_limits<float>::infinity(), {own}), 0},
        {"valid", makeCall(kPrefab, 0, {own}), 1},
    };
    for (const auto& [name, call, cloneCount] : cases) {
        SCOPED_TRACE(name);
        sender.Deliver(call);
        EXPECT_EQ(countViews(), 1 + cloneCount);
        EXPECT_EQ(other.CountCalls(), cloneCount);
    }
    RawClient late;
    late.Join();
    EXPECT_EQ(late.CountCalls(), 1);
}

TEST_F(NetworkTest, LatePlayersGetNoDestroyedObjects) {
    StartServer(8);
    RegisterRPC("Greet", &NetworkView::ReceiveRPC);
    RawClient player;
    player.Join();
    GameObject& prefab = *MakeView({}).GetGameObject();
    FindSibling<Transform>(MakeView({}))->SetParent(FindComponent<Transform>(prefab), false);
    Manager().GetPrefabs()[{{1}}] = &prefab;
    for (const bool isCarFirst : {false, true}) {
        Object* clone = NetworkInstantiate(&prefab, Vector3f::zero, Quaternionf::identity, 0);
        const Transform& root = *FindComponent<Transform>(*ObjectCast<GameObject>(clone));
        NetworkView& car = *FindSibling<NetworkView>(root);
        const NetworkView& wheel = *FindSibling<NetworkView>(*root.GetChild(0));
        // The car changes hands, and loses a wheel.
        car.SetViewID(Manager().AllocateViewID());
        FindSibling<Transform>(wheel)->SetParent(nullptr, true);
        // They get both first, then the call that destroys one, and the call in which that happened.
        for (const int callCount : {3, 0}) {
            const bool isCar = isCarFirst == (callCount == 3);
            const NetworkViewID viewID = (isCar ? car : wheel).GetViewID();
            NetworkDestroy(viewID);
            // A player who destroys an object in a call to it sends the call last.
            player.Deliver(MakeBufferedCall(1, viewID));
            RawClient late;
            late.Join();
            EXPECT_EQ(late.CountCalls(), callCount) << isCarFirst;
        }
    }
}

TEST_F(NetworkTest, ClientsCannotSendWhatServersAndServicesSend) {
    StartServer();
    Manager().GetHelpers().SetUseProxy(true);
    Manager().GetHelpers().SetProxyAddress({ParseHost("10.1.2.3"), 10736});
    RawClient client;
    client.Join();
    const SystemAddress victim = {ParseHost("10.9.9.9"), 1000};
    client.Deliver(MakeMessage(kClientInit, kNetworkProtocolVersion));  // a second time
    client.Deliver(MakeMessage(kProxiedMessage, victim, uint8_t{kClientInit}, kNetworkProtocolVersion));
    client.Deliver(MakeMessage(kServerInit, 1, 0, 5, 50, 1, 9));
    client.Deliver(MakeMessage(kProxyServerInit, 1, uint16_t{99}));
    client.Deliver(MakeMessage(kMasterServerRedirect, victim, victim));
    client.Deliver(MakeMessage(kHostRowID, 5));
    client.Deliver(MakeMessage(kNATConnectTo, victim));
    EXPECT_EQ(Manager().GetPlayers().GetRecords().size(), 1u);
    EXPECT_EQ(Manager().GetOwnPlayerID(), 0);
    EXPECT_EQ(Manager().GetHelpers().GetProxyAddress().host, ParseHost("10.1.2.3"));
    EXPECT_EQ(Manager().GetPublishedAddress(kProxiedServerPlayer).port, 0);
    EXPECT_NE(GetMasterServerInterface().GetAddress(), victim);
}

TEST_F(NetworkTest, ConnectionsThatSendNoClientInitLoseTheirPlace) {
    StartServer(2);
    RawClient silent, waiting, next;
    silent.Connect();
    waiting.Connect();
    // It is not the client's fault when the server does not look.
    Manager().SetMessageQueueRunning(false);
    waiting.Send(MakeMessage(kClientInit, kNetworkProtocolVersion));
    ASSERT_TRUE(WaitForPacketCount(Manager().GetPeer(), 1));
    AdvanceNetworkTime(10000);
    RunNetworkFrame();
    Manager().SetMessageQueueRunning(true);
    silent.WaitFor(kDisconnectionNotification);
    waiting.WaitFor(kServerInit);
    EXPECT_EQ(next.Join(), 2);
}

TEST_F(NetworkTest, WaitingMessagesOfAPlayerWhoIsThrownOutAreDropped) {
    StartServer();
    RawClient cheat;
    const int32_t playerID = cheat.Join();
    NetworkView& view = MakeView(cheat.GetOwnViewID());
    cheat.Send(MakeState(view.GetViewID(), {1, 2, 3}));
    ASSERT_TRUE(WaitForPacketCount(Manager().GetPeer(), 1));
    Manager().CloseConnection(playerID, true);
    EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 1");
    EXPECT_EQ(GetPosition(view), Vector3f::zero);
}

static constexpr size_t kMegabyte = 1 << 20;

TEST_F(NetworkTest, PlayersWhoUseUpMemoryAreThrownOut) {
    using Abuse = void (*)(RawClient&);
    const Abuse bufferCalls = [](RawClient& client) {
        for (int i = 0; i < 20; ++i) client.Send(MakeBufferedCall(kMegabyte));
    };
    const Abuse requestViewIDs = [](RawClient& client) {
        for (int i = 0; i < ViewIDAllocator::kMaxBatchesPerPlayer; ++i)
            Manager().GetViewIDs().AllocateBatch(1);
        client.Send(EncodeRemoteCall("__RPCRequestViewIDBatch", {}, std::nullopt));
    };
    const Abuse acknowledgeTooLittle = [](RawClient& client) {
        const std::vector<uint8_t> message(7 * kMegabyte, kStateUpdate);
        for (int i = 0; i < 10; ++i)
            Manager().GetPeer().Send(message, client.GetAddress(), Delivery::kReliable);
    };
    RegisterRPC("Greet", &NetworkView::ReceiveRPC);
    for (const Abuse abuse : {bufferCalls, requestViewIDs, acknowledgeTooLittle}) {
        Restart();
        StartServer();
        MakeView(NetworkViewID::Scene(1));
        RawClient client;
        client.Join();
        abuse(client);
        EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 1");
        RawClient late;
        late.Join();
        EXPECT_EQ(late.CountCalls(), 0);
    }
}

// Late players are sent all buffered calls at once, and thrown out if too much of it waits.
TEST_F(NetworkTest, WhoLeavesAndComesBackToBufferCallsHarmsNobodyElse) {
    StartServer();
    RegisterRPC("Greet", &NetworkView::ReceiveRPC);
    MakeView(NetworkViewID::Scene(1));
    constexpr int kHonestCallCount = 5000;
    RawClient honest;
    const int32_t honestID = honest.Join();
    for (int i = 0; i < kHonestCallCount; ++i) honest.Send(MakeBufferedCall(100));
    for (int visit = 0; visit < 6; ++visit) {
        RawClient visitor;
        visitor.Join();
        for (int i = 0; i < 7; ++i) visitor.Deliver(MakeBufferedCall(kMegabyte));
    }
    RawClient late;
    const int32_t lateID = late.Join();
    EXPECT_GE(late.CountCalls(), kHonestCallCount);
    for (const int32_t playerID : {honestID, lateID})
        EXPECT_NE(Manager().GetPlayers().Find(playerID), nullptr) << playerID;
}

TEST_F(NetworkTest, ConnectionLimitCanBeRaisedAndStaysInRange) {
    for (const auto& [atStart, later] : {std::pair(1, 4), std::pair(INT32_MAX, INT32_MAX)}) {
        SCOPED_TRACE(atStart);
        Restart();
        StartServer(atStart);
        Manager().SetMaxConnections(-1);
        EXPECT_EQ(Manager().GetMaxConnections(), 0);
        Manager().SetMaxConnections(later);
        RawClient players[4];
        for (int i = 0; i < 4; ++i) EXPECT_EQ(players[i].Join(), i + 1);
    }
}

TEST_F(NetworkTest, FloodNeitherFillsTheLogNorDelaysOtherPlayers) {
    StartServer();
    RawClient flooder, honest;
    flooder.Join();
    honest.Join();
    NetworkView& view = MakeView(honest.GetOwnViewID());
    constexpr size_t kFloodCount = 3000;
    BitStream junk = MakeMessage(kStateUpdate);
    NetworkViewID::Scene(999).Write(junk);
    for (size_t i = 0; i < kFloodCount; ++i) flooder.Send(junk);
    ASSERT_TRUE(WaitForPacketCount(Manager().GetPeer(), kFloodCount));
    honest.Send(MakeState(view.GetViewID(), {1, 2, 3}));
    ASSERT_TRUE(WaitForPacketCount(Manager().GetPeer(), kFloodCount + 1));

    testing::internal::CaptureStdout();
    // A frame handles one packet at the least.
    for (int frame = 0; frame < 2; ++frame) RunNetworkFrame();
    const Vector3f position = GetPosition(view);
    RunFramesUntil([] { return Manager().GetPeer().GetReceiveQueue().GetCount() == 0; });
    AdvanceNetworkTime(1000);
    RunNetworkFrame();
    const std::string log = testing::internal::GetCapturedStdout();
    EXPECT_EQ(position, (Vector3f{1, 2, 3}));
    EXPECT_LT(static_cast<size_t>(std::ranges::count(log, '\n')), kFloodCount / 4);
    EXPECT_NE(log.find("were suppressed"), std::string::npos);
}

// Messages of all kinds, with some bits wrong, cut or added.
TEST_F(NetworkTest, SurvivesDamagedMessages) {
    StartServer();
    RawClient client;
    client.Join();
    MakeView(client.GetOwnViewID());
    MakeView(NetworkViewID::Scene(1));
    BitStream instantiate;
    for (uint32_t i = 0; i < 20; ++i) instantiate.Write(i);
    std::vector<BitStream> messages = {
        MakeState(client.GetOwnViewID(), {1, 2, 3}),
        MakeDestroyCall(NetworkViewID::Allocated(9999)),
        EncodeRemoteCall("__RPCNetworkInstantiate", instantiate, 5),
        EncodeRemoteCall("__RPCRequestViewIDBatch", {}, std::nullopt),
        EncodeRemoteCall("__RPCReceiveViewIDBatch", instantiate, 7),
    };
    for (int messageID = kRemoteCallMessage; messageID < 256; ++messageID) {
        BitStream& message = messages.emplace_back();
        message.Write(static_cast<uint8_t>(messageID));
        for (uint32_t i = 0; i < 8; ++i) message.Write(i * 0x01010101);
    }
    std::mt19937 random(20090617);
    for (int i = 0; i < 4000; ++i) {
        const BitStream& message = messages[random() % messages.size()];
        std::vector<uint8_t> bytes(message.GetBytes().begin(), message.GetBytes().end());
        for (uint32_t flips = random() % 4; flips > 0; --flips)
            bytes[random() % bytes.size()] ^= static_cast<uint8_t>(1u << random() % 8);
        if (random() % 3 == 0) bytes.resize(1 + random() % (bytes.size() + 10));
        client.Send(BitStream(bytes));
        if (i % 100 == 0) Manager().NetworkUpdate();
    }
    // Its state arrives behind all the rest.
    NetworkView& marker = MakeView(NetworkViewID::Allocated(client.GetOwnViewID().m_ID + 27));
    client.Send(MakeState(marker.GetViewID(), {4, 5, 6}));
    EXPECT_TRUE(RunFramesUntil([&] { return GetPosition(marker) == Vector3f{4, 5, 6}; }));
    EXPECT_TRUE(Manager().IsServer());
    RawClient next;
    EXPECT_GT(next.Join(), 1);
}
