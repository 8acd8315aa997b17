#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// Times are in frames.
TEST(Sounds, ScriptsPlayThemFromLevelToLevel) {
    // The first time all sound is paused already, and stays so.
    const PlayedGame game = Play("Sounds", "54 inactive\n55 active\n100 inactive\n110 active\n170 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(),
              (Lines{"woken: silent at 0", "on awake: playing at 9", "ended: silent at 0",
                     "looping: playing at 5", "paused: silent at 5", "in the garden: playing at 10",
                     "all paused: silent at 10", "all resumed: playing at 11", "stopped: silent at 0",
                     "sources: 2", "sources: 1", "song: playing at 30", "song over: silent at 0"}))
        << game.GetOutput();
}
