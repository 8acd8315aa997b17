#include "Tests/Network/NetworkFixture.h"

#include <algorithm>
#include <deque>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Network/Kit/NetworkInterfaces.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkMessage.h"

namespace {

std::deque<std::string> s_Events;
std::optional<int32_t> s_ServerPlayer;

// Receives the messages that scripts would.
class EventRecorder : public Component {
    ENGINE_CLASS(EventRecorder, Component, 150)

    using Component::Component;
    template <const MessageIdentifier* kMessage>
    void Record(int32_t value) {
        s_Events.push_back(kMessage->name + (" " + std::to_string(value)));
    }
    void RecordServerPlayer(int32_t player) { s_ServerPlayer = player; }
};
IMPLEMENT_ENGINE_CLASS(EventRecorder)

template <const MessageIdentifier*... kMessages>
void RecordMessages() {
    (AddMessageHandler<EventRecorder, &EventRecorder::Record<kMessages>>(*kMessages), ...);
    AddMessageHandler<EventRecorder, &EventRecorder::RecordServerPlayer>(kOnServerInitialized);
}

const TestMessageHandlers s_Handlers(&RecordMessages<&kOnPlayerDisconnected, &kOnDisconnectedFromServer,
                                                     &kOnFailedToConnect, &kOnFailedToConnectToMasterServer>);

}  // namespace

void NetworkTest::SetUpTestSuite() {
    EngineTest::SetUpTestSuite();
    if (GetNetworkManagerPtr()) return;
    for (int slot : {kNetworkManagerSlot, kMasterServerInterfaceSlot}) {
        ManagerContext& context = AccessManagerContext();
        context.m_Managers[slot] =
            static_cast<GameManager*>(ObjectFactory(context.m_ManagerClassIDs[slot], 0, kCreateRegistered));
    }
    NetworkManager::InitializeClass();
}

void NetworkTest::SetUp() {
    s_Events.clear();
    s_ServerPlayer.reset();
    SimulateInterfaceHosts({ParseHost("127.0.0.1"), ParseHost(kPrivateHost)});
    CreateGameObject("Scripts", {"Transform"})->AttachComponent(*NewObject<EventRecorder>());
}

void NetworkTest::TearDown() {
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    // Parents take their children with them.
    const DestructionScope scope;
    for (Object* gameObject : gameObjects) DestroyObjectNow(gameObject);
    Manager().Cleanup();
    GetMasterServerInterface().Shutdown();
}

void NetworkTest::Restart() {
    TearDown();
    SetUp();
}

void NetworkTest::StartServer(int32_t connections) {
    ASSERT_EQ(Manager().InitializeServer(connections, 0), 0);
}

SystemAddress NetworkTest::GetServerAddress() {
    return GetAddressOf(Manager().GetPeer());
}

NetworkView& NetworkTest::MakeView(const NetworkViewID& viewID) {
    GameObject& gameObject = *CreateGameObject("Thing", {"Transform", "NetworkView"});
    NetworkView& view = *FindComponent<NetworkView>(gameObject);
    view.SetObserved(FindComponent<Transform>(gameObject));
    view.SetViewID(viewID);
    return view;
}

Vector3f NetworkTest::GetPosition(const NetworkView& view) {
    return FindSibling<Transform>(view)->GetLocalPosition();
}

std::string NetworkTest::WaitForEvent() {
    if (!RunFramesUntil(&HasEvent)) return "no event";
    const std::string event = s_Events.front();
    s_Events.pop_front();
    return event;
}

bool NetworkTest::HasEvent() {
    return !s_Events.empty();
}

std::optional<int32_t> NetworkTest::WaitForServerInitialized() {
    RunFramesUntil([] { return s_ServerPlayer.has_value(); });
    return s_ServerPlayer;
}

void RunNetworkFrame() {
    GetNetworkManager().NetworkUpdate();
    GetMasterServerInterface().Update();
}

BitStream MakeState(const NetworkViewID& viewID, const Vector3f& position) {
    BitStream message = MakeMessage(kTimeStamp, GetNetworkTime(), uint8_t{kInitialState});
    viewID.Write(message);
    BitstreamPacker::Record record;
    BitstreamPacker packer(message, record, {}, false);
    Vector3f localPosition = position, scale = Vector3f::one;
    Quaternionf rotation = Quaternionf::identity;
    packer.Serialize(localPosition, 0);
    packer.Serialize(rotation, 0);
    packer.Serialize(scale, 0);
    return message;
}

void RawPeer::Send(const BitStream& message) {
    EXPECT_TRUE(peer.Send(message.GetBytes(), partner, Delivery::kReliable));
}

void RawPeer::Deliver(const BitStream& message) {
    const NetworkPeer& game = GetNetworkManager().GetPeer();
    const auto isIdle = [&] { return game.GetReceiveQueue().GetCount() == 0; };
    EXPECT_TRUE(RunFramesUntil(isIdle));
    Send(message);
    EXPECT_TRUE(WaitForPacketCount(game, 1) && RunFramesUntil(isIdle));
}

BitStream RawPeer::WaitFor(uint8_t messageID) {
    BitStream body;
    const bool hasArrived = RunFramesUntil([&] {
        while (const std::optional<NetworkPacket> packet = peer.Receive()) {
            const NetworkMessage message(packet->data, packet->sender);
            if (message.id != messageID) continue;
            body = message.ReadBody();
            partner = message.sender;
            return true;
        }
        return false;
    });
    EXPECT_TRUE(hasArrived) << "no message " << int{messageID};
    return body;
}

void RawClient::Connect() {
    const NetworkPeer& server = GetNetworkManager().GetPeer();
    EXPECT_TRUE(peer.Start(1, 0, 1) && peer.Connect(GetAddressOf(server), server.GetIncomingPassword()));
    WaitFor(kConnectionAccepted);
    // The server's event is queued before the acceptance leaves.
    EXPECT_TRUE(RunFramesUntil([&] { return server.GetReceiveQueue().GetCount() == 0; }));
}

int32_t RawClient::Join() {
    Connect();
    Send(MakeMessage(kClientInit, kNetworkProtocolVersion));
    BitStream init = WaitFor(kServerInit);
    uint32_t version = 0, batch = 0;
    int32_t serverID = -1, ownID = -1, batchSize = 0, batchCount = 0;
    EXPECT_TRUE(init.Read(version) && init.Read(serverID) && init.Read(ownID) && init.Read(batchSize) &&
                init.Read(batchCount) && init.Read(batch));
    EXPECT_EQ(serverID, 0);
    m_FirstViewID = batch * static_cast<uint32_t>(batchSize);
    return ownID;
}

int RawClient::CountCalls() {
    const BitStream end = EncodeRemoteCall("End", {}, std::nullopt);
    GetNetworkManager().GetPeer().Send(end.GetBytes(), GetAddress(), Delivery::kReliable);
    int count = 0;
    for (;; ++count) {
        const BitStream call = WaitFor(kRemoteCallMessage);
        if (call.GetBitCount() == 0 || std::ranges::equal(call.GetBytes(), end.GetBytes().subspan(1)))
            return count;
    }
}

RawServer::RawServer() {
    constexpr int kConnections = 4;
    EXPECT_TRUE(peer.Start(kConnections, 0, 1));
    peer.SetMaxIncomingConnections(kConnections);
}
