#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// A frame is a second, and each of fifty rides takes five at most.
constexpr int kLastFrame = 300;

// In long runs a few of a thousand rides fail: rag dolls, cars and small fast things that are just above a
// limit.
TEST(Curves, WhatMovesOverCurvedGroundDoesAsMechanicsSays) {
    SeededSearch("CURVES", 2).ExpectNoFault("Curves", kLastFrame);
}
