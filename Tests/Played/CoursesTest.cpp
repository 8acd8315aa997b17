#include <gtest/gtest.h>

#include <string>

#include "Tests/Played/SeededSearch.h"

// Ten courses take a thousand frames, or twice as many if characters move once a frame in one of them.
constexpr int kLastFrame = 3000;

TEST(Courses, WhoWalksDrivesRollsOrRidesArrives) {
    SeededSearch("COURSES", 3).Run([](int seed, size_t) {
        const std::string input =
            "0 tilt " + std::to_string(seed) + " 0 0\n" + std::to_string(kLastFrame) + " quit\n";
        const PlayedGame game = Play("Courses", input);
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"done"});
    });
}
