#include <gtest/gtest.h>

#include "Runtime/Utilities/StringUtility.h"
#include "Tests/Played/PlayedGame.h"

// An autopilot plays the shipped levels (Playthrough/Autopilot.cs). It steers by where things are, so these
// tests survive changes to the levels and to the physics.

namespace {
struct Round {
    const char* name;
    int menuButtonX;
    const char* furtherInput;
    std::vector<std::string> journal;
};

void PrintTo(const Round& round, std::ostream* out) {
    *out << round.name;
}

class Playthrough : public testing::TestWithParam<Round> {};
}  // namespace

TEST_P(Playthrough, EndsAsExpected) {
    const Round& round = GetParam();
    // The game multiplies its random seed by the tilt: with hardly any, the fireflies always sit in the same
    // places. The last frame comes before any level's time limit, so only who gets home ends the level.
    const PlayedGame game =
        Play("Playthrough",
             FormatString("0 tilt 0.0000000001 -1 0\n5 touch 1 began 240 256\n7 touch 1 ended 240 256\n"
                          "10 touch 1 began %d 160\n12 touch 1 ended %d 160\n%s2600 quit\n",
                          round.menuButtonX, round.menuButtonX, round.furtherInput));
    EXPECT_EQ(game.GetJournal(), round.journal);
    EXPECT_FALSE(game.Says("Exception")) << game.GetOutput();
    EXPECT_EQ(game.GetExitStatus(), 0);
}

static const Round kRounds[] = {
    {"MeadowWon", 90, "", {"Well done!"}},
    {"MeadowLost", 90, "20 tilt 0.0000000001 0 1\n", {"Not enough this time"}},
    {"PondWon", 190, "", {"the water moves", "Well done!"}},
    {"RuinsWon", 290, "110 touch 1 began 240 120\n", {"Well done!"}},
    {"YardWon",
     390,
     "110 touch 1 began 290 297\n112 touch 1 ended 290 297\n114 touch 1 began 340 297\n116 touch 1 ended 340 297\n",
     {"clips: <Idle> <Run> <Run Back> <Step Right> <Step Left> <Idle> <Jump> <Land> <Idle>",
      "spawned Ball(Clone)", "spawned Crate(Clone)", "Well done!"}},
};
INSTANTIATE_TEST_SUITE_P(TheGame, Playthrough, testing::ValuesIn(kRounds), testing::PrintToStringParamName());
