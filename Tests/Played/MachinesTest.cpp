#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// All machines run side by side in one game, and log under their own names.
static void ExpectReports(const std::string& machine, const Lines& expected) {
    static const PlayedGame game = Play("Machines", "260 quit\n");
    const std::string prefix = machine + ": ";
    Lines reports;
    for (const std::string& line : game.GetJournal())
        if (line.starts_with(prefix)) reports.push_back(line.substr(prefix.size()));
    EXPECT_EQ(reports, expected) << game.GetOutput();
}

// Each spring yields by 2452 N / 30000 N/m; 2550 N accelerate 1020 kg; the wheelbase is 2.8 m.
TEST(Machines, CarsDriveSteerAndBrake) {
    ExpectReports("Car", {"stands at 0.72 on Ground, 2.5 kN a wheel", "reaches 5.0 m/s at 119 rpm",
                          "turns on a radius of 16 m", "brakes to 0.0 m/s", "drops to 0.2, grounded False"});
}

TEST(Machines, ScriptsDriveConfigurableJoints) {
    ExpectReports("Arm", {"moves by 1.0, 0 degrees off its target", "stops at -1.5"});
}

TEST(Machines, ScriptsSetTheRecordsOfHinges) {
    ExpectReports("Door", {"opens to 45 at 90", "bounces back at -45", "closes to -20"});
}

TEST(Machines, RagDollsStayTogetherAndComeToRest) {
    ExpectReports("RagDoll", {"stays together True, reaches its limits True, ends within them True",
                              "lies on the ground True, sleeps True"});
}

TEST(Machines, ConstantForcesActWhileEnabled) {
    ExpectReports("Rocket", {"flies at 3.0, spins at 2.0", "coasts at 3.0, falls at 9.8"});
}
