#include "PlatformDependent/iPhonePlayer/ScreenManager.h"

#include "Platform/Window.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Utilities/Report.h"

ScreenManager& ScreenManager::Get() {
    static ScreenManager manager;
    return manager;
}

void ScreenManager::SetOrientation(int orientation) {
    if (orientation == m_Orientation) return;
    if (orientation >= 1 && orientation <= 4) m_Orientation = orientation;
    RequestResolution(GetWidth(), GetHeight());
}

bool ScreenManager::RequestResolution(int width, int height) {
    const bool isSupported = (width == 320 && height == 480) || (width == 480 && height == 320);
    if (!isSupported) ReportError("Resolution not supported on iPhone");
    if (width > GetWidth()) m_Orientation = 3;
    if (width < GetWidth()) m_Orientation = 1;

    Platform::SetOrientation(m_Orientation);
    GetRenderManager().SetWindowRects(
        {0, 0, static_cast<float>(GetWidth()), static_cast<float>(GetHeight())});
    PlayerPrefsSetInt("Screenmanager Resolution Width", GetWidth());
    PlayerPrefsSetInt("Screenmanager Resolution Height", GetHeight());
    PlayerPrefsSetInt("Screenmanager Is Fullscreen mode", 1);
    return true;
}

void ScreenManager::SetFullScreen(bool fullScreen) {
    if (!fullScreen) RequestResolution(GetWidth(), GetHeight());
}
