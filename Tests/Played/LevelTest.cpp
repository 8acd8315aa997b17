#include <gtest/gtest.h>

#include <fstream>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Levels, KeptObjectsTravelAndNothingElseStays) {
    const PlayedGame game = Play("Levels", "26 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    // The first level brings a second traveller each time, which hears of the level before it goes.
    const Lines toFirst = {"Stone is there", "level 0 with Friend and Photo", "level 0 with Friend and Photo",
                           "level 0 +0"};
    const Lines toSecond = {"Tree is there", "level 1 with Friend and Photo", "level 1 +0"};
    Lines expected = {"Stone is there", "level 0 +0"};
    for (const Lines* level : {&toSecond, &toFirst, &toSecond, &toFirst})
        expected.insert(expected.end(), level->begin(), level->end());
    // Two unknown levels are refused, then one comes to the others.
    expected.insert(expected.end(), {"level 0 +0", "level 0 +0", "Guest is there", "level 0 +3",
                                     "the lantern hangs", "the anchor falls"});
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
    EXPECT_TRUE(
        game.Says("Level 7 couldn't be loaded because it is not added to the build settings.\n"
                  "To add a level to the build settings use the menu File->Build Settings..."));
    EXPECT_TRUE(game.Says("Level Nowhere couldn't be loaded"));
}

TEST(Levels, AreTheSameEachTimeTheyArePlayed) {
    const PlayedGame game = Play("Encore", "30 quit\n");
    const std::string performance =
        "1 found after 0 s, poster (1, 0, 0, 1), backdrop (0, 0, 1, 1), "
        "portrait (0, 1, 0, 1), runs True, is as wide as 1";
    Lines expected(3, performance);
    expected.insert(expected.end(), 3, "booth with Ticket, 1 texture more");
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}

TEST(Levels, DamagedLevelLeavesTheOldOneInPlace) {
    const std::string bundle = CopyBundleOf("Levels");
    std::ofstream(bundle + "/Data/level0") << "no data file";
    const PlayedGame game = PlayBundle(bundle, "6 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(), (Lines{"Stone is there", "level 0 +0", "level 0 +0"})) << game.GetOutput();
    EXPECT_TRUE(game.Says("couldn't load scene: level0"));
}

TEST(Levels, ObjectsKeptByHideFlagJoinTheNewLevelsManagers) {
    const PlayedGame game = Play("Survivors", "3 picture before\n10 picture after\n10 quit\n");
    EXPECT_EQ(game.GetJournal(),
              (Lines{"OnEnable", "Update True, FixedUpdate True, LateUpdate True, force True"}))
        << game.GetOutput();
    const Image before = game.GetPicture("before"), after = game.GetPicture("after");
    const std::pair<const char*, int> rows[] = {{"lit cube", 360}, {"halo", 240}, {"light's halo", 120}};
    for (const auto& [what, y] : rows) {
        EXPECT_GT(GetImagePixel(before, 160, y).r, 0.3f) << what;
        EXPECT_EQ(GetImagePixel(after, 160, y).r, GetImagePixel(before, 160, y).r) << what;
    }
    EXPECT_LT(GetImagePixel(after, 88, 300).r, 0.1f) << "a trail goes from the old level into the new one";
}

TEST(Levels, ScriptsWakeInFileOrderInAWholeHierarchyAndEndInPlace) {
    const PlayedGame game = Play("Lifetime", "8 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const Lines level = {"Hero wakes with a light", "Hat wakes with a light", "Boots wakes", "Coin wakes"};
    const Lines clone = {"Hero(Clone) wakes with a light", "Hat wakes with a light", "Boots wakes",
                         "Hero(Clone) ends at 5",          "Boots ends at 7",        "Hat ends at 6"};
    // The ball's script is its last component, and still gets collisions.
    const Lines kept = {"kept at 7 without a parent", "Ball wakes", "a camera renders", "a sign says welcome",
                        "Ball collides"};
    Lines expected;
    // The coin, which destroyed itself while the level was loading, is there again the second time.
    for (const Lines* part : {&level, &clone, &level, &kept})
        expected.insert(expected.end(), part->begin(), part->end());
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}
