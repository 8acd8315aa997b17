#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "Tests/Platform/TestMovie.h"
#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Services, PreferencesAndQualitySurviveARestart) {
    const std::string home = MakeHome();
    EXPECT_EQ(Play("Settings", "3 quit\n", home).GetJournal(),
              (Lines{"quality Good, visits 0, share -1, name nobody"}));
    const PlayedGame second = Play("Settings", "3 quit\n", home);
    EXPECT_TRUE(second.Says("# quality Fantastic, visits 1, share 0.1, name Zoë = \"two\nlines\""))
        << second.GetOutput();
}

TEST(Services, ScreenshotsStandUpright) {
    const PlayedGame game = Play("Screenshots", "8 quit\n");
    const Image portrait = game.GetPicture("Documents/portrait");
    const Image landscape = game.GetPicture("Documents/landscape");
    EXPECT_EQ(portrait.GetWidth(), 320) << game.GetOutput();
    EXPECT_EQ(portrait.GetHeight(), 480);
    EXPECT_EQ(landscape.GetWidth(), 480);
    EXPECT_EQ(landscape.GetHeight(), 320);
    EXPECT_EQ(portrait.GetFormat(), kTextureFormatRGB24);
    // Twenty units are as high as the picture, from its middle; row 0 is at the bottom.
    const auto getBrightness = [](const Image& picture, float x, float y) {
        const float pixelsPerUnit = static_cast<float>(picture.GetHeight()) / 20;
        return GetImagePixel(picture, static_cast<int32_t>(picture.GetWidth() / 2 + x * pixelsPerUnit),
                             static_cast<int32_t>(picture.GetHeight() / 2 + y * pixelsPerUnit))
            .r;
    };
    for (const Image* picture : {&portrait, &landscape}) {
        EXPECT_GT(getBrightness(*picture, 4, 7), 0.2f);
        for (const auto& [x, y] : {std::pair{-4, 7}, {4, -7}, {-4, -7}})
            EXPECT_EQ(getBrightness(*picture, x, y), 0);
    }
    EXPECT_TRUE(game.Says("Failed to store screen shot"));
    EXPECT_FALSE(std::filesystem::exists(game.GetHome() + "/outside.png"));
}

TEST(Services, MoviesPauseTheGame) {
    const std::string bundle = MakeHome();
    std::filesystem::copy(
        GetBundleOf("Movies"), bundle,
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks);
    std::filesystem::create_directory(bundle + "/Data/Raw");
    MakeTestMovie(bundle + "/Data/Raw/short.mov", 10);
    std::ofstream(bundle + "/Data/Raw/broken.mp4") << "no movie";

    const PlayedGame game = PlayBundle(bundle, "12 picture playing\n120 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(),
              (Lines{"paused in frame 2", "resumed in frame 2", "paused in frame 40", "resumed in frame 40"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("-> moviePreloadDidFinish()\n-> moviePlayBackDidFinish()")) << game.GetOutput();
    const Image picture = game.GetPicture("playing");
    ASSERT_FALSE(picture.IsEmpty());
    EXPECT_GT(GetImagePixel(picture, picture.GetWidth() / 2, picture.GetHeight() / 2).r, 0.05f);
}
