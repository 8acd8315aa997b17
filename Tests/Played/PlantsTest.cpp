#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// The part of a rectangle that has colours of a kind. Positions in pixels, from the bottom left.
template <class IsWanted>
static float GetShare(const Image& picture, int32_t left, int32_t bottom, int32_t width, int32_t height,
                      IsWanted isWanted) {
    int32_t count = 0;
    for (int32_t y = bottom; y < bottom + height; ++y)
        for (int32_t x = left; x < left + width; ++x) count += isWanted(GetImagePixel(picture, x, y));
    return static_cast<float>(count) / static_cast<float>(width * height);
}

TEST(Plants, GrowOnTerrains) {
    const PlayedGame game = Play("Plants", "62 picture Garden\n65 picture Mown\n71 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const std::string outside = " does not lie within the terrain's map.";
    EXPECT_EQ(
        game.GetJournal(),
        (Lines{
            "64 4 1", "layers 0, 2", "(1, 0.9215686, 0.01568628, 1) True", "trees 0, 0 of 1",
            "OrvelException: The rectangle of 2 x 1 at (63, 0)" + outside,
            "IndexOutOfRangeException: The terrain has no detail layer 3.",
            "OrvelException: The rectangle of 2147483647 x 2 at (0, 0)" + outside,
            "OrvelException: The rectangle of 1 x 1 at (-1, 0)" + outside,
            "IndexOutOfRangeException: The terrain has no detail layer -1.",
            "IndexOutOfRangeException: The terrain has no tree prototype 1.",
            "OrvelException: Each tree needs a finite position and scale, and one of the terrain's 1 tree prototypes.",
            "NullReferenceException: ", "OrvelException: A terrain can have 256 layers of a kind, not 257.",
            "the ball is at 3.5", "the ball is at 5.5"}))
        << game.GetOutput();

    const Image picture = game.GetPicture("Garden");
    ASSERT_FALSE(picture.IsEmpty()) << game.GetOutput();
    const auto isGrass = [](const ColorRGBAf& c) { return c.g > 0.7f && c.g > c.r && c.b < 0.3f; };
    const auto isFlower = [](const ColorRGBAf& c) { return c.r > 0.9f && c.g < 0.85f && c.b < 0.2f; };
    const auto isStone = [](const ColorRGBAf& c) { return c.r > 0.4f && c.r == c.g && c.g == c.b; };
    const auto isCrown = [](const ColorRGBAf& c) { return c.r < 0.2f && c.g > c.r * 2 && c.b < 0.2f; };
    EXPECT_GT(GetShare(picture, 0, 100, 80, 160, isGrass), 0.6f);
    EXPECT_EQ(GetShare(picture, 160, 0, 160, 480, isGrass), 0);
    EXPECT_GT(GetShare(picture, 200, 200, 120, 90, isFlower), 0.1f);
    EXPECT_GT(GetShare(picture, 165, 115, 35, 20, isStone), 0.9f);
    EXPECT_GT(GetShare(picture, 35, 305, 40, 35, isCrown), 0.9f);
    EXPECT_GT(GetShare(picture, 280, 305, 35, 45, isCrown), 0.9f);

    const Image mown = game.GetPicture("Mown");
    ASSERT_FALSE(mown.IsEmpty()) << game.GetOutput();
    EXPECT_LT(GetShare(mown, 0, 100, 80, 160, isGrass), 0.3f);
    EXPECT_GT(GetShare(mown, 200, 200, 120, 90, isFlower), 0.1f);
}
