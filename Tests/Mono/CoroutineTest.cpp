#include "Runtime/Mono/ScriptMessages.h"
#include "Tests/Mono/ScriptFixture.h"

class CoroutineTest : public ScriptTest {
 protected:
    void SetUp() override {
        ScriptTest::SetUp();
        m_GameObject = &MakeGameObject("a", {"Counter"});
    }
    void Call(const char* method) {
        EXPECT_TRUE(SendScriptMessageToGameObject(*m_GameObject, method, nullptr));
    }

    GameObject* m_GameObject;
};

TEST_F(CoroutineTest, ResumeAccordingToWhatTheyYield) {
    MakeGameObject("patient", {"Patient"});
    RunFrames(10);
    EXPECT_EQ(TakeJournal(),
              "started, -, -, frame, fixed, -, end, -, -, -, seconds, inner, -, inner done, done, -, -, -");
}

TEST_F(CoroutineTest, StopByNameOrAllAtOnce) {
    Call("Begin");
    RunFrames(2);
    Call("End");
    RunFrames(2);
    EXPECT_EQ(TakeJournal(), "count 1, count 2, count 3");

    Call("BeginWaiting");
    RunFrames(1);
    Call("EndAll");
    RunFrames(2);
    EXPECT_EQ(TakeJournal(), "count 7, count 8");
}

TEST_F(CoroutineTest, EndWithTheirScript) {
    Call("Begin");
    Call("BeginWaiting");
    DestroyObjectNow(m_GameObject);
    TakeJournal();
    RunFrames(2);
    EXPECT_EQ(TakeJournal(), "");
}

TEST_F(CoroutineTest, ThatWaitForEachOtherDoNotKeepTheirScriptInMemory) {
    std::vector<GameObject*> gameObjects;
    for (int i = 0; i < 100; ++i) gameObjects.push_back(&MakeGameObject("nester", {"Nester"}));
    RunFrames(1);
    for (GameObject* gameObject : gameObjects) DestroyObjectNow(gameObject);
    // The collector takes stale words on the stack for references, so a few may stay.
    EXPECT_LT(std::stoi(CallForText("Nester", "CountUncollected")), 10);
}

TEST_F(CoroutineTest, HandlesAreReleasedOnTheMainThread) {
    Call("Litter");
    RunFrames(3);
    EXPECT_TRUE(GetScript(*m_GameObject, "Counter").GetCoroutines().empty());
}

TEST_F(CoroutineTest, InvocationsComeLaterAndRepeat) {
    Call("Alarm");
    RunFrames(4);  // 0.133 s
    Call("Silence");
    RunFrames(4);
    EXPECT_EQ(TakeJournal(), "True False, ring, ring, ring, False");
    Call("TooFast");
    RunFrames(1);
    EXPECT_EQ(TakeJournal(), "Invoke repeat rate has to be larger than 0.00001F)");
}

TEST_F(CoroutineTest, InvocationsWithoutADelayHaveNothingToCatchUpOn) {
    for (const char* start : {"RingAtOnce", "RingLongAgo", "RingAfterNaN"}) {
        Call(start);
        RunFrames(4);  // 0.133 s
        Call("Silence");
        EXPECT_EQ(TakeJournal(), "ring, ring, False") << start;
    }
}
