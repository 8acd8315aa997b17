#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Touches, TapWithinAFrameBeginsAndEnds) {
    const PlayedGame game = Play("Touches",
                                 "5 touch 1 began 0 0\n"
                                 "5 touch 1 ended 0 0\n"
                                 "12 touch 1 began 100 80\n"
                                 "14 touch 2 began 200 80\n"
                                 "15 touch 1 ended 100 80\n"
                                 "15 touch 2 ended 200 80\n"
                                 "20 quit\n");
    EXPECT_EQ(game.GetJournal(), (Lines{"0 Began 0,480; button 0; ", "0 Ended 0,480; ", "",  //
                                        "0 Began 100,400; button 0; ", "0 Stationary 100,400; button 0; ",
                                        "0 Stationary 100,400; 1 Began 200,400; button 0; button 1; ",
                                        "0 Ended 100,400; 1 Ended 200,400; ", ""}))
        << game.GetOutput();
}

TEST(Touches, ActAsMouseAndAsItsKeysAndAxes) {
    const PlayedGame game = Play("Phone",
                                 "2 touch 1 began 160 240\n"
                                 "4 touch 1 moved 10 240\n"
                                 "5 touch 1 ended 10 240\n"
                                 "7 touch 1 began 160 110\n"
                                 "9 quit\n");
    SCOPED_TRACE(game.GetOutput());
    EXPECT_EQ(game.GetJournal("mouse"),
              (Lines{"Target Down", "Target Drag", "Target Enter", "Target Over",  //
                     "Target Drag", "Target Over",                                 //
                     "Target Drag", "Target Exit", "Target Up", "Bubble Down"}));
    EXPECT_FALSE(game.Says("NullReferenceException")) << "the bubble destroys itself when it is pressed";
    EXPECT_EQ(game.GetJournal("keys"), (Lines{"Input Key named: Space is unknown", "Invalid KeyCode enum.",
                                              "True False 1", "False True 0", "True False 1"}));
    EXPECT_EQ(game.GetJournal("buttons"), (Lines{"True 1", "False 0", "True 1"}));
}

TEST(Touches, OfTwoThumbsInTurnAllCount) {
    const PlayedGame game = Play("Phone",
                                 "2 touch 1 began 160 240\n"
                                 "3 touch 1 ended 160 240\n"
                                 "3 touch 2 began 160 240\n"
                                 "4 touch 2 ended 160 240\n"
                                 "5 quit\n");
    SCOPED_TRACE(game.GetOutput());
    EXPECT_EQ(game.GetJournal("buttons"), (Lines{"True 1", "True 1", "False 0"}));
    EXPECT_EQ(game.GetJournal("mouse"),
              (Lines{"Target Down", "Target Drag", "Target Enter", "Target Over",  //
                     "Target Up", "Target Down", "Target Drag", "Target Over",     //
                     "Target Up", "Target Over"}));
}

TEST(Accelerometer, ScriptsGetEverySampleSinceTheLastFrame) {
    const PlayedGame game = Play("Phone", "1 tilt 0.25 -1 0\n4 tilt 0.5 0 -1\n4 tilt -1 0 0\n6 quit\n");
    EXPECT_EQ(game.GetJournal("tilt"),
              (Lines{"Portrait, 0.25 after 0.00", "LandscapeLeft, 0.5 after 0.10, -1 after 0.00"}))
        << game.GetOutput();
}

TEST(Keyboard, CoroutinesWaitForItAndPadsTakeOnlyTheirKeys) {
    const PlayedGame game = Play("Phone",
                                 "1 touch 1 began 5 5\n1 touch 2 began 5 5\n1 touch 3 began 5 5\n"
                                 "4 text +a1é#2\n5 key return\n"
                                 "8 text +a1é#2\n9 key return\n"
                                 "15 text +a1é#2\n"
                                 // Done, where it is after the screen has turned.
                                 "16 touch 4 began 450 296\n16 touch 4 ended 450 296\n"
                                 "18 quit\n");
    EXPECT_EQ(game.GetJournal("keyboard"), (Lines{"12 True", "+1#2 True", "+a1é#2 True"}))
        << game.GetOutput();
}
