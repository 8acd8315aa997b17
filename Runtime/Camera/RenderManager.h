#pragma once

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Math/Rect.h"

// Knows what is drawn in a frame, and where on the screen.
class RenderManager : public GlobalGameManager {
    ENGINE_CLASS(RenderManager, GlobalGameManager, 30)

    using GlobalGameManager::GlobalGameManager;

    // The part of the screen that the game covers, in pixels.
    void SetWindowRects(const Rectf& windowRect) { m_WindowRect = windowRect; }
    const Rectf& GetWindowRect() const { return m_WindowRect; }

 private:
    Rectf m_WindowRect = {0, 0, 128, 128};
};

RenderManager& GetRenderManager();
