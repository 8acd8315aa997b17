#include "Platform/Touches.h"

#include <gtest/gtest.h>

#include "Platform/Fingers.h"
#include "Runtime/Utilities/StringUtility.h"

using namespace Platform;

class TouchesTest : public testing::Test {
 protected:
    struct Change {
        uint32_t id;
        TouchPhase phase;
        size_t touchesOnGlass;
        bool operator==(const Change&) const = default;
    };

    TouchesTest() {
        m_Screen.SetListener([this](std::span<const Touch> changed, std::span<const Touch> all) {
            for (const Touch& touch : changed) {
                m_Changes.push_back({touch.id, touch.phase, all.size()});
                m_Last = touch;
            }
        });
    }

    TouchScreen m_Screen;
    std::vector<Change> m_Changes;
    Touch m_Last;
};

TEST_F(TouchesTest, EachContactGetsANewTouchID) {
    m_Screen.Begin(5, {10, 10}, 1);
    m_Screen.Begin(6, {20, 20}, 1);
    m_Screen.Move(5, {12, 15}, 1.5);
    EXPECT_EQ(m_Last.previousLocation.y, 10);
    EXPECT_EQ(m_Last.location.y, 15);
    EXPECT_EQ(m_Last.timestamp, 1.5);
    m_Screen.End(5, {12, 15}, 2);
    m_Screen.Move(5, {0, 0}, 2);
    m_Screen.Begin(5, {10, 10}, 3);
    m_Screen.CancelAll(4);
    m_Screen.End(6, {20, 20}, 5);

    using enum TouchPhase;
    EXPECT_EQ(m_Changes, (std::vector<Change>{{1, kBegan, 1},
                                              {2, kBegan, 2},
                                              {1, kMoved, 2},
                                              {1, kEnded, 2},
                                              {3, kBegan, 2},
                                              {3, kCanceled, 2},
                                              {2, kCanceled, 1}}));
}

TEST_F(TouchesTest, CountsConsecutiveNearbyTaps) {
    const struct {
        double began;
        Point where;
        int taps;
        double seconds = 0.05;
        float strayed = 0;  // and came back
    } cases[] = {
        {1.0, {100, 100}, 1},           {1.2, {110, 95}, 2},
        {1.5, {100, 100}, 3},           {2.0, {100, 100}, 1},  // too late
        {2.2, {200, 100}, 1},                                  // too far away
        {2.4, {200, 100}, 2, 0.05, 25}, {2.6, {200, 100}, 1},  // after a drag
        {2.8, {200, 100}, 2, 0.3},      {3.3, {200, 100}, 1},  // after a press
    };
    for (const auto& tap : cases) {
        m_Screen.Begin(1, tap.where, tap.began);
        m_Screen.Move(1, {tap.where.x + tap.strayed, tap.where.y}, tap.began);
        m_Screen.End(1, tap.where, tap.began + tap.seconds);
        EXPECT_EQ(m_Last.tapCount, tap.taps) << "at " << tap.began;
    }
}

TEST_F(TouchesTest, WithoutMultipleTouchOnlyTheFirstFingerCounts) {
    m_Screen.SetMultipleTouchEnabled(false);
    m_Screen.Begin(1, {0, 0}, 0);
    m_Screen.Begin(2, {0, 0}, 0);
    m_Screen.End(1, {0, 0}, 0);
    m_Screen.Move(2, {0, 0}, 0);
    m_Screen.Begin(3, {0, 0}, 0);
    using enum TouchPhase;
    EXPECT_EQ(m_Changes, (std::vector<Change>{{1, kBegan, 1}, {1, kEnded, 1}, {2, kBegan, 1}}));
}

TEST(MouseFingersTest, ControlAddsASecondFinger) {
    std::string journal;
    MainTouchScreen().SetListener([&](std::span<const Touch> changed, std::span<const Touch>) {
        static constexpr const char* names[] = {"began", "moved", "stationary", "ended", "cancelled"};
        for (const Touch& touch : changed)
            journal += FormatString("%s %g %g, ", names[static_cast<int>(touch.phase)], touch.location.x,
                                    touch.location.y);
    });
    const auto takeJournal = [&] { return std::exchange(journal, ""); };
    Fingers fingers;
    MouseFingers mouse(fingers);

    // Held before the press, it mirrors the finger about the middle of the picture.
    mouse.Control(true, 0);
    mouse.Button(true, {100, 100}, 0);
    mouse.Move({110, 90}, 0);
    mouse.Button(false, {110, 90}, 0);
    mouse.Control(false, 0);
    EXPECT_EQ(takeJournal(),
              "began 100 100, began 220 380, moved 110 90, moved 210 390, ended 110 90, ended 210 390, ");

    // Pressed during a drag, it leaves that finger where it is.
    mouse.Button(true, {50, 60}, 0);
    mouse.Control(true, 0);
    mouse.Button(false, {50, 60}, 0);
    mouse.Move({200, 60}, 0);
    mouse.Button(true, {200, 60}, 0);
    mouse.Move({200, 70}, 0);
    mouse.Button(false, {200, 70}, 0);
    mouse.Control(false, 0);
    EXPECT_EQ(takeJournal(), "began 50 60, began 200 60, moved 200 70, ended 200 70, ended 50 60, ");
    MainTouchScreen().SetListener({});
}
