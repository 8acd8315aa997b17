#include "Tests/Played/Tour.h"

#include <algorithm>
#include <array>

#include "Runtime/Utilities/StringUtility.h"

static constexpr int kScreenWidth = 480;
static constexpr int kScreenHeight = 320;
static constexpr int kLongestStroke = 20;  // points a frame
static constexpr int kMeanFramesPerTouch = 12;
static constexpr int kMeanFramesBetweenPauses = 200;

namespace {

// The standard's distributions differ between libraries; the remainder gives the same numbers everywhere.
int Below(int limit, std::mt19937& random) {
    return static_cast<int>(random() % static_cast<unsigned>(limit));
}

class Finger {
 public:
    // Returns the phase of this frame's touch, or null if the finger stays off the screen.
    const char* Move(std::mt19937& random) {
        const bool changes = Below(kMeanFramesPerTouch, random) == 0;
        if (m_IsDown) {
            x = std::clamp(x + Below(2 * kLongestStroke + 1, random) - kLongestStroke, 0, kScreenWidth - 1);
            y = std::clamp(y + Below(2 * kLongestStroke + 1, random) - kLongestStroke, 0, kScreenHeight - 1);
            m_IsDown = !changes;
            return m_IsDown ? "moved" : "ended";
        }
        if (!changes) return nullptr;
        x = Below(kScreenWidth, random);
        y = Below(kScreenHeight, random);
        m_IsDown = true;
        return "began";
    }

    int x = 0;
    int y = 0;

 private:
    bool m_IsDown = false;
};

}  // namespace

std::string MakeTourInput(const Tour& tour, std::mt19937& random) {
    // Without any tilt along x, the game would seed its random numbers from the clock.
    std::string input = FormatString("0 tilt 0.5 %d %d\n", tour.level, tour.framesPerLevel);
    std::array<Finger, 3> fingers;
    for (int frame = 1; frame < tour.lastFrame; ++frame) {
        for (size_t id = 0; id < fingers.size(); ++id) {
            Finger& finger = fingers[id];
            if (const char* phase = finger.Move(random))
                input += FormatString("%d touch %zu %s %d %d\n", frame, id, phase, finger.x, finger.y);
        }
        if (Below(kMeanFramesBetweenPauses, random) == 0)
            input += FormatString("%d inactive\n%d active\n", frame, frame + 1);
    }
    return input + FormatString("%d quit\n", tour.lastFrame);
}
