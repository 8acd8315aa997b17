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
