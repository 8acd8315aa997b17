#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

TEST(Levels, KeptObjectsTravelAndNothingElseStays) {
    const PlayedGame game = Play("Levels", "60 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(), std::vector<std::string>()) << game.GetOutput();
}
