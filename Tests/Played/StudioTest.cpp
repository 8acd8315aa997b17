#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

TEST(Studio, ScriptsBuildSceneFromNothing) {
    const PlayedGame game = Play("Studio", "6 picture Studio\n7 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const std::string noDownload =
        "NotImplementedException: OrvelEngine.WWW::INTERNAL_CALL_InitWWW is not implemented in this player.";
    const std::vector<std::string> expected = {
        // Cameras
        "Second 1",
        "(x:0, y:0, width:0.5, height:1) (x:0, y:0, width:160, height:480) 0.3333333",
        "(x:0, y:0, width:1, height:0.5) (0.5, 0.5, 7)",
        "origin (0, 0, 0.3), direction (0, 0, 1)",
        "6 True False",
        "True False",
        "OrvelException:  Array needs to contain exactly 32 floats for layerCullDistances.",
        "NullReferenceException: ",
        "32 False",
        "NullReferenceException: ",
        // Lights
        "8 0 179 True",
        "1 0",
        // Textures
        "OrvelException: Failed to create texture (can't create with compressed format).",
        "OrvelException: Failed to create texture because of invalid parameters.",
        "ARGB32 5 2 1",
        "Exception: The size of this texture is read-only.",
        "True 16 (1, 0, 0, 1)",
        "(x:0, y:0, width:1, height:0.5) (x:0, y:0.5, width:1, height:0.5)",
        "True",
        "256 24 False True True",
        "(0, 0, 1, 1) (0, 0, 0, 1)",
        noDownload,
        noDownload,
        noDownload,
        "photograph (1, 1, 1, 1) (0, 0, 0, 1)",
    };
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();

    struct Spot {
        const char* name;
        int32_t x, y;
        ColorRGBAf expected;
    };
    const Spot spots[] = {
        {"painting, lower left", 46, 366, {1, 0, 0, 1}},
        {"painting, lower right", 106, 366, {0, 1, 0, 1}},
        {"painting, upper left", 46, 426, {0, 0, 0, 1}},
        {"painting, upper right", 106, 426, {1, 1, 0, 1}},
        {"statue", 244, 396, {0, 1, 0, 1}},
        {"monitor", 76, 240, {1, 0, 1, 1}},
        {"actor on the monitor", 46, 210, {0, 1, 1, 1}},
        {"actor, hidden from the other camera", 40, 120, {0, 0, 0, 1}},
        {"corner", 162, 118, {0, 0, 1, 1}},
        {"stamp", 19, 19, {1, 1, 1, 1}},
        {"beside the stamp", 21, 19, {0, 0, 0, 1}},
    };
    const Image picture = game.GetPicture("Studio");
    ASSERT_FALSE(picture.IsEmpty()) << game.GetOutput();
    for (const Spot& spot : spots)
        EXPECT_EQ(GetImagePixel(picture, spot.x, spot.y), spot.expected) << spot.name;
}
