#include <gtest/gtest.h>

#include <string>

#include "Tests/Played/SeededSearch.h"

// A frame is a second. Fifty crowds take 15 each, or twice as many if all of them slide.
constexpr int kLastFrame = 1500;

TEST(Coincidences, ThingsAtRoundPlacesPartSlideAndRest) {
    SeededSearch("COINCIDENCES", 2).Run([](int seed, size_t) {
        const std::string input =
            "0 tilt " + std::to_string(seed) + " 0 0\n" + std::to_string(kLastFrame) + " quit\n";
        const PlayedGame game = Play("Coincidences", input);
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"done"});
    });
}
