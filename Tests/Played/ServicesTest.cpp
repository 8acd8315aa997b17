#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <set>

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

TEST(Services, PreferencesSurviveAKill) {
    const std::string home = MakeHome();
    // The first signal does nothing, but gives a slow disk two seconds.
    const std::string input =
        "40 tilt " + std::to_string(SIGCONT) + " 2000 0\n41 tilt " + std::to_string(SIGKILL) + " 0 0\n";
    EXPECT_EQ(Play("Settings", input, home).GetExitStatus(), 128 + SIGKILL);
    EXPECT_TRUE(Play("Settings", "3 quit\n", home).Says("visits 0, share 0.1, name Zoë"));
}

TEST(Services, ASignalQuitsInOrderAndASecondOneEndsAHungFrame) {
    const std::string home = MakeHome();
    const PlayedGame hungUp = Play("Settings", "2 tilt " + std::to_string(SIGHUP) + " 200 0\n", home);
    EXPECT_EQ(hungUp.GetExitStatus(), 0);
    EXPECT_TRUE(hungUp.Says("OnApplicationQuit")) << hungUp.GetOutput();

    const PlayedGame hung = Play("Settings", "2 tilt " + std::to_string(SIGTERM) + " 200 1\n", home);
    EXPECT_TRUE(hung.Says("visits 1")) << hung.GetOutput();
    EXPECT_EQ(hung.GetExitStatus(), 128 + SIGTERM);
}

TEST(Services, ACrashEndsThePlayerEvenIfItsReportHangs) {
    const auto start = std::chrono::steady_clock::now();
    const PlayedGame game = Play("Settings", "2 tilt 0 0 1\n");
    EXPECT_GE(game.GetExitStatus(), 128) << game.GetOutput();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
}

TEST(Services, TimeFollowsItsScaleAndLimits) {
    const PlayedGame game = Play("Timing", "46 quit\n");
    EXPECT_EQ(game.GetJournal(),
              (Lines{"scale set by the first Awake: 0", "normal: 0.20 s, 10 steps",
                     "stopped: 0.00 s, 0 steps", "doubled: 0.40 s, 20 steps", "limited: 0.12 s, 6 steps",
                     "captured: 0.60 s, 30 steps", "reversed: -0.60 s, 0 steps",
                     "meanwhile nobody has pressed a key: 0", "shortest step: 0.0001"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("Time.timeScale is out of range."));
}

TEST(ScriptAPI, MembersReturnTheExpectedValues) {
    const PlayedGame game = Play("Members", "6 quit\n");
    SCOPED_TRACE(game.GetOutput());
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal("wrong"), Lines{});
    const Lines finished = game.GetJournal("finished");
    EXPECT_EQ(std::set(finished.begin(), finished.end()),
              (std::set<std::string>{"Bodies", "Camera", "GUI", "Hits", "Properties", "Rotations", "Scene",
                                     "Services"}));
    EXPECT_TRUE(game.Says("External Call: greet(1, \"a\");"));
    EXPECT_TRUE(game.Says(R"(External Call: list(new Array(2.5, 3), "\"", null);)"));
    EXPECT_TRUE(game.Says("External Call: go();"));
}

TEST(Services, ScreenshotsFollowTheOrientation) {
    const PlayedGame game = Play("Screenshots", "8 quit\n");
    const Image portrait = game.GetPicture("Documents/portrait");
    const Image landscape = game.GetPicture("Documents/landscape");
    EXPECT_EQ(portrait.GetWidth(), 320) << game.GetOutput();
    EXPECT_EQ(portrait.GetHeight(), 480);
    EXPECT_EQ(landscape.GetWidth(), 480);
    EXPECT_EQ(landscape.GetHeight(), 320);
    EXPECT_EQ(portrait.GetFormat(), kTextureFormatRGB24);
    // The view is twenty units high and centred on the origin; row 0 is at the bottom.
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
    const std::string bundle = CopyBundleOf("Movies");
    MakeTestMovie(bundle + "/Data/Raw/short.mov", 10);

    const PlayedGame game = PlayBundle(bundle, "12 picture playing\n120 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(),
              (Lines{"paused in frame 2", "resumed in frame 2", "paused in frame 40", "resumed in frame 40"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("-> moviePreloadDidFinish()\n-> moviePlayBackDidFinish()")) << game.GetOutput();
    EXPECT_TRUE(game.Says("Extras/broken.mp4: Invalid data found")) << "the project's Raw folder was copied";
    const Image picture = game.GetPicture("playing");
    ASSERT_FALSE(picture.IsEmpty());
    EXPECT_GT(GetImagePixel(picture, picture.GetWidth() / 2, picture.GetHeight() / 2).r, 0.05f);
}

TEST(Services, ALateTouchCancelsAMovieAndTheNextOneWaits) {
    const std::string bundle = CopyBundleOf("Movies");
    MakeTestMovie(bundle + "/Data/Raw/short.mov", 19);
    // The movie starts in frame 2 and would end in frame 40.
    const PlayedGame game = PlayBundle(bundle,
                                       "10 touch 1 began 9 9\n10 touch 1 ended 9 9\n15 picture early\n"
                                       "20 touch 1 began 9 9\n20 touch 1 ended 9 9\n23 picture cancelled\n"
                                       "24 tilt 0 0 -1\n40 picture waiting\n"
                                       "41 touch 1 began 9 9\n41 touch 1 ended 9 9\n"
                                       "55 picture again\n100 quit\n");
    SCOPED_TRACE(game.GetOutput());
    EXPECT_TRUE(game.Says("-> moviePlayBackCancelled()\n-> moviePlayBackDidFinish()"));
    const std::pair<const char*, bool> pictures[] = {
        {"early", true}, {"cancelled", false}, {"waiting", false}, {"again", true}};
    for (const auto& [name, showsMovie] : pictures)
        EXPECT_EQ(GetImagePixel(game.GetPicture(name), 160, 240).r > 0.05f, showsMovie) << name;
    EXPECT_FALSE(game.Says("The game is tapped")) << "taps before the movie begins press nothing after it";
}

TEST(Services, AMovieThatFailsInTheBackgroundDoesNotResumeTheGame) {
    const PlayedGame game = Play("Movies", "2 inactive\n10 quit\n");
    EXPECT_EQ(game.GetJournal(), Lines{"paused in frame 2"}) << game.GetOutput();
    EXPECT_EQ(Play("Movies", "2 inactive\n8 active\n10 quit\n").GetJournal(),
              (Lines{"paused in frame 2", "resumed in frame 2"}));
}
