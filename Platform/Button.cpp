#include "Platform/Button.h"

#include <cmath>

#include "Platform/Canvas.h"

namespace Platform {

static constexpr int kCornerRadius = 8;  // points
static constexpr float kTitleSize = 16;  // points
static constexpr Color kBorderColor = {0.55f, 0.55f, 0.55f};
static constexpr Color kTitleColor = {0.2f, 0.3f, 0.5f};

// Overlapping rectangles, each a point taller than the one before and as wide as the corners allow.
static void FillRounded(Canvas& canvas, const Rect& where, Color color) {
    for (int step = 0; step <= kCornerRadius; ++step) {
        const float x = kCornerRadius - std::sqrt(float(kCornerRadius * kCornerRadius - step * step));
        canvas.Fill(where.Inset(x, kCornerRadius - step), color);
    }
}

void Button::DrawContents(Canvas& canvas) {
    FillRounded(canvas, m_Frame, kBorderColor);
    FillRounded(canvas, m_Frame.Inset(1, 1), kWhite);
    canvas.DrawCenteredText(m_Title, m_Frame, kTitleSize, kTitleColor);
}

void Button::FingerLifted(Point) {
    if (onTapped) onTapped();
}

}  // namespace Platform
