#include <functional>

#include "Runtime/BaseClasses/CloneObject.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/StateSerializer.h"
#include "Tests/Animation/AnimationFixture.h"
#include "Tests/Network/NetworkFixture.h"

namespace {
// A client that follows the state of one transform.
class Watcher : public RawClient {
 public:
    // Returns the position in the next message with this ID.
    Vector3f WaitForPosition(uint8_t messageID) {
        BitStream message = WaitFor(messageID);
        NetworkViewID viewID;
        EXPECT_TRUE(viewID.Read(message));
        if (messageID == kInitialState) m_Last.clear();
        BitstreamPacker::Record record;
        BitstreamPacker packer(message, record, m_Last, true);
        Vector3f position, scale;
        Quaternionf rotation;
        packer.Serialize(position, 0);
        packer.Serialize(rotation, 0);
        packer.Serialize(scale, 0);
        EXPECT_TRUE(packer.IsOk());
        m_Last = record;
        return position;
    }

 private:
    BitstreamPacker::Record m_Last;
};

class BodyStateTest : public NetworkTest {
 protected:
    void SetUp() override {
        NetworkTest::SetUp();
        m_Physics = NewObject<PhysicsManager>();
        AccessManagerContext().m_Managers[kPhysicsManagerSlot] = m_Physics;
        m_Physics->OnDataReady(kDataReadyAtRunTime);
    }
    void TearDown() override {
        NetworkTest::TearDown();
        m_Physics->RecreateSceneIfEmpty();
        DestroyObjectNow(m_Physics);
    }

 private:
    PhysicsManager* m_Physics = nullptr;
};
}  // namespace

TEST_F(NetworkTest, PlayerBackInScopeGetsTheMissedChanges) {
    StartServer();
    Manager().SetSendRate(1000);
    NetworkView& view = MakeView(Manager().AllocateViewID());
    Transform& transform = *FindSibling<Transform>(view);
    transform.SetLocalPosition({1, 0, 0});
    Watcher steady, absent;
    steady.Join();
    const int32_t absentID = absent.Join();
    EXPECT_EQ(steady.WaitForPosition(kInitialState).x, 1);
    EXPECT_EQ(absent.WaitForPosition(kInitialState).x, 1);

    EXPECT_TRUE(view.SetScope(absentID, false));
    transform.SetLocalPosition({5, 0, 0});
    EXPECT_EQ(steady.WaitForPosition(kStateUpdate).x, 5);
    // Nothing has moved since. The state is packed once, so both get it whole.
    EXPECT_TRUE(view.SetScope(absentID, true));
    EXPECT_EQ(absent.WaitForPosition(kInitialState).x, 5);
    EXPECT_EQ(steady.WaitForPosition(kInitialState).x, 5);
    // From now on both get the same updates.
    transform.SetLocalPosition({5, 2, 0});
    EXPECT_EQ(steady.WaitForPosition(kStateUpdate), (Vector3f{5, 2, 0}));
    EXPECT_EQ(absent.WaitForPosition(kStateUpdate), (Vector3f{5, 2, 0}));
    // They may have disabled the view a little longer than this peer.
    view.SetEnabled(false);
    view.SetEnabled(true);
    EXPECT_EQ(steady.WaitForPosition(kInitialState), (Vector3f{5, 2, 0}));
    view.SetStateSynchronization(kStateOff);
    view.SetStateSynchronization(kStateReliable);
    EXPECT_EQ(steady.WaitForPosition(kInitialState), (Vector3f{5, 2, 0}));
    EXPECT_FALSE(view.SetScope(17, true));
}

TEST_F(NetworkTest, OnePlayersScopeLeavesTheOthersInScopeOfANewView) {
    StartServer();
    Watcher first, second;
    first.Join();
    const int32_t secondID = second.Join();
    NetworkView& view = MakeView(Manager().AllocateViewID());
    FindSibling<Transform>(view)->SetLocalPosition({1, 0, 0});
    view.SetScope(secondID, false);
    EXPECT_EQ(first.WaitForPosition(kInitialState).x, 1);
}

TEST_F(NetworkTest, StatesThatCannotBeReadAreNotApplied) {
    StartServer();
    RawClient owner;
    owner.Join();
    NetworkView& view = MakeView(owner.GetOwnViewID());
    const BitStream whole = MakeState(view.GetViewID(), {7, 7, 7});
    for (const BitStream& state :
         {MakeState(view.GetViewID(), {7, std::numeric_limits<float>::quiet_NaN(), 7}),
          BitStream(whole.GetBytes().first(13)), BitStream(whole.GetBytes().first(40))}) {
        owner.Deliver(state);
        EXPECT_EQ(GetPosition(view), Vector3f::zero);
    }
    // A script here has switched it off, of which the owner has not yet heard.
    view.SetStateSynchronization(kStateOff);
    owner.Deliver(whole);
    EXPECT_EQ(GetPosition(view), Vector3f::zero);
}

TEST_F(NetworkTest, ViewsThatAreOffOrUnknownToOthersSendNothing) {
    StartServer();
    RawClient client;
    client.Join();
    const NetworkViewID tooLarge = {40000, 1, kSceneViewID};
    MakeView(tooLarge).SendRPCByMode("Greet", kRPCOthers, nullptr);
    NetworkDestroy(tooLarge);
    EXPECT_EQ(client.CountCalls(), 0);
    // Neither does a clone, which has no ID.
    NetworkView& original = MakeView(Manager().AllocateViewID());
    InstantiateObject(original.GetGameObject(), Vector3f::zero, Quaternionf::identity);
    original.SetEnabled(false);
    MakeView(NetworkViewID::Scene(3)).SetStateSynchronization(kStateOff);
    MakeView(NetworkViewID::Scene(2));
    NetworkViewID first;
    BitStream state = client.WaitFor(kInitialState);
    EXPECT_TRUE(first.Read(state));
    EXPECT_EQ(first, NetworkViewID::Scene(2));
}

TEST_F(NetworkTest, PlayersHearOnceThatAnObjectIsDestroyed) {
    StartServer();
    Manager().SetSendRate(1000);
    NetworkView* views[] = {&MakeView(Manager().AllocateViewID()), &MakeView(Manager().AllocateViewID())};
    Watcher client;
    client.Join();
    for ([[maybe_unused]] const NetworkView* view : views) client.WaitForPosition(kInitialState);
    // Here it exists until the end of the frame, and two collisions in one step may both destroy it.
    for (int i = 0; i < 2; ++i) NetworkDestroy(views[0]->GetViewID());
    EXPECT_EQ(client.CountCalls(), 1);
    for (const NetworkView* view : views) FindSibling<Transform>(*view)->SetLocalPosition({1, 0, 0});
    BitStream state = client.WaitFor(kStateUpdate);
    NetworkViewID moved;
    EXPECT_TRUE(moved.Read(state));
    EXPECT_EQ(moved, views[1]->GetViewID());
}

static void CopyState(Component& source, Component& target, size_t cutBytes) {
    BitStream stream;
    BitstreamPacker writer(stream, false);
    SerializeNetworkState(source, writer, {});
    BitStream received(stream.GetBytes().first(stream.GetBytes().size() - cutBytes));
    BitstreamPacker reader(received, true);
    EXPECT_EQ(SerializeNetworkState(target, reader, {}), cutBytes == 0);
}

static Rigidbody& MakeBall() {
    return *FindComponent<Rigidbody>(*CreateGameObject("Ball", {"Transform", "Rigidbody"}));
}

TEST_F(BodyStateTest, ArrivesWholeOrNotAtAll) {
    Rigidbody &source = MakeBall(), &target = MakeBall();
    source.SetPosition({1, 2, 3});
    source.SetRotation({0, 1, 0, 0});
    source.GetBody().SetVelocity({4, 5, 6});
    source.GetBody().SetAngularVelocity({0, 2, 0});
    CopyState(source, target, 1);
    EXPECT_EQ(target.GetPosition(), Vector3f::zero);
    CopyState(source, target, 0);
    EXPECT_EQ(target.GetPosition(), (Vector3f{1, 2, 3}));
    EXPECT_NEAR(std::abs(target.GetRotation().y), 1, 1e-5);
    EXPECT_EQ(target.GetBody().GetVelocity(), (Vector3f{4, 5, 6}));
    EXPECT_EQ(target.GetBody().GetAngularVelocity(), (Vector3f{0, 2, 0}));
    // A step moves the transform, but while the game is paused there is none.
    const Transform& shown = *FindSibling<Transform>(target);
    EXPECT_EQ(shown.GetPosition(), Vector3f::zero);
    GetTimeManager().SetTimeScale(0);
    CopyState(source, target, 0);
    GetTimeManager().SetTimeScale(1);
    EXPECT_EQ(shown.GetPosition(), (Vector3f{1, 2, 3}));
    // Nothing more is reported while another player holds it still.
    source.SetPosition({1, 5, 3});
    source.GetBody().SetVelocity({});
    source.GetBody().SetAngularVelocity({});
    CopyState(source, target, 0);
    EXPECT_EQ(shown.GetPosition(), (Vector3f{1, 5, 3}));
    for (int step = 0; step < 30; ++step) GetPhysicsScene().Simulate(0.02f);
    EXPECT_EQ(target.GetPosition(), (Vector3f{1, 5, 3}));
    EXPECT_TRUE(target.GetBody().IsSleeping());
    // It stays pinned when the owner's only trembles, as crates in a stack do.
    source.SetPosition({1, 5, 3});
    source.GetBody().SetVelocity({0.003f, 0, 0});
    CopyState(source, target, 0);
    EXPECT_TRUE(target.GetBody().IsPinned());
}

// A turn by one degree changes w too little for it to be sent.
TEST_F(BodyStateTest, SmallTurnOfABodyAtRestArrives) {
    Rigidbody &source = MakeBall(), &target = MakeBall();
    BitstreamPacker::Record last;
    for (const float degrees : {0.0f, 1.0f}) {
        source.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, degrees * kRadiansPerDegree));
        BitStream stream;
        BitstreamPacker::Record sent, received;
        BitstreamPacker writer(stream, sent, last, false), reader(stream, received, last, true);
        SerializeNetworkState(source, writer, {});
        EXPECT_TRUE(SerializeNetworkState(target, reader, {}));
        last = received;
    }
    EXPECT_NEAR(target.GetRotation().y, source.GetRotation().y, 1e-4);
}

// The owner's ball lies still until he hears of the blow. Then his script stops it where it was before.
TEST_F(BodyStateTest, OnlyWhatWasSentAfterABlowTakesItBack) {
    Rigidbody &source = MakeBall(), &target = MakeBall();
    const auto report = [&](float position, float speed) {
        source.SetPosition({position, 0, 0});
        source.GetBody().SetVelocity({speed, 0, 0});
        CopyState(source, target, 0);
    };
    const auto simulate = [](int steps) {
        for (int step = 0; step < steps; ++step) GetPhysicsScene().Simulate(0.02f);
    };
    source.SetUseGravity(false);
    target.SetUseGravity(false);
    report(0, 0);
    simulate(50);
    EXPECT_TRUE(target.GetBody().IsPinned());
    target.GetBody().SetVelocity({1, 0, 0});
    simulate(2);
    report(0, 0);
    EXPECT_EQ(target.GetBody().GetVelocity().x, 1);
    report(0.08f, -1);
    simulate(2);
    report(0, 0);
    simulate(50);
    EXPECT_EQ(target.GetPosition(), Vector3f::zero);
}

TEST_F(BodyStateTest, NothingStaysInTheAirOnceNobodyHoldsIt) {
    StartServer();
    RawClient owner;
    const int32_t ownerID = owner.Join();
    NetworkView& view = MakeView(owner.GetOwnViewID());
    Rigidbody& lamp = *FindComponent<Rigidbody>(*CreateGameObject("Lamp", {"Transform", "Rigidbody"}));
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"another owner", [&] { view.SetViewID(Manager().AllocateViewID()); }},
        {"not observed", [&] { view.SetObserved(nullptr); }},
        {"not synchronized", [&] { view.SetStateSynchronization(kStateOff); }},
        {"switched off", [&] { view.SetEnabled(false); }},
        {"the owner leaves",
         [&] {
             owner.peer.ShutDown(1000);
             EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected " + std::to_string(ownerID));
         }},
        {"the session ends", [&] { Manager().Disconnect(0, true); }},
    };
    for (const auto& [name, change] : cases) {
        view.SetEnabled(true);
        view.SetStateSynchronization(kStateReliable);
        view.SetViewID(owner.GetOwnViewID());
        view.SetObserved(&lamp);
        lamp.GetBody().Pin();
        RunNetworkFrame();
        ASSERT_TRUE(lamp.GetBody().IsPinned()) << name;
        const float height = lamp.GetPosition().y;
        change();
        for (int step = 0; step < 10; ++step) GetPhysicsScene().Simulate(0.02f);
        EXPECT_LT(lamp.GetPosition().y, height - 0.1f) << name;
    }
}

TEST_F(AnimatedTest, AnimationStateArrivesWholeOrNotAtAll) {
    AnimationState& walk = AddClip("walk", 0, 1);
    AddClip("run", 0, 2);
    walk.SetEnabled(true);
    walk.SetWeight(0.5f);
    walk.SetTime(0.25);
    GameObject* twin = CreateGameObject("Twin", {"Transform", "Animation"});
    Animation& target = *FindComponent<Animation>(*twin);
    for (const char* name : {"walk", "run"}) target.AddClip(MakeClip(name, 0, 1), name);
    const AnimationState& copy = *target.GetState("walk");
    CopyState(*m_Animation, target, 1);
    EXPECT_FALSE(copy.IsEnabled());
    CopyState(*m_Animation, target, 0);
    EXPECT_TRUE(copy.IsEnabled());
    EXPECT_EQ(copy.GetWeight(), 0.5f);
    EXPECT_EQ(copy.GetTime(), 0.25);

    // The copies that queued animations play on are not sent, but what they play is.
    AnimationState& queued = *m_Animation->CrossFadeQueued("run", 0, kPlayNow, kStopSameLayer);
    queued.SetTime(1.5);
    AnimationState& ownCopy = *target.CrossFadeQueued("walk", 0, kPlayNow, kStopSameLayer);
    CopyState(*m_Animation, target, 0);
    EXPECT_FALSE(ownCopy.IsEnabled());
    EXPECT_TRUE(target.GetState("run")->IsEnabled());
    EXPECT_EQ(target.GetState("run")->GetTime(), 1.5);
    m_Animation->Stop();
    Advance(0.1);
    EXPECT_EQ(m_Animation->GetState("run")->GetReportedTime(), 1.5) << "how far its copy came";
    DestroyObjectNow(twin);
}

TEST_F(NetworkTest, ViewsOfAnEarlierGameTakeNoIDFromTheNext) {
    for (int game = 0; game < 2; ++game) {
        StartServer();
        const NetworkViewID viewID = Manager().AllocateViewID();
        EXPECT_EQ(Manager().GetViews().ViewIDToNetworkView(viewID), nullptr);
        MakeView(viewID);
    }
}

TEST_F(NetworkTest, SceneViewIDsAreUnique) {
    NetworkViewRegistry& views = Manager().GetViews();
    NetworkView& first = MakeView(NetworkViewID::Scene(4));
    NetworkView& second = MakeView(NetworkViewID::Scene(4));
    EXPECT_EQ(views.ValidateSceneViewID(second, second.GetViewID()), NetworkViewID::Scene(5));
    second.SetViewID(NetworkViewID::Scene(5));
    EXPECT_EQ(views.ValidateSceneViewID(first, first.GetViewID()), NetworkViewID::Scene(4));
    EXPECT_EQ(views.ValidateSceneViewID(first, {}), NetworkViewID::Scene(6));
    // Disabled views cannot be found.
    EXPECT_EQ(views.ViewIDToNetworkView(NetworkViewID::Scene(5)), &second);
    second.SetEnabled(false);
    EXPECT_EQ(views.ViewIDToNetworkView(NetworkViewID::Scene(5)), nullptr);
    // One whose ID was taken meanwhile gets a new one when it is enabled.
    first.SetViewID(NetworkViewID::Scene(5));
    second.SetEnabled(true);
    EXPECT_EQ(views.ViewIDToNetworkView(NetworkViewID::Scene(4)), nullptr);
    EXPECT_EQ(views.ViewIDToNetworkView(NetworkViewID::Scene(5)), &first);
    EXPECT_EQ(views.ViewIDToNetworkView(NetworkViewID::Scene(6)), &second);
}
