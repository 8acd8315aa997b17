#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <span>
#include <sstream>

#include "Tests/Played/PlayedGame.h"
#include "Tests/Played/Tour.h"

namespace {

// What the player holds in the empty level that ends each round.
struct Holdings {
    int objects = 0;
    int allocatedKilobytes = 0;
    int residentKilobytes = 0;
};

std::vector<Holdings> GetRounds(const PlayedGame& game) {
    std::vector<Holdings> rounds;
    for (const std::string& line : game.GetJournal("round")) {
        Holdings& round = rounds.emplace_back();
        EXPECT_EQ(std::sscanf(line.c_str(), "%d objects, %d kB allocated, %d kB resident", &round.objects,
                              &round.allocatedKilobytes, &round.residentKilobytes),
                  3);
        std::printf("round %zu: %s\n", rounds.size(), line.c_str());
    }
    return rounds;
}

// A leak raises even the lowest figures of several rounds; a buffer that happens to be full does not.
Holdings GetLowest(std::span<const Holdings> rounds) {
    Holdings lowest = rounds.front();
    for (const Holdings& round : rounds) {
        lowest.objects = std::min(lowest.objects, round.objects);
        lowest.allocatedKilobytes = std::min(lowest.allocatedKilobytes, round.allocatedKilobytes);
        lowest.residentKilobytes = std::min(lowest.residentKilobytes, round.residentKilobytes);
    }
    return lowest;
}

// Compares the last quarter of the rounds with the second. The first is left out, because the driver compiles
// code for each new combination of render states, and keeps almost 1 MB for each.
void ExpectNoGrowth(std::span<const Holdings> rounds) {
    constexpr size_t kRoundsToSettle = 3;
    constexpr int kToleratedAllocatedKilobytes = 3 * 1024;
    // The driver's upload buffers fragment the heap, which then grows by 1 MB now and then without any leak.
    // With GALLIUM_NOOP they do leak.
    constexpr int kToleratedResidentKilobytes = 16 * 1024;

    const size_t skipped = rounds.size() / 4;
    const size_t compared = std::max<size_t>(skipped, 1);
    const Holdings early = GetLowest(rounds.subspan(skipped, compared));
    const Holdings late = GetLowest(rounds.last(compared));
    EXPECT_LE(late.objects, early.objects);
    if (skipped < kRoundsToSettle) return;
    EXPECT_LE(late.allocatedKilobytes - early.allocatedKilobytes, kToleratedAllocatedKilobytes);
    EXPECT_LE(late.residentKilobytes - early.residentKilobytes, kToleratedResidentKilobytes);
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
    ExpectNoGrowth(rounds);
}
