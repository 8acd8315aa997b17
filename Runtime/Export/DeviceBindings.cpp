#include "Platform/Device.h"
#include "Platform/Tilt.h"
#include "PlatformDependent/iPhonePlayer/LocationService.h"
#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "PlatformDependent/iPhonePlayer/TouchInput.h"
#include "PlatformDependent/iPhonePlayer/iPhoneVideo.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/GfxDevice/opengles/DynamicBatching.h"
#include "Runtime/Utilities/Report.h"

// Touches, sensors, device settings and movies.

static void CheckIndex(int32_t index, int32_t count) {
    if (index < 0 || index >= count) RaiseOrvelException("Index out of bounds.");
}

static TouchRecord GetTouchAt(int32_t index) {
    CheckIndex(index, GetTouchCount());
    TouchRecord touch;
    if (!GetTouch(index, touch)) RaiseOrvelException("Internal error.");
    return touch;
}

static AccelerationEvent GetAccelerationEventAt(int32_t index) {
    CheckIndex(index, GetAccelerationEventCount());
    return GetAccelerationEvent(index);
}

static LocationInfo GetLocation() {
    if (GetLocationServiceStatus() != kLocationRunning) {
        PrintConsole(
            "Location service updates are not enabled. Check iPhoneSettings.locationServiceStatus before querying last location.\n");
    }
    return GetLastLocation();
}

// Returns an iPhoneGeneration value; 0 for an unknown machine.
static int32_t GetDeviceGeneration() {
    static constexpr const char* kMachines[] = {"iPhone1,1", "iPhone1,2", "iPhone2,1",
                                                "iPod1,1",   "iPod2,1",   "iPod3,1"};
    static const int32_t generation = [] {
        const std::string machine = Platform::GetMachineName();
        for (int32_t i = 0; i < std::ssize(kMachines); ++i)
            if (machine == kMachines[i]) return i + 1;
        return 0;
    }();
    return generation;
}

static int32_t GetInternetReachability() {
    constexpr int32_t kReachableThroughLocalNetwork = 2;
    return Platform::IsNetworkReachable() ? kReachableThroughLocalNetwork : 0;
}

static const InternalCalls s_DeviceCalls([] {
    Bind<"OrvelEngine.iPhoneInput::get_touchCount", &GetTouchCount>();
    Bind<"OrvelEngine.iPhoneInput::INTERNAL_CALL_GetTouch", &GetTouchAt>();
    BindProperty<"OrvelEngine.iPhoneInput", "multiTouchEnabled", &IsMultiTouchEnabled,
                 &SetMultiTouchEnabled>();
    Bind<"OrvelEngine.iPhoneInput::get_accelerationEventCount", &GetAccelerationEventCount>();
    Bind<"OrvelEngine.iPhoneInput::INTERNAL_CALL_GetAccelerationEvent", &GetAccelerationEventAt>();
    Bind<"OrvelEngine.iPhoneInput::get_acceleration", &GetAcceleration>();
    Bind<"OrvelEngine.iPhoneInput::get_orientation", &Platform::GetDeviceOrientation>();
    Bind<"OrvelEngine.iPhoneInput::get_lastLocation", &GetLocation>();

    BindProperty<"OrvelEngine.iPhoneSettings", "screenOrientation",
                 [] { return ScreenManager::Get().GetOrientation(); },
                 [](Platform::Orientation orientation) {
                     ScreenManager::Get().SetOrientation(orientation);
                 }>();
    BindProperty<"OrvelEngine.iPhoneSettings", "verticalOrientation",
                 [] { return ScreenManager::Get().GetOrientation() == Platform::kPortrait; },
                 [](bool vertical) {
                     ScreenManager::Get().SetOrientation(vertical ? Platform::kPortrait
                                                                  : Platform::kLandscapeLeft);
                 }>();
    BindProperty<"OrvelEngine.iPhoneSettings", "screenCanDarken",
                 [] { return !Platform::IsIdleTimerDisabled(); },
                 [](bool can) { Platform::SetIdleTimerDisabled(!can); }>();
    BindProperty<"OrvelEngine.iPhoneSettings", "dynamicDrawCallBatchingThreshold",
                 [] { return gDynamicBatchingSettings.maxVerticesOfDraw; },
                 [](int32_t vertices) { gDynamicBatchingSettings.maxVerticesOfDraw = vertices; }>();
    BindProperty<"OrvelEngine.iPhoneSettings", "hideBatchedGeometry",
                 [] { return gDynamicBatchingSettings.hidesMergedDraws; },
                 [](bool hide) { gDynamicBatchingSettings.hidesMergedDraws = hide; }>();
    Bind<"OrvelEngine.iPhoneSettings::get_uniqueIdentifier", &Platform::GetDeviceIdentifier>();
    Bind<"OrvelEngine.iPhoneSettings::get_name", &Platform::GetDeviceName>();
    Bind<"OrvelEngine.iPhoneSettings::get_model", &Platform::GetDeviceModel>();
    Bind<"OrvelEngine.iPhoneSettings::get_systemName", &Platform::GetSystemName>();
    Bind<"OrvelEngine.iPhoneSettings::get_systemVersion", &Platform::GetSystemVersion>();
    Bind<"OrvelEngine.iPhoneSettings::get_generation", &GetDeviceGeneration>();
    Bind<"OrvelEngine.iPhoneSettings::get_internetReachability", &GetInternetReachability>();
    Bind<"OrvelEngine.iPhoneSettings::get_locationServiceStatus", &GetLocationServiceStatus>();
    Bind<"OrvelEngine.iPhoneSettings::get_locationServiceEnabledByUser", &IsLocationServiceEnabledByUser>();
    Bind<"OrvelEngine.iPhoneSettings::INTERNAL_CALL_StartLocationServiceUpdates",
         &StartLocationServiceUpdates>();
    Bind<"OrvelEngine.iPhoneSettings::INTERNAL_CALL_StopLocationServiceUpdates",
         &StopLocationServiceUpdates>();

    Bind<"OrvelEngine.iPhoneUtils::INTERNAL_CALL_PlayMovie",
         [](const std::string& path, const ColorRGBAf& background, MovieControlMode controlMode,
            Platform::MovieScaling scalingMode) {
             PlayMovie(path, ColorRGBA32::FromColorRGBAf(background), controlMode, scalingMode, false);
         }>();
    Bind<"OrvelEngine.iPhoneUtils::INTERNAL_CALL_PlayMovieURL",
         [](const std::string& url, const ColorRGBAf& background, MovieControlMode controlMode,
            Platform::MovieScaling scalingMode) {
             PlayMovie(url, ColorRGBA32::FromColorRGBAf(background), controlMode, scalingMode, true);
         }>();
    Bind<"OrvelEngine.iPhoneUtils::INTERNAL_CALL_Vibrate", &Platform::Vibrate>();
});
