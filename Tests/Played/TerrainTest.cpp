#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

static bool IsSky(const ColorRGBAf& color) {
    return color.b > color.g;
}

// Seen through a crack between two patches, or between the terrain of the level and that of its script.
static int CountSkyInTheGround(const Image& picture) {
    int count = 0;
    for (int32_t y = 0; y < 328; ++y)
        for (int32_t x = 0; x < picture.GetWidth(); ++x) count += IsSky(GetImagePixel(picture, x, y));
    return count;
}

TEST(Terrains, AreShapedAndPaintedByScripts) {
    const PlayedGame game = Play("Terrain",
                                 "5 picture Near\n15 picture Far\n25 picture LightmappedFar\n"
                                 "35 picture Lightmapped\n46 picture Plateau\n50 picture Stone\n52 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_FALSE(game.Says("damaged")) << "the level's terrain data has no heights, which means flat";
    const std::string outside = " does not lie within the terrain's map.";
    EXPECT_EQ(game.GetJournal(),
              (Lines{"129 3 85",                  //
                     "20 1",                      //
                     "20 0",                      //
                     "2 1 1",                     //
                     "(10, 10)", "(0.25, 0.75)",  //
                     "Heights up to (130, 1) lie outside the heightmap of 129 by 129.",
                     "The rectangle of 1 x 1 at (-1, 0)" + outside,
                     "The rectangle of 2 x 2147483647 at (0, 0)" + outside,
                     "The map must have 2 layers, as the terrain does.",
                     "The rectangle of 1 x 1 at (64, 0)" + outside, "The terrain has no alphamap texture 1.",
                     "The terrain has no patch (0, 0) of level 9.",
                     "A terrain's size must be greater than 0 in every direction."}))
        << game.GetOutput();

    constexpr ColorRGBAf kRock{1, 0.85f, 0.51f, 1}, kGrass{0.36f, 1, 0.19f, 1},
        kSteepGrass{0.2f, 0.65f, 0.13f, 1};
    constexpr ColorRGBAf kDimRock{0.59f, 0.37f, 0.22f, 1}, kDimGrass{0.07f, 0.25f, 0.035f, 1};
    struct Look {
        const char* picture;
        ColorRGBAf summit, meadow, middle;
    };
    for (const Look& look : {
             Look{"Near", kRock, kGrass, kGrass},
             Look{"Far", kRock, kGrass, kGrass},
             Look{"LightmappedFar", kDimRock, kDimGrass, {0.12f, 0.42f, 0.06f, 1}},
             Look{"Lightmapped", kDimRock, kDimGrass, {0.12f, 0.42f, 0.06f, 1}},
             // One that was raised in the middle.
             Look{"Plateau", kRock, kGrass, kSteepGrass},
         }) {
        const Image picture = game.GetPicture(look.picture);
        ASSERT_FALSE(picture.IsEmpty()) << game.GetOutput();
        EXPECT_EQ(CountSkyInTheGround(picture), 0) << look.picture;
        const auto expectColor = [&](int32_t x, int32_t y, const ColorRGBAf& expected) {
            const ColorRGBAf color = GetImagePixel(picture, x, y);
            EXPECT_NEAR(color.r, expected.r, 0.03f) << look.picture << " at " << x << ", " << y;
            EXPECT_NEAR(color.g, expected.g, 0.03f) << look.picture << " at " << x << ", " << y;
            EXPECT_NEAR(color.b, expected.b, 0.03f) << look.picture << " at " << x << ", " << y;
        };
        expectColor(30, 344, look.summit);
        expectColor(280, 79, look.meadow);
        expectColor(100, 179, look.middle);
    }

    const Image stone = game.GetPicture("Stone");
    EXPECT_GT(GetImagePixel(stone, stone.GetWidth() / 2, stone.GetHeight() / 2).r, 0.9f)
        << "it lies on the ground, but the ground hides it";
}
