#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

TEST(Visibility, ScriptsHearWhoSeesThem) {
    const PlayedGame game = Play("Visibility", "8 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const std::vector<std::string> expected = {
        "place 0", "visible",   "drawn",             //
        "place 1", "drawn",                          //
        "place 2", "invisible", "visible", "drawn",  // the left camera looks first
        "place 3", "drawn",     "drawn",             //
        "place 4", "invisible",
    };
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}
