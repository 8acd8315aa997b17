#pragma once

// The phone's one screen: its size in points follows from how the phone is held. 1 and 2 are the portrait
// orientations, 3 and 4 those in landscape.
class ScreenManager {
 public:
    static ScreenManager& Get();

    int GetWidth() const { return IsLandscape() ? 480 : 320; }
    int GetHeight() const { return IsLandscape() ? 320 : 480; }
    int GetOrientation() const { return m_Orientation; }
    // Applies the resolution anew, unless the orientation is the current one.
    void SetOrientation(int orientation);

    // Turns the screen where the size asks for it.
    bool RequestResolution(int width, int height);
    // The phone knows only full screen.
    void SetFullScreen(bool fullScreen);
    bool IsFullScreen() const { return true; }

    // Kept for scripts; there is no cursor.
    bool GetShowCursor() const { return m_ShowCursor; }
    void SetShowCursor(bool show) { m_ShowCursor = show; }
    bool GetLockCursor() const { return false; }

 private:
    bool IsLandscape() const { return m_Orientation >= 3; }

    int m_Orientation = 1;
    bool m_ShowCursor = true;
};
