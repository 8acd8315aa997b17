#include "Tests/Network/NetworkFixture.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/GameObjectUtility.h"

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

void NetworkTest::TearDown() {
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    for (Object* gameObject : gameObjects) DestroyObjectNow(gameObject);
    Manager().Cleanup();
}

void NetworkTest::StartServer() {
    ASSERT_EQ(Manager().InitializeServer(4, 0), 0);
}

SystemAddress NetworkTest::GetServerAddress() {
    return GetAddressOf(GetNetworkManager().GetPeer());
}

NetworkView& NetworkTest::MakeView(const NetworkViewID& viewID) {
    GameObject& gameObject = *CreateGameObject("Thing", {"Transform", "NetworkView"});
    NetworkView& view = *FindComponent<NetworkView>(gameObject);
    view.SetObserved(FindComponent<Transform>(gameObject));
    view.SetViewID(viewID);
    return view;
}

int32_t Stranger::Join() {
    const SystemAddress server = GetAddressOf(GetNetworkManager().GetPeer());
    EXPECT_TRUE(peer.Start(1, 0, 1) && peer.Connect(server, ""));
    WaitFor(kConnectionAccepted);
    BitStream hello;
    hello.Write(uint8_t{kClientInit});
    hello.Write(kNetworkProtocolVersion);
    Send(hello);
    BitStream greeting = WaitFor(kServerInit);
    uint32_t version = 0, batch = 0;
    int32_t serverID = -1, ownID = -1, batchSize = 0, batchCount = 0;
    EXPECT_TRUE(greeting.Read(version) && greeting.Read(serverID) && greeting.Read(ownID) &&
                greeting.Read(batchSize) && greeting.Read(batchCount) && greeting.Read(batch));
    EXPECT_EQ(serverID, 0);
    m_FirstViewID = batch * static_cast<uint32_t>(batchSize);
    return ownID;
}

void Stranger::Send(const BitStream& message) {
    peer.Send(message.GetBytes(), GetAddressOf(GetNetworkManager().GetPeer()), Delivery::kReliable);
}

BitStream Stranger::WaitFor(uint8_t messageID) {
    BitStream message;
    const bool hasCome = WaitUntil([&] {
        GetNetworkManager().NetworkUpdate();
        while (const std::optional<NetworkPacket> packet = peer.Receive()) {
            const size_t start = packet->data.front() == kTimeStamp ? 5 : 0;
            if (packet->data[start] != messageID) continue;
            message = BitStream(std::span(packet->data).subspan(start + 1));
            return true;
        }
        return false;
    });
    EXPECT_TRUE(hasCome) << "no message " << int{messageID};
    return message;
}
