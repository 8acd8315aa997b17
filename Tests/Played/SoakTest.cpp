#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "Tests/Played/PlayedGame.h"
#include "Tests/Played/Tour.h"

namespace {

// What the player holds in the empty level that ends each round.
struct Holdings {
    int objects = 0;
    int kilobytes = 0;
};

std::vector<Holdings> GetRounds(const PlayedGame& game) {
    std::vector<Holdings> rounds;
    for (const std::string& line : game.GetJournal("round")) {
        Holdings& round = rounds.emplace_back();
        EXPECT_EQ(std::sscanf(line.c_str(), "%d objects, %d kB", &round.objects, &round.kilobytes), 2);
        std::printf("round %zu: %s\n", rounds.size(), line.c_str());
    }
    return rounds;
}

// Every report ends with its place in the source. What the game logs has the same place as the journal.
std::vector<std::string> GetReports(const PlayedGame& game) {
    std::vector<std::string> reports;
    std::string placeOfLogs;
    std::istringstream lines(game.GetOutput());
    for (std::string line; std::getline(lines, line);) {
        const size_t place = line.find("Filename: ");
        if (place == std::string::npos) continue;
        if (line.find("# round: ") != std::string::npos) placeOfLogs = line.substr(place);
        reports.push_back(line);
    }
    if (!placeOfLogs.empty())
        std::erase_if(reports, [&](const std::string& line) { return line.ends_with(placeOfLogs); });
    return reports;
}

}  // namespace

TEST(Soak, TheGameRunsWithoutErrorsAndWithoutGrowing) {
    constexpr int kShortRun = 160;  // frames
    constexpr int kLongestStay = 1000;
    constexpr int kFewestRounds = 4;
    constexpr int kSpareSeconds = 120;
    constexpr int kFewestFramesPerSecond = 10;
    constexpr int kToleratedKilobytes = 8 * 1024;

    const int frames = GetNumberFromEnvironment("SOAK_FRAMES", kShortRun);
    std::mt19937 random(static_cast<unsigned>(GetNumberFromEnvironment("SOAK_SEED", 1)));
    const Tour tour = {.framesPerLevel = std::min(kLongestStay, frames / (kFewestRounds * kTourLevelCount)),
                       .lastFrame = frames};
    const PlayedGame game = PlayBundle(GetBundleOf("Tour"), MakeTourInput(tour, random), MakeHome(),
                                       kSpareSeconds + frames / kFewestFramesPerSecond);
    EXPECT_EQ(game.GetExitStatus(), 0) << game.GetOutput();
    EXPECT_EQ(GetReports(game), std::vector<std::string>{});

    const std::vector<Holdings> rounds = GetRounds(game);
    ASSERT_GE(rounds.size(), 2u);
    EXPECT_LE(rounds.back().objects, rounds.front().objects);
    // A short run ends before the allocators have settled.
    if (tour.framesPerLevel == kLongestStay) {
        EXPECT_LE(rounds.back().kilobytes, rounds.front().kilobytes + kToleratedKilobytes);
    }
}
