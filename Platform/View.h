#pragma once

#include "Platform/Layers.h"

namespace Platform {

// A layer that is fixed to the phone: its frame and all its points are those of the portrait screen, whatever
// the game's orientation.
class View : public Layer {
 public:
    explicit View(const Rect& frame) : m_Frame(frame) {}
    ~View() override { Hide(); }
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // Shows the view on top of all other layers.
    void Show();
    void Hide() { RemoveLayer(*this); }

    void Draw(Canvas& canvas) final;
    bool Covers(Point picture) const final;

 protected:
    virtual void DrawContents(Canvas& canvas) = 0;

    const Rect m_Frame;
};

}  // namespace Platform
