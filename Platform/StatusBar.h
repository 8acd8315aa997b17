#pragma once

#include "Platform/View.h"

namespace Platform {

// The bar along the top of the phone. It is hidden at start.
class StatusBar : public View {
 public:
    StatusBar();

    // The spinner that indicates network activity.
    void SetActivityIndicatorVisible(bool visible) { m_IsActivityIndicatorVisible = visible; }
    bool IsActivityIndicatorVisible() const { return m_IsActivityIndicatorVisible; }

 private:
    void DrawContents(Canvas& canvas) override;

    bool m_IsActivityIndicatorVisible = false;
};

StatusBar& MainStatusBar();

}  // namespace Platform
