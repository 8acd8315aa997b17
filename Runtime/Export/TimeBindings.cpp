#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Export/Bind.h"

// Binds a property of the time manager. Scripts read all times as single-precision numbers.
template <ManagedName kName, auto kGetter>
static void BindTime() {
    Bind<kName, [] { return static_cast<float>((GetTimeManager().*kGetter)()); }>();
}

static const InternalCalls s_TimeCalls([] {
    BindTime<"OrvelEngine.Time::get_time", &TimeManager::GetCurrentTime>();
    BindTime<"OrvelEngine.Time::get_timeSinceLevelLoad", &TimeManager::GetTimeSinceLevelLoad>();
    BindTime<"OrvelEngine.Time::get_deltaTime", &TimeManager::GetDeltaTime>();
    BindTime<"OrvelEngine.Time::get_smoothDeltaTime", &TimeManager::GetSmoothDeltaTime>();
    BindTime<"OrvelEngine.Time::get_fixedTime", &TimeManager::GetFixedTime>();
    BindTime<"OrvelEngine.Time::get_fixedDeltaTime", &TimeManager::GetFixedDeltaTime>();
    BindTime<"OrvelEngine.Time::get_maximumDeltaTime", &TimeManager::GetMaximumDeltaTime>();
    BindTime<"OrvelEngine.Time::get_timeScale", &TimeManager::GetTimeScale>();
    BindTime<"OrvelEngine.Time::get_realtimeSinceStartup", &TimeManager::GetRealtimeSinceStartup>();
    Bind<"OrvelEngine.Time::set_fixedDeltaTime",
         [](float delta) { GetTimeManager().SetFixedDeltaTime(delta); }>();
    Bind<"OrvelEngine.Time::set_maximumDeltaTime",
         [](float delta) { GetTimeManager().SetMaximumDeltaTime(delta); }>();
    Bind<"OrvelEngine.Time::set_timeScale", [](float scale) { GetTimeManager().SetTimeScale(scale); }>();
    Bind<"OrvelEngine.Time::get_frameCount", [] { return GetTimeManager().GetFrameCount(); }>();
    Bind<"OrvelEngine.Time::get_renderedFrameCount",
         [] { return GetTimeManager().GetRenderedFrameCount(); }>();
    BindProperty<"OrvelEngine.Time", "captureFramerate",
                 [] { return GetTimeManager().GetCaptureFramerate(); },
                 [](int32_t rate) { GetTimeManager().SetCaptureFramerate(rate); }>();
});
