#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// The game quits by itself long before this frame.
constexpr int kLastFrame = 300;

TEST(Likeness, AChangedSceneLooksLikeItsCopyAndEachCameraLikeItsPartOfThePicture) {
    constexpr int kShortRun = 6;
    SeededSearch("LIKENESS", kShortRun).Run([](int seed, size_t) {
        const std::string input =
            "0 tilt " + std::to_string(seed) + " 0 0\n" + std::to_string(kLastFrame) + " quit\n";
        const PlayedGame game = Play("Likeness", input);
        SCOPED_TRACE("seed " + std::to_string(seed));
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"done"});
        EXPECT_FALSE(game.Says("Exception"));
    });
}
