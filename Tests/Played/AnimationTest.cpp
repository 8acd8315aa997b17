#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// One game for all tests: each looks at what one of the actors has said.
class Animations : public testing::Test {
 protected:
    static const PlayedGame& GetGame() {
        static const PlayedGame game = Play("Animations", "70 quit\n");
        return game;
    }
    static Lines Logged(const std::string& actor) { return GetGame().GetJournal(actor); }
    void TearDown() override {
        if (HasFailure()) printf("%s", GetGame().GetOutput().c_str());
    }
};

TEST_F(Animations, MoveRotateAndScaleDescendants) {
    const Lines expected = {
        "1: off at 0 of Lift",           "1: 0.00 0.0 1.00 0.00 True",  //
        "16: 1.46 43.1 2.92 0.48 True",  "17: half at 0.5 of Lift",     //
        "31: 2.96 90.0 5.00 1.00 True",  "32: up at 1 of Lift",         //
        "46: 3.00 90.0 5.00 1.00 False",
    };
    EXPECT_EQ(Logged("Crane"), expected);
    EXPECT_EQ(GetGame().GetExitStatus(), 0);
}

TEST_F(Animations, FadeAndFollowEachOther) {
    const Lines expected = {
        "5 -1.00, left 1.0",
        "10 -1.00, left 0.9, right 0.0",
        "15 0.11, left 0.4, right 0.5",
        "20 1.00, right 1.0",
        "25 1.00, right 1.0",
        "30 1.00, right 1.0",
        "35 1.00, right 0.5",
        "40 2.00, jump - Queued Clone 1.0",
        "45 2.33, jump - Queued Clone 1.0",
        "50 2.67, jump - Queued Clone 1.0",
        "55 3.00",
        "60 3.00",
    };
    EXPECT_EQ(Logged("Dancer"), expected);
    EXPECT_EQ(Logged("Guest"), (Lines{"True", "False"}));
}

TEST_F(Animations, SendEachEventOnceForEachTimeThatTheClipPassesIt) {
    EXPECT_EQ(Logged("Loop"), Lines{"a|bc|><a|b|c><|a|bc|><a|"});
    EXPECT_EQ(Logged("PingPong"), Lines{"a|bc|>>c|b|a<<|a|bc|>>c|"});
    EXPECT_EQ(Logged("Fast"), Lines{"abc><ab|c><abc><|abc><ab|c><abc><|abc><ab|c><abc><|abc><ab|c><abc><|"});
    EXPECT_EQ(Logged("Held"), Lines{"a||||||||"});
    EXPECT_EQ(Logged("Lost"), Lines{"||||||||"});
    EXPECT_EQ(Logged("Back"), Lines{"<>c|b|a<>|cb|a|<>c|b|a<>|"});
    EXPECT_EQ(Logged("Turned"), Lines{"a||bc||c|b|a<||"});
}

TEST_F(Animations, SendTheEventAtTheStartOfAQueuedClip) {
    EXPECT_EQ(Logged("TakeOff"), Lines{"41"});
}

TEST_F(Animations, SendTheEventAtTheStartWhereverAScriptPlaysThem) {
    for (const char* actor : {"Starter", "Stepper"})
        EXPECT_EQ(Logged(actor), Lines{"FixedUpdate Update LateUpdate OnGUI"});
}

TEST_F(Animations, SendTheEventAtTheEndOfAClipThatFadesOutByItself) {
    EXPECT_EQ(Logged("Slow"), Lines{"bow - Queued Clone"});
    EXPECT_EQ(Logged("Short"), Lines{"bow - Queued Clone"});
    EXPECT_EQ(Logged("Interrupted"), Lines{"bow"});
    EXPECT_EQ(Logged("Rewound"), Lines{"bow - Queued Clone"});
}

TEST_F(Animations, LoseNoEventsInASyncedLayer) {
    EXPECT_EQ(Logged("Synced"), Lines{"20"});
}

TEST_F(Animations, AdvanceAStateStartedByAnEventInTheNextFrame) {
    EXPECT_EQ(Logged("Restarted"), Lines{"61"});
    // Each time the event comes in the second frame.
    EXPECT_EQ(Logged("Repeated"), Lines{"30"});
}

TEST_F(Animations, SpreadAChainOfInstantiatingEventsOverFrames) {
    EXPECT_EQ(Logged("Echo"), (Lines{"2", "4", "6"}));
}

TEST_F(Animations, SurviveDestructionByAnEventReceiver) {
    EXPECT_EQ(Logged("Bomb"), Lines{"goes off True"});
    EXPECT_EQ(Logged("Fuse"), Lines{});
}

TEST_F(Animations, AnimateInstantiatedMaterials) {
    EXPECT_EQ(Logged("Chameleon"), Lines{"(1, 0.5, 1, 1) (1, 1, 1, 0.25) 3 False"});
}

TEST_F(Animations, ReportMisuseToScripts) {
    const Lines expected = {
        "3 0 3 3 -1 1 ClampForever",
        "9 Loop 9",
        "key 3: IndexOutOfRangeException ",
        "key -1: IndexOutOfRangeException ",
        "fee 2 15 15",
        "no type: NullReferenceException ",
        "1 1 True True 60 True",
        "change: OrvelException AnimationEvents sent by an Animation Event callback may not modify the "
        "AnimationEvent data",
        "later: NullReferenceException Animation Event is out of scope",
        "3",
    };
    EXPECT_EQ(Logged("Notary"), expected);
    EXPECT_TRUE(
        GetGame().Says("The animation state nothing could not be played because it couldn't be found!"));
}
