#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/ScriptMessages.h"
#include "Tests/Mono/ScriptFixture.h"

static const MessageIdentifier kOnLevelWasLoaded("OnLevelWasLoaded", kScriptMessage,
                                                 GetMessageTypeTag<int32_t>());
static const MessageIdentifier kOnJointBreak("OnJointBreak", kScriptMessage, GetMessageTypeTag<float>());
static const MessageIdentifier kOnParticleCollision("OnParticleCollision", kScriptMessage,
                                                    GetMessageTypeTag<GameObject*>());
static const MessageIdentifier kOnApplicationQuit("OnApplicationQuit", kScriptMessage);
static const MessageIdentifier kOnApplicationPause("OnApplicationPause", kScriptMessage,
                                                   GetMessageTypeTag<bool>());

class ScriptMessages : public ScriptTest {
 protected:
    void Call(GameObject& gameObject, const char* method) {
        EXPECT_TRUE(SendScriptMessageToGameObject(gameObject, method, nullptr));
    }
};

TEST_F(ScriptMessages, OfTheEngineBringTheirArgument) {
    GameObject& gameObject = MakeGameObject("a", {"Receiver"});
    gameObject.DispatchMessage(kOnLevelWasLoaded, 4);
    gameObject.DispatchMessage(kOnJointBreak, 2.5f);
    gameObject.DispatchMessage(kOnParticleCollision, &gameObject);
    gameObject.DispatchMessage(kOnApplicationQuit, {});
    gameObject.DispatchMessage(kOnApplicationPause, true);
    EXPECT_EQ(TakeJournal(), "a level 4, a break 2.5, a particle a, a quit");
    EXPECT_TRUE(gameObject.AnyComponentHandles(kOnJointBreak));
    EXPECT_FALSE(gameObject.AnyComponentHandles(kOnApplicationPause));
}

TEST_F(ScriptMessages, NeverReachAParameterOfAnotherType) {
    GameObject& gameObject = MakeGameObject("a", {"Mismatched"});
    gameObject.DispatchMessage(kOnLevelWasLoaded, 4);
    gameObject.DispatchMessage(kOnJointBreak, 2.5f);
    gameObject.DispatchMessage(kOnParticleCollision, &gameObject);
    gameObject.DispatchMessage(kOnApplicationQuit, {});
    EXPECT_EQ(TakeJournal(), "");
    for (const ScriptCallback callback : {kScriptOnRenderObject, kScriptOnRenderImage})
        EXPECT_EQ(GetScript(gameObject, "Mismatched").GetCallback(callback), nullptr);

    Call(gameObject, "SendToReference");
    EXPECT_EQ(TakeJournal(), "whole");
}

TEST_F(ScriptMessages, ReachTheMethodThatTakesTheirArgument) {
    GameObject& gameObject = MakeGameObject("a", {"Overloaded"});
    gameObject.DispatchMessage(kOnJointBreak, 2.5f);
    Call(gameObject, "Send");
    EXPECT_EQ(TakeJournal(), "Awake, break 2.5, hit with 2.5, hit for 2, hit by a stone, hit, hit");
}

TEST_F(ScriptMessages, OfScriptsConvertTheirValue) {
    GameObject& gameObject = MakeGameObject("a", {"Receiver", "Sender"});
    Call(gameObject, "Send");
    EXPECT_EQ(TakeJournal(), "a plain, a int 2, a float 3, a object a, a object none");

    testing::internal::CaptureStdout();
    Call(gameObject, "SendWrong");
    const std::string report = testing::internal::GetCapturedStdout();
    EXPECT_NE(report.find("Exception"), std::string::npos) << report;
    EXPECT_EQ(TakeJournal(), "");
}

TEST_F(ScriptMessages, WithoutEndEndInAnError) {
    GameObject& gameObject = MakeGameObject("a", {"Endless", "Receiver"});
    for (const char* method : {"Echo", "Wander"}) {
        testing::internal::CaptureStdout();
        Call(gameObject, method);
        const std::string report = testing::internal::GetCapturedStdout();
        EXPECT_EQ(report.find("StackOverflowException: OrvelEngine."), 0u) << report;
        Call(gameObject, "Plain");
        EXPECT_EQ(TakeJournal(), "a plain") << method;
    }
}

TEST_F(ScriptMessages, TravelThroughTheHierarchy) {
    GameObject& parent = MakeGameObject("parent", {"Receiver"});
    GameObject& middle = MakeGameObject("middle", {"Receiver", "Sender"});
    GameObject& child = MakeGameObject("child", {"Receiver"});
    FindComponent<Transform>(middle)->SetParent(FindComponent<Transform>(parent), true);
    FindComponent<Transform>(child)->SetParent(FindComponent<Transform>(middle), true);
    Call(middle, "SendUpwards");
    EXPECT_EQ(TakeJournal(), "middle plain, parent plain");
    Call(middle, "Broadcast");
    EXPECT_EQ(TakeJournal(), "middle plain, child plain");
    child.BecomeInactive(kDeactivate);
    Call(middle, "Broadcast");
    EXPECT_EQ(TakeJournal(), "middle plain");
}
