#include <gtest/gtest.h>

#include <array>
#include <filesystem>

#include "Tests/Platform/TestMovie.h"
#include "Tests/Played/PlayedGame.h"
#include "Tests/Played/SeededSearch.h"

namespace {

// The game is done, and idle, well before this frame.
constexpr int kLastFrame = 900;

// A finger taps and drags all the time, so that the GUI has every kind of event.
std::string MakeInput(int seed) {
    constexpr int kFramesPerTouch = 3;
    const int onlyRound = GetNumberFromEnvironment("ARGUMENT_ROUND", 0);
    std::string input = "0 tilt " + std::to_string(seed) + " " + std::to_string(onlyRound) + " 0\n";
    for (int frame = 0; frame < kLastFrame; frame += kFramesPerTouch) {
        input += std::to_string(frame) + " touch 0 began 3 3\n";
        input += std::to_string(frame + 1) + " touch 0 moved 6 6\n";
        input += std::to_string(frame + 2) + " touch 0 ended 6 6\n";
    }
    return input + std::to_string(kLastFrame) + " quit\n";
}

void PlaySeed(int seed, const std::string& bundle, const std::string& home) {
    constexpr int kLimitInSeconds = 900;
    // Some seeds make several terrains of the largest size, which take hundreds of megabytes each.
    constexpr int kMaxPeakKilobytes = 2500 * 1024;

    SCOPED_TRACE("seed " + std::to_string(seed));
    const PlayedGame game = PlayBundle(bundle, MakeInput(seed), home, kLimitInSeconds);
    const std::string& output = game.GetOutput();
    const size_t lastRound = std::min(output.rfind("\nround "), output.size());
    ASSERT_EQ(game.GetExitStatus(), 0) << output.substr(lastRound, sizeof "round 99") << "\n...\n"
                                       << game.GetEndOfOutput();
    EXPECT_EQ(game.GetJournal("fails"), std::vector<std::string>{});
    ASSERT_EQ(game.GetJournal("peak kB").size(), 1u) << "The game did not come to its end.";
    const int peakKilobytes = std::stoi(game.GetJournal("peak kB")[0]);
    EXPECT_LT(peakKilobytes, kMaxPeakKilobytes);
    // No object of class WWW can be made. A search that misses many more members has lost its specimens.
    constexpr size_t kMaxMissedMembers = 40;
    const size_t missedCount = game.GetJournal("not called").size();
    EXPECT_LE(missedCount, kMaxMissedMembers);
    std::printf("Seed %d: all but %zu of %s members called, %d MB at the peak\n", seed, missedCount,
                game.GetJournal("members")[0].c_str(), peakKilobytes / 1024);
}

}  // namespace

TEST(Arguments, HostileValuesNeitherEndThePlayerNorStopASubsystem) {
    constexpr int kShortRun = 1;
    constexpr int kMoviePictures = 1;
    const std::string bundle = CopyBundleOf("Arguments");
    std::filesystem::create_directory(bundle + "/Data/Raw");
    MakeTestMovie(bundle + "/Data/Raw/short.mov", kMoviePictures);

    std::array<std::string, SeededSearch::kPlayersAtOnce> homes;
    for (std::string& home : homes) home = MakeHome();
    SeededSearch("ARGUMENT", kShortRun).Run([&](int seed, size_t player) {
        PlaySeed(seed, bundle, homes[player]);
    });
}
