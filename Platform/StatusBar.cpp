#include "Platform/StatusBar.h"

#include <cmath>
#include <numbers>

#include "Platform/Canvas.h"
#include "Platform/Clock.h"
#include "Platform/Surface.h"

namespace Platform {

static constexpr Color kBarColor = {0.8f, 0.82f, 0.85f};
static constexpr int kSpinnerDots = 8;
// In points.
static constexpr float kBarHeight = 20;
static constexpr float kSpinnerRadius = 5;
static constexpr float kDotSize = 2;

StatusBar::StatusBar() : View({0, 0, kSurfaceWidth, kBarHeight}) {}

void StatusBar::DrawContents(Canvas& canvas) {
    canvas.Fill(m_Frame, kBarColor);
    if (!m_IsActivityIndicatorVisible) return;
    // The darkest dot goes round once a second.
    const int darkest = int(std::fmod(ClockSeconds(), 1.0) * kSpinnerDots);
    const float middle = (kBarHeight - kDotSize) / 2;
    for (int age = 0; age < kSpinnerDots; ++age) {
        const float angle = 2 * std::numbers::pi_v<float> * (darkest - age) / kSpinnerDots;
        canvas.Fill({middle + kSpinnerRadius * std::cos(angle), middle + kSpinnerRadius * std::sin(angle),
                     kDotSize, kDotSize},
                    {0, 0, 0, 1 - float(age) / kSpinnerDots});
    }
}

StatusBar& MainStatusBar() {
    static StatusBar bar;
    return bar;
}

}  // namespace Platform
