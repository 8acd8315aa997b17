#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Shaders, DrawWithPassesOfEveryKindAndListenToScripts) {
    const PlayedGame game = Play("Shaders", "5 picture Wall\n8 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(),
              (Lines{"Flat True 2000 -1", "True True",
                     "own decal True, level's tinted True, other level's flare False",
                     "glass 3000, level's 1000", "3000 1 1 0 False", "0.75 3", "none Overlay 4000 False"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("Painted on Painting")) << game.GetOutput();

    const Image picture = game.GetPicture("Wall");
    ASSERT_FALSE(picture.IsEmpty()) << game.GetOutput();
    struct Spot {
        const char* name;
        float x, y;
        ColorRGBAf expected;
    };
    // In units of half the picture's height, from its middle.
    const Spot spots[] = {
        {"wall", -0.2f, 0.6f, {1, 0, 0, 1}},
        {"wall", 0.2f, 0.6f, {0, 1, 0, 1}},
        {"pane 1", -0.4f, 0.6f, {0.5f, 0, 0, 1}},
        {"pane 2", 0.4f, 0.6f, {0, 0.5f, 0, 1}},
        {"painting", -0.4f, -0.6f, {1, 0.92f, 0.016f, 1}},
        {"twin", 0.4f, -0.6f, {0, 0, 1, 1}},
        {"borrower", 0, 0, {0, 1, 1, 1}},
    };
    for (const Spot& spot : spots) {
        const float half = static_cast<float>(picture.GetHeight()) / 2;
        const int32_t x = static_cast<int32_t>(static_cast<float>(picture.GetWidth()) / 2 + spot.x * half);
        const ColorRGBAf color = GetImagePixel(picture, x, static_cast<int32_t>((1 + spot.y) * half));
        EXPECT_NEAR(color.r, spot.expected.r, 0.02f) << spot.name;
        EXPECT_NEAR(color.g, spot.expected.g, 0.02f) << spot.name;
        EXPECT_NEAR(color.b, spot.expected.b, 0.02f) << spot.name;
    }
}
