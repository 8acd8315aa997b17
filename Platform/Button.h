#pragma once

#include <functional>
#include <string>

#include "Platform/View.h"

namespace Platform {

// A rounded rectangle with a title. What lies behind it shows at its corners.
class Button : public View {
 public:
    Button(const Rect& frame, std::string title) : View(frame), m_Title(std::move(title)) {}

    // Called when a finger that came down on the button is lifted inside it.
    std::function<void()> onTapped;

    void FingerLifted(Point) override;

 private:
    void DrawContents(Canvas& canvas) override;

    std::string m_Title;
};

}  // namespace Platform
