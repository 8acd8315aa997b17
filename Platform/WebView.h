#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Platform/Download.h"
#include "Platform/PageText.h"
#include "Platform/View.h"

namespace Platform {

// Shows the text of a web page (see PageText.h) on white, wrapped to the view's width. Dragging scrolls it.
class WebView : public View {
 public:
    using View::View;

    // Called between frames while the view is shown: first the start, then one of the other two.
    std::function<void()> onStartLoad;
    std::function<void()> onFinishLoad;
    std::function<void(const std::string& error)> onFailLoad;

    // Both cancel a load in progress.
    void LoadURL(const std::string& url);
    void LoadHTML(std::string_view html);
    const std::vector<Paragraph>& GetPage() const { return m_Page; }

    void Update(bool isActive) override;
    void FingerDragged(Point from, Point to) override;

 private:
    struct Line {
        std::string_view text;
        Point position;  // relative to the top left of the page
        const TextStyle* style;
    };

    void DrawContents(Canvas& canvas) override;
    void LayOut(const Canvas& canvas);

    std::optional<Download> m_Download;
    bool m_IsStartPending = false;
    std::vector<Paragraph> m_Page;
    std::vector<Line> m_Lines;  // point into m_Page; empty until the page is first drawn
    float m_PageHeight = 0;
    float m_Scroll = 0;  // points
};

}  // namespace Platform
