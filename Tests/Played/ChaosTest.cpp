#include <gtest/gtest.h>

#include <mutex>
#include <string>

#include "Tests/Played/PlayedGame.h"
#include "Tests/Played/SeededSearch.h"

// The game has asked to quit long before this frame.
constexpr int kLastFrame = 200;

// Touches wander over the cameras' viewport, and the game is paused once.
static std::string MakeInput(int seed) {
    constexpr int kFramesPerTouch = 4;
    constexpr int kPauseFrame = 40;
    std::string input = "0 tilt " + std::to_string(seed) + " 0 0\n";
    for (int frame = 0; frame < kLastFrame; frame += kFramesPerTouch) {
        const std::string position = std::to_string(135 + frame * 7 % 50) + " 245\n";
        if (frame == kPauseFrame) input += std::to_string(frame) + " inactive\n";
        if (frame == kPauseFrame) input += std::to_string(frame + 1) + " active\n";
        input += std::to_string(frame + 1) + " touch 0 began " + position;
        input += std::to_string(frame + 3) + " touch 0 ended " + position;
    }
    return input + std::to_string(kLastFrame) + " quit\n";
}

TEST(Chaos, ScriptsMayDoAnythingInAnyCallback) {
    constexpr int kShortRun = 4;
    const SeededSearch search("CHAOS", kShortRun);
    std::mutex outputMutex;
    std::string allOutput;
    search.Run([&](int seed, size_t) {
        const PlayedGame game = Play("Chaos", MakeInput(seed));
        SCOPED_TRACE("seed " + std::to_string(seed));
        EXPECT_EQ(game.GetExitStatus(), 0) << game.GetEndOfOutput();
        EXPECT_EQ(game.GetJournal(), std::vector<std::string>{"0 enabled, 0 left"});
        EXPECT_FALSE(game.Says("Exception"));
        const std::lock_guard lock(outputMutex);
        allOutput += game.GetOutput();
    });
    if (search.GetSeedCount() < kShortRun) return;

    // A scene that no longer provokes a kind of callback would pass without testing it.
    for (const std::string callback : {"constructor",
                                       "Awake",
                                       "FixedUpdate",
                                       "coroutine",
                                       "Invoke",
                                       "SendMessage",
                                       "OnLevelWasLoaded",
                                       "OnApplicationPause",
                                       "OnBecameInvisible",
                                       "OnWillRenderObject",
                                       "OnPostRender",
                                       "OnRenderObject",
                                       "OnRenderImage",
                                       "OnApply",
                                       "OnCollisionEnter",
                                       "OnTriggerEnter",
                                       "OnJointBreak",
                                       "OnControllerColliderHit",
                                       "OnParticleCollision",
                                       "animation event",
                                       "OnMouseDown",
                                       "OnGUI"})
        EXPECT_NE(allOutput.find("heard " + callback + ";"), std::string::npos) << callback;
}
