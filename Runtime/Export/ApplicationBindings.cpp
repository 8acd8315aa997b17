#include <cstdlib>

#include "Platform/Device.h"
#include "Platform/Folders.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Player/CaptureScreenshot.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Player/ObjectUnloading.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

// RuntimePlatform.IPhonePlayer.
constexpr int32_t kPlatform = 8;

// Lets developers test their crash handling.
static void CommitSuicide(int32_t) {
    ReportFatal("A script has forced a crash");
    std::abort();
}

// The values of Debug.Level.
enum class LogLevel : int32_t { kMessage, kWarning, kError };

static void LogFromScript(LogLevel level, const std::string& text, const Object* context) {
    const auto mode = level == LogLevel::kMessage   ? kReportScriptLog
                      : level == LogLevel::kWarning ? kReportScriptWarning
                                                    : kReportScriptError;
    ReportMessageString(text, 0, "Runtime/Export/ApplicationBindings.cpp", __LINE__, mode, context);
}

// All levels are local, so none has to be streamed.
static float GetStreamProgress(bool exists) {
    return exists ? 1 : 0;
}
static bool HasLevel(int32_t index) {
    return index >= 0 && index < GetLevelCount();
}
static bool HasLevelNamed(const std::string& name) {
    return GetBuildSettings().GetLevelIndexByName(name) != -1 || CanStreamedLevelBeLoaded(name);
}

static const InternalCalls s_ApplicationCalls([] {
    Bind<"OrvelEngine.Application::INTERNAL_CALL_Quit", [] { GetInputManager().SetShouldQuit(true); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_CancelQuit",
         [] { GetInputManager().SetShouldQuit(false); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_GarbageCollectUnusedAssets", &GarbageCollectUnusedAssets>();

    Bind<"OrvelEngine.Application::get_loadedLevel", &GetLoadedLevel>();
    Bind<"OrvelEngine.Application::get_loadedLevelName", &GetLoadedLevelName>();
    Bind<"OrvelEngine.Application::get_isLoadingLevel", &IsLoadingLevel>();
    Bind<"OrvelEngine.Application::get_levelCount", &GetLevelCount>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_LoadLevel",
         [](int32_t index) { RequestLoadLevel(index, false); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_LoadLevelAdditive",
         [](int32_t index) { RequestLoadLevel(index, true); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_LoadLevelName",
         [](const std::string& name, bool additive) { RequestLoadLevel(name, additive); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_PreloadLevel", [](int32_t) {}>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_PreloadLevelName", [](const std::string&) {}>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_GetStreamProgressForLevel",
         [](int32_t index) { return GetStreamProgress(HasLevel(index)); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_GetStreamProgressForLevelByName",
         [](const std::string& name) { return GetStreamProgress(HasLevelNamed(name)); }>();
    Bind<"OrvelEngine.Application::get_streamedBytes", [] { return 0; }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_CanStreamedLevelBeLoaded", &HasLevel>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_CanStreamedLevelBeLoadedByName", &HasLevelNamed>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_DontDestroyOnLoad",
         [](Object* target) { DontDestroyOnLoad(target); }>();

    Bind<"OrvelEngine.Application::get_isPlaying", [] { return true; }>();
    Bind<"OrvelEngine.Application::get_isPlayer", [] { return true; }>();
    Bind<"OrvelEngine.Application::get_platform", [] { return kPlatform; }>();
    BindProperty<"OrvelEngine.Application", "runInBackground",
                 [] { return GetPlayerSettings()->GetRunInBackground(); },
                 [](bool run) { GetPlayerSettings()->SetRunInBackground(run); }>();
    Bind<"OrvelEngine.Application::get_dataPath",
         [] { return JoinPath(Platform::GetBundlePath(), "Data"); }>();
    Bind<"OrvelEngine.Application::get_srcValue", [] { return GetPlayerSettings()->GetSourceValue(); }>();
    Bind<"OrvelEngine.Application::get_absoluteURL", [] { return GetPlayerSettings()->GetAbsoluteURL(); }>();
    Bind<"OrvelEngine.Application::get_orvelVersion", [] { return std::string(kEngineVersion); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_GetBuildOrvelVersion",
         [] { return GetBuildSettings().GetPackedVersion(); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_GetNumericOrvelVersion", &VersionStringToNumber>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_OpenURL",
         [](const std::string& url) { Platform::OpenURL(url); }>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_CommitSuicide", &CommitSuicide>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_Internal_CaptureScreenshot", &RequestScreenshot>();
    Bind<"OrvelEngine.Application::INTERNAL_CALL_Internal_ExternalCall", [](const std::string& script) {
        ReportMessageString("External Call: " + script, 0, __FILE__, __LINE__, kReportScriptLog);
    }>();

    Bind<"OrvelEngine.Debug::INTERNAL_CALL_Internal_Log", &LogFromScript>();
    Bind<"OrvelEngine.Debug::ReportException",
         [](MonoObject* exception) { ReportScriptException(exception, ""); }>();
    Bind<"OrvelEngine.Debug::get_isDebugBuild", [] { return GetBuildSettings().IsDebugBuild(); }>();
    // These two only have an effect in an editor.
    Bind<"OrvelEngine.Debug::INTERNAL_CALL_Break", [] {}>();
    Bind<"OrvelEngine.Debug::INTERNAL_CALL_DrawLine",
         [](const Vector3f&, const Vector3f&, const ColorRGBAf&) {}>();
});
