#include <gtest/gtest.h>

#include <filesystem>

#include "Tests/Played/PlayedGame.h"

// The example that GameData/README.md begins with (FirstGame.cmake).
TEST(FirstGame, ShowsACrateThatAnswersTaps) {
    const std::string bundle = GAME_BUNDLE "/Games/FirstGame";
    const PlayedGame game =
        PlayBundle(bundle, "2 picture Crate\n3 touch 1 began 160 240\n5 touch 1 ended 160 240\n7 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_TRUE(game.Says("Now spinning at -60")) << game.GetOutput();

    const Image screenshot = game.GetPicture("Crate");
    ASSERT_FALSE(screenshot.IsEmpty()) << game.GetOutput();
    const ColorRGBAf wood = GetImagePixel(screenshot, 160, 220);
    EXPECT_GT(wood.r, 0.3f) << "lit";
    EXPECT_GT(wood.r, wood.b + 0.1f) << "brown";

    for (const auto& file : std::filesystem::directory_iterator(bundle + "/Data"))
        EXPECT_TRUE(file.exists()) << "a dangling link: " << file;
}
