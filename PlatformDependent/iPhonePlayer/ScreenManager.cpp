#include "PlatformDependent/iPhonePlayer/ScreenManager.h"

#include <algorithm>

#include "Platform/Window.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Utilities/Report.h"

ScreenManager& ScreenManager::Get() {
    static ScreenManager manager;
    return manager;
}

void ScreenManager::SetOrientation(Platform::Orientation orientation) {
    if (orientation == m_Orientation) return;
    if (Platform::IsScreenOrientation(orientation)) m_Orientation = orientation;
    RequestResolution(GetWidth(), GetHeight());
}

bool ScreenManager::RequestResolution(int width, int height) {
    const bool isSupported = std::min(width, height) == Platform::kSurfaceWidth &&
                             std::max(width, height) == Platform::kSurfaceHeight;
    if (!isSupported) ReportError("Resolution not supported on iPhone");
    if (width > GetWidth()) m_Orientation = Platform::kLandscapeLeft;
    if (width < GetWidth()) m_Orientation = Platform::kPortrait;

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
