#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Tests/Network/NetworkFixture.h"

namespace {
// A client that follows the state of one transform.
class Watcher : public Stranger {
 public:
    // The place after the next message of this kind.
    Vector3f See(uint8_t messageID) {
        BitStream message = WaitFor(messageID);
        NetworkViewID viewID;
        EXPECT_TRUE(viewID.Read(message));
        if (messageID == kInitialState) m_Last.clear();
        BitstreamPacker::Record record;
        BitstreamPacker packer(message, record, m_Last, true);
        Vector3f place, scale;
        Quaternionf turn;
        packer.Serialize(place, 0);
        packer.Serialize(turn, 0);
        packer.Serialize(scale, 0);
        EXPECT_TRUE(packer.IsOk());
        m_Last = record;
        return place;
    }

 private:
    BitstreamPacker::Record m_Last;
};
}  // namespace

TEST_F(NetworkTest, WhoComesBackIntoScopeSeesWhatHasChangedSince) {
    StartServer();
    Manager().SetSendRate(1000);
    NetworkView& view = MakeView(Manager().AllocateViewID());
    Transform& transform = *FindSibling<Transform>(view);
    transform.SetLocalPosition({1, 0, 0});
    Watcher steady, absent;
    steady.Join();
    const int32_t absentID = absent.Join();
    EXPECT_EQ(steady.See(kInitialState).x, 1);
    EXPECT_EQ(absent.See(kInitialState).x, 1);

    EXPECT_TRUE(view.SetScope(absentID, false));
    transform.SetLocalPosition({5, 0, 0});
    EXPECT_EQ(steady.See(kStateUpdate).x, 5);
    // Since then nothing has moved: only the absent one is behind.
    EXPECT_TRUE(view.SetScope(absentID, true));
    EXPECT_EQ(absent.See(kStateUpdate).x, 5);
    // From now on both are told the same.
    transform.SetLocalPosition({5, 2, 0});
    EXPECT_EQ(steady.See(kStateUpdate), (Vector3f{5, 2, 0}));
    EXPECT_EQ(absent.See(kStateUpdate), (Vector3f{5, 2, 0}));
    EXPECT_FALSE(view.SetScope(17, true));
}

TEST_F(NetworkTest, SceneViewsGetNumbersOfTheirOwn) {
    NetworkView& first = MakeView(NetworkViewID::Scene(4));
    NetworkView& second = MakeView(NetworkViewID::Scene(4));
    EXPECT_EQ(Manager().ValidateSceneViewID(second, second.GetViewID()), NetworkViewID::Scene(5));
    second.SetViewID(NetworkViewID::Scene(5));
    EXPECT_EQ(Manager().ValidateSceneViewID(first, first.GetViewID()), NetworkViewID::Scene(4));
    EXPECT_EQ(Manager().ValidateSceneViewID(first, {}), NetworkViewID::Scene(6));
    // Those that are switched off cannot be found.
    EXPECT_EQ(Manager().ViewIDToNetworkView(NetworkViewID::Scene(5)), &second);
    second.SetEnabled(false);
    EXPECT_EQ(Manager().ViewIDToNetworkView(NetworkViewID::Scene(5)), nullptr);
}
