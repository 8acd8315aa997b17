#include "Runtime/GUI/GUIClip.h"

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Input/Event.h"
#include "Runtime/Math/Quaternion.h"
#include "Tests/Camera/SceneFixture.h"

class GUIClipTest : public SceneTest {
 protected:
    void SetUp() override {
        SceneTest::SetUp();
        event.type = kMouseDrag;
    }
    void TearDown() override {
        GUIClip::EndThroughException();
        SceneTest::TearDown();
    }

    void Begin(const Vector2f& mouse, const Vector2f& delta = {}) {
        event.mousePosition = mouse;
        event.delta = delta;
        GUIClip::Begin(event, event.type);
    }
    void Push(const Rectf& rect, const Vector2f& scrollOffset = {}) {
        GUIClip::Push(event, event.type, rect, scrollOffset, {}, false);
    }
    void Pop() { GUIClip::Pop(event, event.type); }

    Event event;
};

TEST_F(GUIClipTest, PositionsAreCountedFromTheInnermostArea) {
    Begin({60, 70}, {2, 3});
    EXPECT_EQ(event.mousePosition, (Vector2f{60, 70}));
    Push({10, 20, 100, 100});
    Push({-5, 30, 50, 50}, {0, -8});
    // Cut at the outer area's left edge; the content stays where it was.
    EXPECT_EQ(event.mousePosition, (Vector2f{55, 28}));
    EXPECT_EQ(event.delta, (Vector2f{2, 3}));
    EXPECT_FALSE(GUIClip::GetEnabled());
    EXPECT_EQ(GUIClip::Unclip({0, 0}), (Vector2f{5, 42}));
    EXPECT_EQ(GUIClip::Clip({5, 42}), (Vector2f{0, 0}));
    EXPECT_EQ(GUIClip::ClipRect(GUIClip::UnclipRect({1, 2, 3, 4})), (Rectf{1, 2, 3, 4}));
    Pop();
    EXPECT_TRUE(GUIClip::GetEnabled());
    EXPECT_EQ(event.mousePosition, (Vector2f{50, 50}));
    Push({200, 0, 50, 50});
    EXPECT_FALSE(GUIClip::GetEnabled());
}

TEST_F(GUIClipTest, TheMatrixMovesDrawingAndTouchesAlike) {
    Begin({100, 60});
    Push({10, 10, 200, 100});
    Matrix4x4f matrix;
    matrix.SetScale({2, 2, 1});
    GUIClip::SetMatrix(event, event.type, matrix);
    EXPECT_EQ(event.mousePosition, (Vector2f{40, 20}));
    // Where a screen of 480 x 320 shows the place of the mouse.
    EXPECT_EQ(GUIClip::GetProjection().MultiplyPoint3({40, 20, 0}).x, 100 / 240.0f - 1);
    EXPECT_EQ(GUIClip::GetProjection().MultiplyPoint3({40, 20, 0}).y, 1 - 60 / 160.0f);
}

TEST_F(GUIClipTest, AMatrixMayHideEverythingButIsOtherwiseInvertible) {
    const auto scale = [](float x, float y, float z) {
        Matrix4x4f matrix;
        matrix.SetScale({x, y, z});
        return matrix;
    };
    Matrix4x4f turn;
    turn.SetTR({}, QuaternionFromAxisAngle({0, 0, 1}, 0.875f));
    const struct {
        Matrix4x4f matrix;
        bool isTaken;
    } cases[] = {{scale(0, 1, 1), true},
                 {scale(1, 0, 1), true},
                 {scale(0, 0, 0), true},
                 // Its entries are rounded.
                 {turn * scale(0, 1, 1) * turn, true},
                 {scale(1, 1, 0), false},
                 {Matrix4x4f(), false}};
    for (const auto& c : cases) {
        Begin({0, 0});
        testing::internal::CaptureStdout();
        GUIClip::SetMatrix(event, event.type, c.matrix);
        const std::string output = testing::internal::GetCapturedStdout();
        EXPECT_EQ(output.find("Ignoring invalid matrix") == std::string::npos, c.isTaken);
        EXPECT_EQ(GUIClip::GetMatrix(), c.isTaken ? c.matrix : Matrix4x4f::identity);
        EXPECT_NE(GUIClip::GetEnabled(), c.isTaken) << "nobody touches what is not visible";
    }
}

TEST_F(GUIClipTest, UnbalancedAreasAreReported) {
    const auto end = [](GUIEventType type) {
        testing::internal::CaptureStdout();
        GUIClip::End(type);
        return testing::internal::GetCapturedStdout();
    };
    Begin({});
    EXPECT_EQ(end(kMouseDown), "");
    EXPECT_NE(end(kMouseDown)
                  .find("You are popping more GUIClips than you are pushing. Make sure they are "
                        "balanced (type:0)"),
              std::string::npos);
    Begin({});
    Push({});
    EXPECT_NE(end(kLayout).find("You are pushing more GUIClips"), std::string::npos);
    EXPECT_EQ(end(kUsed), "");
    EXPECT_EQ(GUIClip::Clip({5, 5}), (Vector2f{0, 0}));
    testing::internal::CaptureStdout();
    Push({});
    Pop();
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_NE(output.find("GUIClip pushing empty stack not allowed."), std::string::npos);
    EXPECT_NE(output.find("Invalid GUIClip stack popping"), std::string::npos);
}

TEST_F(GUIClipTest, TheClipTextureIsOpaqueWithinTheRectangle) {
    PropertySheet sheet;
    PropertySheet* const outer = GetGlobalPropertySheet();
    SetGlobalPropertySheet(0, &sheet);
    const auto toTexture = [&](float x, float y) {
        return sheet.FindMatrix(FastPropertyName("_GUIClipTextureMatrix"))->MultiplyPoint3({x, y, 0});
    };
    SetGUIClipRect({10, 20, 100, 50});
    EXPECT_EQ(toTexture(10, 20), (Vector3f{0.25f, 0.25f, 1}));
    EXPECT_EQ(toTexture(110, 70), (Vector3f{0.75f, 0.75f, 1}));
    {
        const GUIClipRectScope inner({50, 0, 500, 30});
        EXPECT_EQ(GetGUIClipRect(), (Rectf{50, 20, 60, 10}));
        const GUIClipRectScope nothing({0, 0, 10, 10});
        EXPECT_GT(toTexture(50.5f, 20.5f).x, 1);
    }
    EXPECT_EQ(GetGUIClipRect(), (Rectf{10, 20, 100, 50}));
    SetGlobalPropertySheet(0, outer);
}
