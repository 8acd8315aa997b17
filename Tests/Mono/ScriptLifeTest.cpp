#include "Tests/Mono/ScriptFixture.h"

using ScriptLife = ScriptTest;

TEST_F(ScriptLife, CallbacksComeInTheirOrder) {
    GameObject& gameObject = MakeGameObject("a", {"Witness"});
    EXPECT_EQ(TakeJournal(), "a Awake, a OnEnable");
    RunFrames(1);
    const std::string firstFrame = TakeJournal();
    EXPECT_EQ(firstFrame.find("a Start, a FixedUpdate"), 0u) << firstFrame;
    EXPECT_TRUE(firstFrame.ends_with("a Update, a LateUpdate")) << firstFrame;

    GetScript(gameObject, "Witness").SetEnabled(false);
    RunFrames(1);
    EXPECT_EQ(TakeJournal(), "a OnDisable");
    gameObject.BecomeInactive(kDeactivate);
    GetScript(gameObject, "Witness").SetEnabled(true);
    gameObject.BecomeActive();
    EXPECT_EQ(TakeJournal(), "a OnEnable");
}

TEST_F(ScriptLife, ObjectsComeAndGoInsideCallbacks) {
    MakeGameObject("founder", {"Founder"});
    RunFrames(1);
    // Of objects made at run time the newest is called first.
    EXPECT_EQ(TakeJournal(), "found 1, child Awake, child OnEnable, child Start, child LateUpdate, late 1");
    RunFrames(1);
    const std::string secondFrame = TakeJournal();
    EXPECT_NE(secondFrame.find("child Update"), std::string::npos) << secondFrame;
    EXPECT_NE(secondFrame.find("found 2"), std::string::npos) << secondFrame;
    EXPECT_EQ(secondFrame.find("late"), std::string::npos) << secondFrame;
}

TEST_F(ScriptLife, ScriptsMayDisableThemselvesInAwake) {
    GameObject& gameObject = MakeGameObject("shy", {"Shy"});
    RunFrames(1);
    EXPECT_EQ(TakeJournal(), "Awake");
    GetScript(gameObject, "Shy").SetEnabled(true);
    RunFrames(1);
    EXPECT_EQ(TakeJournal(), "OnEnable, Start");
}

TEST_F(ScriptLife, StartComesBeforeTheFirstUpdate) {
    MakeGameObject("maker", {"ToyMaker"});
    RunFrames(1);
    const std::string log = TakeJournal();
    EXPECT_TRUE(log.starts_with("toy Awake, toy OnEnable, toy OnDisable, toy OnEnable, toy Start")) << log;
}

TEST_F(ScriptLife, AnExceptionEndsOnlyItsCallback) {
    MakeGameObject("clumsy", {"Clumsy"});
    testing::internal::CaptureStdout();
    RunFrames(2);
    const std::string report = testing::internal::GetCapturedStdout();
    EXPECT_EQ(TakeJournal(), "before, after, before, after");
    EXPECT_NE(report.find("InvalidOperationException: dropped it"), std::string::npos) << report;
    EXPECT_NE(report.find("(Filename: Tests/Mono/Scripts/Lives.cs Line: "), std::string::npos) << report;
}

TEST_F(ScriptLife, DestroyedObjectsEqualNull) {
    EXPECT_EQ(CallForText("Mourner", "Look"),
              "True True False False True True False True NullReferenceException");
}
