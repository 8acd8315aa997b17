#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// A frame is a second. Fifty crowds take 15 each, or twice as many if all of them slide.
constexpr int kLastFrame = 1500;

TEST(Coincidences, ThingsAtRoundPlacesPartSlideAndRest) {
    SeededSearch("COINCIDENCES", 2).ExpectNoFault("Coincidences", kLastFrame);
}
