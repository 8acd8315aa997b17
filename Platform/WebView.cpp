#include "Platform/WebView.h"

#include <algorithm>
#include <utility>

#include "Platform/Clock.h"
#include "Platform/Font.h"
#include "Platform/Window.h"

namespace Platform {

static constexpr float kMargin = 8;           // points
static constexpr float kParagraphGap = 6;     // points
static constexpr float kLineSpacing = 1.25f;  // times the text size

void WebView::LoadURL(const std::string& url) {
    m_Download.emplace(url);
    m_IsStartPending = true;
}

void WebView::LoadHTML(std::string_view html) {
    m_Download.reset();
    m_Lines.clear();
    m_Page = ExtractPageText(html);
    m_PageHeight = m_Scroll = 0;
}

void WebView::Update(bool) {
    if (!m_Download) return;
    if (std::exchange(m_IsStartPending, false)) {
        if (onStartLoad) onStartLoad();
        return;
    }
    // With recorded input, the frame in which the page arrives must not depend on the network's speed.
    const std::optional<Download::Result> result = m_Download->TakeResult(IsClockDrivenByFrames());
    if (!result) return;
    m_Download.reset();
    if (!result->error.empty()) {
        if (onFailLoad) onFailLoad(result->error);
        return;
    }
    LoadHTML(result->body);
    if (onFinishLoad) onFinishLoad();
}

void WebView::FingerDragged(Point from, Point to) {
    const float scroll = m_Scroll + PictureToPhone(from).y - PictureToPhone(to).y;
    m_Scroll = std::clamp(scroll, 0.0f, std::max(0.0f, m_PageHeight - m_Frame.height));
}

// Removes the words that fit into one line from the text. A word wider than the line is broken anywhere.
static std::string_view TakeLine(const Canvas& canvas, std::string_view& text, float size, float width) {
    size_t length = 0;
    while (length < text.size()) {
        const size_t next = FirstCharacter(text.substr(length)).length;
        width -= canvas.MeasureText(text.substr(length, next), size);
        if (width < 0 && length > 0) break;
        length += next;
    }
    if (length < text.size()) length = std::min(length, text.substr(0, length + 1).rfind(' '));
    const std::string_view line = text.substr(0, length);
    text.remove_prefix(length);
    if (text.starts_with(' ')) text.remove_prefix(1);
    return line;
}

void WebView::LayOut(const Canvas& canvas) {
    const float width = m_Frame.width - 2 * kMargin;
    float y = kMargin;
    for (const auto& [text, style] : m_Page) {
        for (std::string_view rest = text; !rest.empty(); y += style.size * kLineSpacing) {
            const std::string_view line = TakeLine(canvas, rest, style.size, width);
            const float indent = style.centered ? (width - canvas.MeasureText(line, style.size)) / 2 : 0;
            m_Lines.push_back({line, {kMargin + indent, y}, &style});
        }
        y += kParagraphGap;
    }
    m_PageHeight = y;
}

void WebView::DrawContents(Canvas& canvas) {
    canvas.Fill(m_Frame, kWhite);
    if (m_Lines.empty()) LayOut(canvas);
    for (const Line& line : m_Lines) {
        const float top = line.position.y - m_Scroll;
        // The canvas does not clip.
        if (top < 0 || top + line.style->size > m_Frame.height) continue;
        canvas.DrawText(line.text, {m_Frame.x + line.position.x, m_Frame.y + top}, line.style->size,
                        line.style->color);
    }
}

}  // namespace Platform
