#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// A frame is a second, and each of fifty worlds takes 25 at most.
constexpr int kLastFrame = 1250;

TEST(Worlds, ThingsMoveAndRestAsMechanicsSays) {
    SeededSearch("WORLDS", 2).ExpectNoFault("Worlds", kLastFrame);
}
