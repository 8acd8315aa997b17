#include <gtest/gtest.h>

#include <random>

#include "Runtime/Utilities/StringUtility.h"
#include "Tests/Played/SeededSearch.h"

// One or two fingers at a time, anywhere, and letters for the text fields that they hit.
static std::string MakeInput(int seed) {
    constexpr int kFirstTouch = 10, kLastTouch = 90;
    std::mt19937 random(static_cast<uint32_t>(seed));
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<uint32_t>(count)); };
    std::string input = FormatString("0 tilt %d 0 0\n", seed);
    for (int frame = kFirstTouch; frame < kLastTouch; frame += 8) {
        const int fingers = 1 + pick(2);
        for (int finger = 0; finger < fingers; ++finger) {
            const int x = pick(320), y = pick(480);
            input += FormatString("%d touch %d began %d %d\n", frame + pick(2), finger, x, y);
            input += FormatString("%d touch %d ended %d %d\n", frame + 4 + pick(2), finger, x, y);
        }
        input += FormatString("%d text a\n", frame + 6);
        if (pick(2) == 0) input += FormatString("%d key return\n", frame + 7);
    }
    return input + FormatString("%d quit\n", kLastTouch + 10);
}

TEST(Untouched, WhatNoFingerIsOnStaysAsItWas) {
    constexpr int kShortRun = 4;
    SeededSearch("UNTOUCHED", kShortRun).Run([](int seed, size_t) {
        const PlayedGame game = Play("Untouched", MakeInput(seed));
        SCOPED_TRACE("seed " + std::to_string(seed));
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{});
        EXPECT_FALSE(game.Says("Exception"));
    });
}
