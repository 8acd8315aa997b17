#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// Ten courses take a thousand frames, or twice as many if characters move once a frame in one of them.
constexpr int kLastFrame = 3000;

TEST(Courses, WhoWalksDrivesRollsOrRidesArrives) {
    SeededSearch("COURSES", 3).ExpectNoFault("Courses", kLastFrame);
}
