#include <gtest/gtest.h>

#include <algorithm>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// One run plays all levels. Each test checks the lines of one level, starting from its first.
static void ExpectLines(const Lines& expected) {
    static const PlayedGame game = Play("Physics", "1000 quit\n");
    const Lines journal = game.GetJournal();
    const auto begin = std::find(journal.begin(), journal.end(), expected.front());
    const size_t count = std::min(expected.size(), static_cast<size_t>(journal.end() - begin));
    EXPECT_EQ(Lines(begin, begin + static_cast<ptrdiff_t>(count)), expected) << game.GetOutput();
}

TEST(Physics, FallingBodiesReportTriggersAndCollisions) {
    ExpectLines({"Gate is entered by Planks", "Crate is entered by Gate", "Gate is entered by Sensor",
                 "Crate is entered by Gate", "Sensor is entered by Gate", "Gate is left by Sensor",
                 "Crate is left by Gate", "Sensor is left by Gate", "Gate is left by Planks",
                 "Crate is left by Gate", "Ground is hit by Crate at -9, its Ground by the Planks from -1",
                 "Crate is hit by Ground at 9, its Planks by the Ground from 1", "rests at 0.5",
                 "Ground is free of Crate", "Crate is free of Ground",
                 "Ground is hit by Crate at -4, its Ground by the Planks from -1",
                 "Crate is hit by Ground at 4, its Planks by the Ground from 1", "rests at 0.5"});
}

TEST(Physics, CharactersClimbStepsPushThingsAndStopAtWalls) {
    ExpectLines({"meets Step", "Door is entered by Walker", "Door is left by Walker", "meets Ball",
                 "it rolls at 3.0", "meets Wall",
                 "got as high as 0.2, stands at 11.2, touches Sides, Below"});
}

TEST(Physics, RocketsIgnoreTheirGunAndDoNotShiftCharacters) {
    ExpectLines({"fires", "Barrel is hit by Floor at 0, its Barrel by the Floor from 1",
                 "the rocket has left the gun", "stands at 0.00", "Barrel is free of Floor",
                 "has climbed 0.2"});
}

TEST(Physics, ScriptsCastRaysAndTestOverlaps) {
    ExpectLines({"nearest: Near 2.50 (0, 0, -1)", "in the water: Middle 5.00 (0, 0, -1)", "within 2: False",
                 "nowhere: False 0", "all: 3", "all and hidden: 4", "the plane: True",
                 "its picture: 0.75 0.38 10.00", "its back: False True", "around the middle:  Near Middle",
                 "beside it: False", "across: True", "width: 1.00"});
}

TEST(Physics, MotionIsSmoothAndOutlastsInactivity) {
    ExpectLines({"glides by 0.100", "glides by 0.100", "glides by 0.100", "still glides at 3.0",
                 "the passenger is 0.0 off its place, its hat 0.0",
                 "pushed to 2.1, the bystander stays at 12.5"});
}

TEST(Physics, JointsHoldUntilTheyBreak) {
    ExpectLines({"the flap stops at -60", "the weight hangs 1.2 down", "the lamp hangs at 4.0",
                 "the crane holds its load at 3.0", "breaks", "the joint is gone, the lamp falls"});
}
