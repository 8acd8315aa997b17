#include <gtest/gtest.h>

#include <string>

#include "Tests/Played/SeededSearch.h"

TEST(Copies, ClonesAndKeptObjectsEqualTheirOriginals) {
    SeededSearch("COPIES", 4).Run([](int seed, size_t) {
        const PlayedGame game = Play("Copies", "0 tilt " + std::to_string(seed) + " 0 0\n200 quit\n");
        SCOPED_TRACE("seed " + std::to_string(seed));
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"78 clones, 84 kept"});
        EXPECT_FALSE(game.Says("Exception")) << game.GetEndOfOutput();
    });
}
