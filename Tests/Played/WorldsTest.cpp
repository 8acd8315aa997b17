#include <gtest/gtest.h>

#include <string>

#include "Tests/Played/SeededSearch.h"

TEST(Worlds, ThingsMoveAndRestAsMechanicsSays) {
    SeededSearch("WORLDS", 2).Run([](int seed, size_t) {
        const PlayedGame game = Play("Worlds", "0 tilt " + std::to_string(seed) + " 0 0\n1250 quit\n");
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"done"});
    });
}
