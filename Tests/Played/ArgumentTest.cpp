#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

// The script prints each call before making it, so the last one printed is where the player died.
TEST(Arguments, HostileValuesLeaveThePlayerRunning) {
    const PlayedGame game = Play("Arguments", "50 quit\n");
    const std::string& output = game.GetOutput();
    ASSERT_EQ(game.GetExitStatus(), 0) << output.substr(std::min(output.rfind("calling "), output.size()));
    ASSERT_EQ(game.GetJournal("reached").size(), 1u);
    printf("Members reached: %s\n", game.GetJournal("reached")[0].c_str());
    EXPECT_EQ(game.GetJournal("falls"), std::vector<std::string>{"True"});
}
