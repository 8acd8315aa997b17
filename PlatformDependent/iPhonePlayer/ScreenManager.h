#pragma once

#include "Platform/Orientation.h"
#include "Platform/Surface.h"

// The screen as the engine sees it. Its size in points follows from its orientation.
class ScreenManager {
 public:
    static ScreenManager& Get();

    int GetWidth() const { return IsLandscape() ? Platform::kSurfaceHeight : Platform::kSurfaceWidth; }
    int GetHeight() const { return IsLandscape() ? Platform::kSurfaceWidth : Platform::kSurfaceHeight; }
    Platform::Orientation GetOrientation() const { return m_Orientation; }
    // Requests the matching resolution, unless the orientation is unchanged.
    void SetOrientation(Platform::Orientation orientation);

    // Rotates the screen if the requested width differs from the current one.
    bool RequestResolution(int width, int height);
    // The phone is always in full-screen mode.
    void SetFullScreen(bool fullScreen);
    bool IsFullScreen() const { return true; }

    // Stored for scripts only; there is no cursor.
    bool GetShowCursor() const { return m_ShowCursor; }
    void SetShowCursor(bool show) { m_ShowCursor = show; }
    bool GetLockCursor() const { return false; }

 private:
    bool IsLandscape() const { return Platform::IsLandscape(m_Orientation); }

    Platform::Orientation m_Orientation = Platform::kPortrait;
    bool m_ShowCursor = true;
};
