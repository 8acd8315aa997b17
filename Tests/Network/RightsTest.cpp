// What a server takes from its clients, and what it refuses.

#include <algorithm>
#include <random>

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Tests/Network/NetworkFixture.h"

static BitStream MakeState(const NetworkViewID& viewID, const Vector3f& position) {
    BitStream message;
    message.Write(uint8_t{kTimeStamp});
    message.Write(GetNetworkTime());
    message.Write(uint8_t{kInitialState});
    viewID.Write(message);
    BitstreamPacker::Record record;
    BitstreamPacker packer(message, record, {}, false);
    Vector3f place = position, scale = Vector3f::one;
    Quaternionf turn = Quaternionf::identity;
    packer.Serialize(place, 0);
    packer.Serialize(turn, 0);
    packer.Serialize(scale, 0);
    return message;
}

static BitStream MakeDestroyCall(const NetworkViewID& viewID) {
    BitStream arguments;
    viewID.Write(arguments);
    return EncodeRemoteCall("__RPCNetworkDestroy", arguments, std::nullopt);
}

static Vector3f GetPlace(const NetworkView& view) {
    return FindSibling<Transform>(view)->GetLocalPosition();
}

// Whatever was sent before it has been handled when this comes back.
static void Synchronize(Stranger& client) {
    client.Send(EncodeRemoteCall("__RPCRequestViewIDBatch", {}, std::nullopt));
    client.WaitFor(kRemoteCallMessage);
}

TEST_F(NetworkTest, ClientsRuleTheirOwnObjectsOnly) {
    StartServer();
    Stranger owner, other;
    EXPECT_EQ(owner.Join(), 1);
    EXPECT_EQ(other.Join(), 2);
    NetworkView& view = MakeView(owner.GetOwnViewID());
    NetworkView& serversView = MakeView(Manager().AllocateViewID());
    NetworkView& sceneView = MakeView(NetworkViewID::Scene(5));

    for (NetworkView* target : {&view, &serversView, &sceneView}) {
        other.Send(MakeState(target->GetViewID(), {7, 7, 7}));
        other.Send(MakeDestroyCall(target->GetViewID()));
    }
    Synchronize(other);
    GetDelayedCallManager().Update(-1);
    ASSERT_EQ(Manager().ViewIDToNetworkView(owner.GetOwnViewID()), &view);
    for (const NetworkView* target : {&view, &serversView, &sceneView})
        EXPECT_EQ(GetPlace(*target), Vector3f::zero);

    owner.Send(MakeState(view.GetViewID(), {1, 2, 3}));
    Synchronize(owner);
    EXPECT_EQ(GetPlace(view), (Vector3f{1, 2, 3}));
    // No number, no place.
    owner.Send(MakeState(view.GetViewID(), {1, std::numeric_limits<float>::quiet_NaN(), 3}));
    Synchronize(owner);
    EXPECT_EQ(GetPlace(view), (Vector3f{1, 2, 3}));

    const NetworkViewID viewID = view.GetViewID();
    owner.Send(MakeDestroyCall(viewID));
    Synchronize(owner);
    GetDelayedCallManager().Update(-1);
    EXPECT_EQ(Manager().ViewIDToNetworkView(viewID), nullptr);
    // The other one is told.
    other.WaitFor(kRemoteCallMessage);
}

TEST_F(NetworkTest, ClientsTakeBackTheirOwnCallsOnly) {
    StartServer();
    Stranger first, second;
    first.Join();
    second.Join();
    const auto buffer = [](int32_t sender, const NetworkViewID& viewID) {
        RemoteCall call;
        call.name = "Greet";
        call.sender = GetNetworkManager().FindPlayerAddress(sender);
        GetNetworkManager().RelayAndBufferRPC(call, kRPCBuffered, viewID, 0);
    };
    buffer(1, {});
    buffer(2, {});
    buffer(2, first.GetOwnViewID());
    BitStream removeAll;
    removeAll.Write(uint8_t{kRemoveRPCs});
    removeAll.Write(kNoPlayer);
    NetworkViewID().Write(removeAll);
    removeAll.Write(kAllNetworkGroups);
    first.Send(removeAll);
    Synchronize(first);
    // Of three, only the second player's own call is left for those who come later.
    Stranger late;
    late.Join();
    late.Send(EncodeRemoteCall("__RPCRequestViewIDBatch", {}, std::nullopt));
    int greetings = 0;
    const BitStream greeting = EncodeRemoteCall("Greet", {}, std::nullopt);
    while (std::ranges::equal(late.WaitFor(kRemoteCallMessage).GetBytes(), greeting.GetBytes().subspan(1)))
        ++greetings;
    EXPECT_EQ(greetings, 1);
}

// None of this may come from a client.
TEST_F(NetworkTest, ClientsCannotPassForSomebodyElse) {
    StartServer();
    Manager().SetUseProxy(true);
    Manager().SetProxyAddress({ParseHost("10.1.2.3"), 10736});
    Stranger client;
    client.Join();
    const SystemAddress victim = {ParseHost("10.9.9.9"), 1000};
    const auto message = [](uint8_t messageID, auto... values) {
        BitStream stream;
        stream.Write(messageID);
        (stream.Write(values), ...);
        return stream;
    };
    client.Send(message(kClientInit, kNetworkProtocolVersion));  // once more
    client.Send(message(kProxiedMessage, victim, uint8_t{kClientInit}, kNetworkProtocolVersion));
    client.Send(message(kServerInit, 1, 0, 5, 50, 1, 9));
    client.Send(message(kProxyServerInit, 1, uint16_t{99}));
    client.Send(message(kMasterServerRedirect, victim, victim));
    client.Send(message(kHostRowID, 5));
    client.Send(message(kNATConnectTo, victim));
    Synchronize(client);
    EXPECT_EQ(Manager().GetPlayers().GetRecords().size(), 1u);
    EXPECT_EQ(Manager().GetOwnPlayerID(), 0);
    EXPECT_EQ(Manager().GetProxyAddress().host, ParseHost("10.1.2.3"));
    EXPECT_EQ(Manager().GetPublishedAddress(kProxiedServerPlayer).port, 0);
    EXPECT_NE(GetMasterServerInterface().GetAddress(), victim);
}

// Messages of all kinds, with some bits wrong, cut or added.
TEST_F(NetworkTest, LivesThroughDamagedMessages) {
    StartServer();
    Stranger client;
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
    Synchronize(client);
    EXPECT_TRUE(Manager().IsServer());
    Stranger next;
    EXPECT_GT(next.Join(), 1);
}
