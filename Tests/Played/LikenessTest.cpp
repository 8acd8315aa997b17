#include <gtest/gtest.h>

#include "Tests/Played/SeededSearch.h"

// The game quits by itself long before this frame.
constexpr int kLastFrame = 300;

TEST(Likeness, AChangedSceneLooksLikeItsCopyAndEachCameraLikeItsPartOfThePicture) {
    SeededSearch("LIKENESS", 6).ExpectNoFault("Likeness", kLastFrame);
}
