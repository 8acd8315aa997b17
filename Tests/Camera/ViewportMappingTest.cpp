#include "Runtime/Camera/ViewportMapping.h"

#include "Platform/Window.h"
#include "Tests/Camera/SceneFixture.h"

class ViewportMappingTest : public SceneTest {
 protected:
    void TearDown() override {
        Platform::SetOrientation(Platform::kPortrait);
        SceneTest::TearDown();
    }
};

static void PrintTo(const RectInt& rect, std::ostream* stream) {
    *stream << "(" << rect.x << ", " << rect.y << ", " << rect.width << ", " << rect.height << ")";
}

TEST_F(ViewportMappingTest, RectanglesAreRoundedToTheNearestPixels) {
    EXPECT_EQ(RoundRectToInt({2.5f, -2.5f, 0.49f, -0.5f}), (RectInt{3, -3, 0, -1}));
    EXPECT_EQ(RoundRectToInt({3e20f, -3e20f, NAN, 1}), (RectInt{1 << 24, -(1 << 24), 0, 1}));
}

// The surface's origin is the phone's bottom left corner in portrait.
TEST_F(ViewportMappingTest, RectanglesMapToThePortraitSurface) {
    static constexpr struct {
        int orientation;
        RectInt picture, surface;
    } kCases[] = {
        {1, {10, 20, 100, 200}, {10, 20, 100, 200}},   {2, {0, 0, 160, 240}, {160, 240, 160, 240}},
        {2, {10, 20, 100, 200}, {210, 260, 100, 200}}, {3, {0, 0, 240, 320}, {0, 240, 320, 240}},
        {3, {10, 20, 100, 200}, {20, 370, 200, 100}},  {4, {0, 0, 240, 320}, {0, 0, 320, 240}},
        {4, {10, 20, 100, 200}, {100, 10, 200, 100}},
    };
    for (const auto& [orientation, picture, surface] : kCases) {
        Platform::SetOrientation(Platform::Orientation(orientation));
        GetRenderManager().SetWindowRects(orientation < 3 ? Rectf{0, 0, 320, 480} : Rectf{0, 0, 480, 320});
        EXPECT_EQ(MapRectToScreen(picture), surface) << "orientation " << orientation;
    }
}
