#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Utilities/SystemInfo.h"

// Preferences, quality levels, the screen and system information.

constexpr int32_t kRefreshRate = 60;  // Hz
constexpr int32_t kColorRenderTextureFormat = 0;

struct ScreenResolution {
    int32_t width;
    int32_t height;
    int32_t refreshRate;
};

static const InternalCalls s_SettingsCalls([] {
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_TrySetInt", &PlayerPrefsSetInt>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_TrySetFloat", &PlayerPrefsSetFloat>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_TrySetSetString", &PlayerPrefsSetString>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_GetInt", &PlayerPrefsGetInt>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_GetFloat", &PlayerPrefsGetFloat>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_GetString", &PlayerPrefsGetString>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_HasKey", &PlayerPrefsHasKey>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_DeleteKey", &PlayerPrefsDeleteKey>();
    Bind<"OrvelEngine.PlayerPrefs::INTERNAL_CALL_DeleteAll", &PlayerPrefsDeleteAll>();

    BindProperty<"OrvelEngine.QualitySettings", "currentLevel",
                 [] { return GetQualitySettings().GetCurrentLevel(); },
                 [](int32_t level) { GetQualitySettings().SetCurrentLevel(level); }>();
    Bind<"OrvelEngine.QualitySettings::INTERNAL_CALL_IncreaseLevel",
         [] { GetQualitySettings().SetCurrentLevel(GetQualitySettings().GetCurrentLevel() + 1); }>();
    Bind<"OrvelEngine.QualitySettings::INTERNAL_CALL_DecreaseLevel",
         [] { GetQualitySettings().SetCurrentLevel(GetQualitySettings().GetCurrentLevel() - 1); }>();
    BindProperty<"OrvelEngine.QualitySettings", "pixelLightCount",
                 [] { return GetQualitySettings().GetCurrent().pixelLightCount; },
                 [](int32_t count) { GetQualitySettings().SetPixelLightCount(count); }>();
    BindProperty<"OrvelEngine.QualitySettings", "shadowCascades",
                 [] { return GetQualitySettings().GetCurrent().shadowCascades; },
                 [](int32_t cascades) { GetQualitySettings().SetShadowCascades(cascades); }>();
    BindProperty<"OrvelEngine.QualitySettings", "shadowDistance",
                 [] { return GetQualitySettings().GetCurrent().shadowDistance; },
                 [](float distance) { GetQualitySettings().SetShadowDistance(distance); }>();
    BindProperty<"OrvelEngine.QualitySettings", "softVegetation",
                 [] { return GetQualitySettings().GetCurrent().softVegetation; },
                 [](bool soft) { GetQualitySettings().SetSoftVegetation(soft); }>();

    Bind<"OrvelEngine.Screen::get_width", [] { return ScreenManager::Get().GetWidth(); }>();
    Bind<"OrvelEngine.Screen::get_height", [] { return ScreenManager::Get().GetHeight(); }>();
    Bind<"OrvelEngine.Screen::get_resolutions", [] { return std::vector<ScreenResolution>(); }>();
    Bind<"OrvelEngine.Screen::get_currentResolution", [] {
        return ScreenResolution{Platform::kSurfaceWidth, Platform::kSurfaceHeight, kRefreshRate};
    }>();
    BindProperty<"OrvelEngine.Screen", "showCursor", [] { return ScreenManager::Get().GetShowCursor(); },
                 [](bool show) { ScreenManager::Get().SetShowCursor(show); }>();
    Bind<"OrvelEngine.Screen::get_lockCursor", [] { return ScreenManager::Get().GetLockCursor(); }>();
    // There is no cursor to lock.
    Bind<"OrvelEngine.Screen::set_lockCursor", [](bool) {}>();
    BindProperty<"OrvelEngine.Screen", "fullScreen", [] { return ScreenManager::Get().IsFullScreen(); },
                 [](bool full) { ScreenManager::Get().SetFullScreen(full); }>();
    Bind<"OrvelEngine.Screen::INTERNAL_CALL_SetResolution", [](int32_t width, int32_t height, bool, int32_t) {
        ScreenManager::Get().RequestResolution(width, height);
    }>();

    Bind<"OrvelEngine.SystemInfo::get_operatingSystem",
         [] { return std::string(SystemInfo::GetOperatingSystem()); }>();
    Bind<"OrvelEngine.SystemInfo::get_processorType",
         [] { return std::string(SystemInfo::GetProcessorType()); }>();
    Bind<"OrvelEngine.SystemInfo::get_processorCount", [] { return SystemInfo::GetProcessorCount(); }>();
    Bind<"OrvelEngine.SystemInfo::get_systemMemorySize",
         [] { return SystemInfo::GetSystemMemorySizeMB(); }>();
    Bind<"OrvelEngine.SystemInfo::get_graphicsMemorySize",
         [] { return SystemInfo::GetGraphicsMemorySizeMB(); }>();
    Bind<"OrvelEngine.SystemInfo::get_graphicsDeviceName", [] { return gGraphicsCaps.renderer; }>();
    Bind<"OrvelEngine.SystemInfo::get_graphicsDeviceVendor", [] { return gGraphicsCaps.vendor; }>();
    Bind<"OrvelEngine.SystemInfo::get_graphicsDeviceVersion", [] { return gGraphicsCaps.version; }>();
    Bind<"OrvelEngine.SystemInfo::get_supportsRenderTextures",
         [] { return gGraphicsCaps.hasRenderTextures; }>();
    // Only the colour format is supported: a depth buffer cannot be sampled.
    Bind<"OrvelEngine.SystemInfo::INTERNAL_CALL_SupportsRenderTextureFormat", [](int32_t format) {
        return format == kColorRenderTextureFormat && gGraphicsCaps.hasRenderTextures;
    }>();
    Bind<"OrvelEngine.SystemInfo::get_supportsImageEffects", [] { return gGraphicsCaps.hasImageEffects; }>();
    // Fixed-function hardware.
    Bind<"OrvelEngine.SystemInfo::get_supportsShadows", [] { return false; }>();
    Bind<"OrvelEngine.SystemInfo::get_supportsVertexPrograms", [] { return false; }>();
});
