#include "Platform/Keyboard.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "Platform/Canvas.h"
#include "Platform/Clock.h"
#include "Platform/Font.h"
#include "Platform/Window.h"

namespace Platform {

// In points.
static constexpr float kTextSize = 18;
static constexpr float kLineHeight = 20;
static constexpr float kMargin = 6;
static constexpr float kDoneWidth = 50;
static constexpr float kDoneTextSize = 15;
static constexpr float kCaretWidth = 2;

static constexpr Color kToolbarColor = {0.45f, 0.5f, 0.58f};
static constexpr Color kAlertToolbarColor = {0, 0, 0, 0.8f};
static constexpr Color kAccentColor = {0.2f, 0.4f, 0.85f};
static constexpr Color kPlaceholderColor = {0.6f, 0.6f, 0.6f};

void Keyboard::Open(const KeyboardSettings& settings, const std::string& text) {
    const bool wasOpen = std::exchange(m_Open, true);
    if (!wasOpen) AddLayer(*this);
    m_ReportedWidth = 0;
    m_Settings = settings;
    m_Toolbar = m_Text = {};
    Field(settings.multiline).SetText(text);
    if (IsWindowOpen()) SDL_StartTextInput();
    // From one text to the next the strip stays visible.
    if (wasOpen) Update(true);
}

void Keyboard::Close() {
    if (!m_Open) return;
    RemoveLayer(*this);
    m_Open = false;
    if (IsWindowOpen()) SDL_StopTextInput();
}

void Keyboard::PlaceStrip(const Rect& toolbar, const Rect& text) {
    m_Toolbar = toolbar;
    m_Text = text;
}

void Keyboard::Update(bool) {
    const Size picture = PictureSize();
    if (picture.width == m_ReportedWidth) return;
    m_ReportedWidth = picture.width;
    if (onShown) onShown({0, float(picture.height), float(picture.width), 0});
}

// The two pads have few keys; the other types can switch to every character.
static bool HasKeyFor(KeyboardType type, char character) {
    const bool isDigit = character >= '0' && character <= '9';
    if (type == KeyboardType::kNumberPad) return isDigit;
    if (type == KeyboardType::kPhonePad)
        return isDigit || character == '+' || character == '*' || character == '#';
    return true;
}

void Keyboard::Type(std::string text) {
    if (!m_Open) return;
    std::erase_if(text, [this](char character) { return !HasKeyFor(m_Settings.type, character); });
    Field(m_Settings.multiline).Type(text);
}

void Keyboard::Press(Key key) {
    if (!m_Open) return;
    if (key == Key::kReturn && m_Settings.multiline) {
        Type("\n");
    } else if (key == Key::kReturn || key == Key::kEscape) {
        if (onDone) onDone();
    } else {
        Field(m_Settings.multiline).Press(key);
    }
}

bool Keyboard::Covers(Point point) const {
    return IsStripVisible() && (m_Toolbar.Contains(point) || m_Text.Contains(point));
}

void Keyboard::FingerLifted(Point point) {
    if (DoneButton().Contains(point) && onDone) onDone();
}

Rect Keyboard::DoneButton() const {
    return {m_Toolbar.x + m_Toolbar.width - kDoneWidth - kMargin, m_Toolbar.y + kMargin, kDoneWidth,
            m_Toolbar.height - 2 * kMargin};
}

void Keyboard::Draw(Canvas& canvas) {
    if (!IsStripVisible()) return;
    const Rect done = DoneButton();
    canvas.Fill(m_Toolbar, m_Settings.alert ? kAlertToolbarColor : kToolbarColor);
    canvas.Fill(done, kAccentColor);
    canvas.DrawCenteredText("Done", done, kDoneTextSize, kWhite);
    canvas.Fill(m_Text, kWhite);
    DrawText(canvas);
}

namespace {

// The byte range of one displayed line.
struct Line {
    size_t start = 0;
    size_t end = 0;
};

}  // namespace

// Breaks at newlines, and where the next character would not fit.
static std::vector<Line> BreakIntoLines(const Canvas& canvas, std::string_view text, float width) {
    std::vector<Line> lines(1);
    float lineWidth = 0;
    for (size_t place = 0; place < text.size();) {
        const Character character = FirstCharacter(text.substr(place));
        const bool isLineEnd = text[place] == '\n';
        const float advance = canvas.MeasureText(text.substr(place, character.length), kTextSize);
        if (isLineEnd || lineWidth + advance > width) {
            lines.push_back({place + (isLineEnd ? 1 : 0), 0});
            lineWidth = 0;
        }
        place += character.length;
        lines.back().end = place;
        if (!isLineEnd) lineWidth += advance;
    }
    return lines;
}

// Scrolls so that the caret's line is visible. A single-line field is wrapped in the same way and shows only
// the caret's segment.
void Keyboard::DrawText(Canvas& canvas) const {
    const TextField& field = Field(m_Settings.multiline);
    std::string text = field.GetText();
    size_t caret = field.GetCaret();
    if (m_Settings.secure) {
        const auto dots = [](std::string_view hidden) {
            std::string shown;
            for (; !hidden.empty(); hidden.remove_prefix(FirstCharacter(hidden).length)) shown += "•";
            return shown;
        };
        caret = dots(text.substr(0, caret)).size();
        text = dots(text);
    }

    const Point corner = {m_Text.x + kMargin, m_Text.y + kMargin};
    if (text.empty() && !m_Settings.multiline) {
        canvas.DrawText(m_Settings.placeholder, corner, kTextSize, kPlaceholderColor);
    }
    const std::vector<Line> lines = BreakIntoLines(canvas, text, m_Text.width - 2 * kMargin);
    size_t caretLine = lines.size() - 1;
    while (caretLine > 0 && lines[caretLine].start > caret) --caretLine;
    const size_t fitting = std::max(1.0f, std::floor((m_Text.height - kMargin) / kLineHeight));
    const size_t first = caretLine + 1 > fitting ? caretLine + 1 - fitting : 0;

    for (size_t i = first; i < std::min(first + fitting, lines.size()); ++i) {
        const float y = corner.y + (i - first) * kLineHeight;
        const std::string_view line =
            std::string_view(text).substr(lines[i].start, lines[i].end - lines[i].start);
        canvas.DrawText(line, {corner.x, y}, kTextSize, kBlack);
        const bool blinksOn = std::fmod(ClockSeconds(), 1.0) < 0.5;
        if (i == caretLine && blinksOn) {
            const float x = canvas.MeasureText(line.substr(0, caret - lines[i].start), kTextSize);
            canvas.Fill({corner.x + x, y, kCaretWidth, kTextSize}, kAccentColor);
        }
    }
}

Keyboard& MainKeyboard() {
    static Keyboard keyboard;
    return keyboard;
}

}  // namespace Platform
