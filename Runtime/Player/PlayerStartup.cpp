// The engine's start-up, from the application's folder to the first scene.

#include <cstdlib>

#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "PlatformDependent/iPhonePlayer/TouchInput.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Runtime/Player/EngineInitialization.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

static constexpr char kMainData[] = "mainData";
constexpr size_t kCachedBlocksPerFile = 2;

static bool PlayerInitEngineNoGraphics(const std::string& dataFolder) {
    if (!IsRegularFile(JoinPath(dataFolder, kMainData))) {
        PrintConsole("No mainData file was found, quitting player!\n");
        return false;
    }
    // It becomes the one that GetPersistentManager gives, and lives until the player quits.
    PersistentManager* files = new PathNamePersistentManager(kCachedBlocksPerFile);
    SetBaseDirectory(dataFolder);
    files->SetPathRemap("library/orvel default resources", JoinPath(dataFolder, "orvel default resources"));
    InitializeEngine();
    const std::string error = PreloadGlobalManagers(kMainData);
    if (!error.empty()) PrintConsole("PlayerInitEngineNoGraphics settings: %s\n", error.c_str());
    return error.empty();
}

static void PresentScreen() {
    Platform::PresentSurface();
}

static bool CreateGfxDevice() {
    if (!Platform::OpenWindow() || !Platform::CreateSurface()) return false;
    FillGraphicsCaps(gGraphicsCaps);
    const ScreenManager& screen = ScreenManager::Get();
    GetRenderManager().SetWindowRects(
        {0, 0, static_cast<float>(screen.GetWidth()), static_cast<float>(screen.GetHeight())});
    gGfxDevice = new GfxDeviceGLES(Platform::kSurfaceWidth, Platform::kSurfaceHeight, PresentScreen);
    UploadAllTextures();
    return true;
}

static bool PlayerInitEngineGraphics() {
    InitializeEngineGraphics();
    RegisterBuiltinScripts();
    const std::string error = PlayerLoadGlobalManagers(kMainData);
    if (!error.empty()) PrintConsole("PlayerInitEngineGraphics: %s\n", error.c_str());
    return error.empty();
}

static void Require(bool success, const char* failure) {
    if (success) return;
    PrintConsole("%s", failure);
    std::exit(1);
}

void PlayerStartup(const std::string& bundlePath) {
    const std::string dataFolder = JoinPath(bundlePath, "Data");
    const DestructionScope scope;
    Require(ScriptRuntimeStartup(dataFolder, dataFolder), "   mono intialization failed\n");
    Require(PlayerInitEngineNoGraphics(dataFolder), "   engine intialization failed\n");
    Require(CreateGfxDevice(), "   gfx device intialization failed\n");
    Require(PlayerInitEngineGraphics(), "   gfx intialization failed\n");
    ResetTouchesAndAcceleration();
    // Scripts may lay out their screen in Awake.
    ScreenManager::Get().SetOrientation(Platform::GetOrientation());
    LoadFirstScene();
}
