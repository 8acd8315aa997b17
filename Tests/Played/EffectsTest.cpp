#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

static constexpr ColorRGBAf kBlack{0, 0, 0, 1}, kWhite{1, 1, 1, 1}, kRed{1, 0, 0, 1};

// What is made anew for each picture: bent meshes, particles, lines and trails.
TEST(Effects, AreDrawnAndReachedByScripts) {
    const PlayedGame game = Play("Effects", "55 picture Running\n110 picture Stopped\n111 quit\n");
    EXPECT_EQ(game.GetJournal(), (Lines{"Top Auto",                                       //
                                        "6 (0, 1, 0) (1, 1, 1, 1)",                       //
                                        "5 (1, 0, 0, 1)",                                 //
                                        "0",                                              //
                                        "4 (x:0.5, y:0, width:0.5, height:1) Billboard",  //
                                        "2 0",                                            //
                                        "(0, 0, 1, 1) 1",                                 //
                                        "0 2, 1 2, 2 0, 3 2, 0 2, 1 2, 2 0, ",            //
                                        "100",                                            //
                                        "0",                                              //
                                        "Rain meets Floor at 20.01, going up by 2.00",    //
                                        "Floor meets Rain",                               //
                                        "Burst True, trail True",                         //
                                        "Lit 1 True",                                     //
                                        "Burst False, trail False"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("You are assigning more than 16250 particles"));
    EXPECT_TRUE(game.Says(" Array needs to contain exactly 5 Colors for colorAnimation."));

    const Image running = game.GetPicture("Running");
    const Image stopped = game.GetPicture("Stopped");
    ASSERT_FALSE(running.IsEmpty() || stopped.IsEmpty()) << game.GetOutput();
    // The trail is gone a second after the cube has stopped.
    EXPECT_EQ(GetImagePixel(running, 250, 379), kWhite);
    EXPECT_EQ(GetImagePixel(stopped, 250, 379), kBlack);
    EXPECT_EQ(GetImagePixel(stopped, 299, 375), kWhite);
    // The bar stands upright below and leans to the right above, as long as it has a mesh.
    EXPECT_GT(GetImagePixel(running, 40, 120).r, 0.2f);
    EXPECT_GT(GetImagePixel(running, 70, 215).r, 0.2f);
    EXPECT_EQ(GetImagePixel(running, 30, 245), kBlack);
    EXPECT_EQ(GetImagePixel(stopped, 40, 120), kBlack);
    // The line runs from red to green, the fountain from white to blue. A particle has half its width.
    EXPECT_GT(GetImagePixel(running, 250, 112).r, 0.9f);
    EXPECT_GT(GetImagePixel(running, 290, 260).g, 0.9f);
    EXPECT_GT(GetImagePixel(running, 159, 108).r, 0.5f);
    EXPECT_EQ(GetImagePixel(running, 49, 295), kRed);
    EXPECT_EQ(GetImagePixel(running, 29, 295), kBlack);
}
