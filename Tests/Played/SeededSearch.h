#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "Tests/Played/PlayedGame.h"

// The seeds of a search: a few in the short run, or what NAME_SEEDS and NAME_FIRST_SEED ask for.
class SeededSearch {
 public:
    static constexpr int kPlayersAtOnce = 3;

    SeededSearch(const std::string& name, int shortRun)
        : m_FirstSeed(GetNumberFromEnvironment((name + "_FIRST_SEED").c_str(), 1)),
          m_SeedCount(GetNumberFromEnvironment((name + "_SEEDS").c_str(), shortRun)) {}

    int GetSeedCount() const { return m_SeedCount; }

    // Plays each seed once, on kPlayersAtOnce threads; `player` is the thread's index.
    void Run(const std::function<void(int seed, size_t player)>& play) const {
        std::atomic<int> nextSeed = m_FirstSeed;
        std::vector<std::jthread> threads;
        for (size_t player = 0; player < kPlayersAtOnce; ++player) {
            threads.emplace_back([&, player] {
                for (int seed; (seed = nextSeed++) < m_FirstSeed + m_SeedCount;) play(seed, player);
            });
        }
    }

    // Plays a game whose scripts read the seed as the phone's tilt, log the faults that they find, and then
    // "done".
    void ExpectNoFault(const std::string& name, int lastFrame) const {
        Run([&](int seed, size_t) {
            const PlayedGame game = Play(
                name, "0 tilt " + std::to_string(seed) + " 0 0\n" + std::to_string(lastFrame) + " quit\n");
            SCOPED_TRACE("seed " + std::to_string(seed));
            EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
            EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"done"});
            EXPECT_FALSE(game.Says("Exception"));
        });
    }

 private:
    int m_FirstSeed;
    int m_SeedCount;
};
