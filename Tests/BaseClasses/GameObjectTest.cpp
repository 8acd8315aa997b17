#include "Runtime/BaseClasses/GameObject.h"

#include <functional>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TagSearch.h"
#include "Tests/BaseClasses/EngineFixture.h"

static std::vector<std::string> s_Calls;

// A component that logs the calls it gets. Its class ID is unused by the engine.
class Witness : public Component {
    ENGINE_CLASS(Witness, Component, 150)

    using Component::Component;
    void Withdraw() override {
        Super::Withdraw();
        Say("destroyed");
    }
    void OnDataReady(DataReadyMode mode) override { Say("ready " + std::to_string(mode)); }
    void OnGameObjectActivated() override { Say("activated"); }
    void OnGameObjectDeactivated(DeactivationMode mode) override {
        Say("deactivated " + std::to_string(mode));
    }
    EventInterest GetEventInterestMask() override { return m_Interest; }
    void OnEventInterestChanged(EventInterest mask) override { Say("interest " + std::to_string(mask)); }
    void OnLayersChanged() {
        Say("layers");
        if (m_OnMessage) m_OnMessage();
    }
    std::string m_Label;
    EventInterest m_Interest = {};
    std::function<void()> m_OnMessage;

 private:
    void Say(const std::string& what) { s_Calls.push_back(m_Label + " " + what); }
};
IMPLEMENT_ENGINE_CLASS(Witness)
static const TestMessageHandlers s_WitnessHandlers([] {
    AddMessageHandler<Witness, &Witness::OnLayersChanged>(kOnLayersChanged);
});

class GameObjectTest : public EngineTest {
 protected:
    void SetUp() override { s_Calls.clear(); }

    static Witness& Add(GameObject& gameObject, const std::string& label, EventInterest interest = {}) {
        Witness& witness = *NewObject<Witness>();
        witness.m_Label = label;
        witness.m_Interest = interest;
        gameObject.AttachComponent(witness);
        return witness;
    }
    static std::vector<std::string> TakeCalls() { return std::exchange(s_Calls, {}); }
};

using Calls = std::vector<std::string>;

TEST_F(GameObjectTest, ComponentsAreNotifiedInOrder) {
    GameObject* gameObject = NewObject<GameObject>();
    Add(*gameObject, "a");
    EXPECT_EQ(TakeCalls(), (Calls{"a activated"}));
    gameObject->BecomeInactive(kDeactivateForLevelLoad);
    Add(*gameObject, "b", kInterestCollisionEnterExit);
    EXPECT_EQ(TakeCalls(), (Calls{"a deactivated 1", "b ready 0"}));
    gameObject->BecomeActive();
    gameObject->BecomeActive();
    EXPECT_EQ(TakeCalls(), (Calls{"a activated", "b activated"}));
    Add(*gameObject, "c", kInterestCollisionStay);
    EXPECT_EQ(TakeCalls(), (Calls{"c activated", "a interest 3", "b interest 3", "c interest 3"}));
    DestroyObjectNow(gameObject);
    EXPECT_EQ(TakeCalls(), (Calls{"c deactivated 0", "c destroyed", "b deactivated 0", "b destroyed",
                                  "a deactivated 0", "a destroyed"}));
}

TEST_F(GameObjectTest, RemovalAndLookUp) {
    GameObject* gameObject = NewObject<GameObject>();
    Witness& a = Add(*gameObject, "a");
    Witness& b = Add(*gameObject, "b");
    EXPECT_EQ(FindComponent<Witness>(*gameObject), &a);
    EXPECT_EQ(gameObject->FindComponentByClassID(Component::kClassID), &a);
    EXPECT_EQ(gameObject->GetComponentIndex(&b), 1);
    EXPECT_EQ(gameObject->CountDerivedComponents(Component::kClassID), 2);

    gameObject->DetachComponent(a);
    EXPECT_EQ(a.GetGameObject(), nullptr);
    EXPECT_EQ(a.GetName(), "Witness") << "a component without game object has its class's name";
    gameObject->DetachComponent(a);
    EXPECT_EQ(gameObject->GetComponentCount(), 1);
    DestroyObjectNow(&a);

    // Destroyed while it is attached: the game object must not keep its address.
    DestroyObjectNow(&b);
    EXPECT_EQ(gameObject->GetComponentCount(), 0);
    DestroyObjectNow(gameObject);
}

TEST_F(GameObjectTest, TagsFindActiveGameObjectsInTheOrderTheyJoined) {
    GameObject* first = NewObject<GameObject>();
    GameObject* second = NewObject<GameObject>();
    second->SetTag(6);
    first->SetTag(6);
    EXPECT_EQ(FindGameObjectWithTag(6), second);
    second->BecomeInactive(kDeactivate);
    EXPECT_EQ(FindGameObjectWithTag(6), first);
    second->BecomeActive();
    EXPECT_EQ(FindGameObjectWithTag(6), first);
    first->SetTag(0);
    EXPECT_EQ(FindGameObjectWithTag(6), second);
    EXPECT_EQ(FindGameObjectWithTag(0), nullptr);
    DestroyObjectNow(first);
    DestroyObjectNow(second);
}

TEST_F(GameObjectTest, LayerOutOfRangeIsRefused) {
    GameObject* gameObject = NewObject<GameObject>();
    gameObject->SetLayer(31);
    testing::internal::CaptureStdout();
    gameObject->SetLayer(32);
    EXPECT_EQ(testing::internal::GetCapturedStdout().find("A game object can only be in one layer. The layer "
                                                          "needs to be in the range [0...32] (Filename: "),
              0u);
    EXPECT_EQ(gameObject->GetLayer(), 31u);
    DestroyObjectNow(gameObject);
}

TEST_F(GameObjectTest, WalksSkipNoComponentAfterARemovalAndEndWithTheGameObject) {
    const DestructionScope scope;
    GameObject* gameObject = NewObject<GameObject>();
    Witness& a = Add(*gameObject, "a");
    Witness& b = Add(*gameObject, "b");
    Witness& c = Add(*gameObject, "c");
    Add(*gameObject, "d");
    gameObject->BecomeInactive(kDeactivate);
    b.m_OnMessage = [&] {
        DestroyObjectNow(&a);
        DestroyObjectNow(&b);
    };
    c.m_OnMessage = [&] { DestroyObjectNow(gameObject); };
    TakeCalls();
    gameObject->SetLayer(3);
    EXPECT_EQ(TakeCalls(), (Calls{"a layers", "b layers", "a destroyed", "b destroyed", "c layers",
                                  "d destroyed", "c destroyed"}));

    EXPECT_EQ(InstanceIDToObject(gameObject->GetInstanceID()), nullptr);
    EXPECT_EQ(FindSibling<Witness>(a), &c) << "the dead keep their links until the scope ends";
    gameObject->BecomeActive();
    gameObject->SetLayer(4);
    DestroyObjectNow(gameObject);
    EXPECT_EQ(TakeCalls(), Calls{});
}
