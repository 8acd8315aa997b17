#include "Runtime/Player/Player.h"

#include "PlatformDependent/iPhonePlayer/NativeMessageQueue.h"
#include "PlatformDependent/iPhonePlayer/TouchInput.h"
#include "Runtime/Animation/AnimationManager.h"
#include "Runtime/Audio/AudioManager.h"
#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Camera/Scene.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Filters/Particles/ParticleEmitter.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Mono/ScriptGUI.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Player/CaptureScreenshot.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Player/ObjectUnloading.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Settings/PlayerPrefs.h"

static const MessageIdentifier kOnApplicationPause("OnApplicationPause", kScriptMessage,
                                                   GetMessageTypeTag<bool>());
static const MessageIdentifier kOnApplicationQuit("OnApplicationQuit", kScriptMessage);

// Also set while quitting.
static bool s_IsPaused = false;

// Physics and everything else that runs in fixed steps catches up with the frame's time.
static void RunFixedSteps() {
    bool isFirstStep = true;
    while (GetTimeManager().StepFixedTime()) {
        if (isFirstStep) GetPhysicsManager().ResetInterpolations();
        isFirstStep = false;
        GetAudioManager().FixedUpdate();
        GetFixedBehaviourManager().Update();
        GetAnimationManager().Update();
        GetPhysicsManager().PhysicsFixedStep();
        GetDelayedCallManager().Update(kDelayedCallFixedStep);
    }
}

static void UpdateScriptsAndWorld() {
    GetPhysicsManager().UpdateInterpolation();
    GetGUIState().ProcessQueuedEvents();
    SendMouseEventsToScripts();
    GetBehaviourManager().Update();
    GetDelayedCallManager().Update(kDelayedCallUpdate);

    GetAnimationManager().Update();
    CharacterController::UpdateControllers();
    GetNetworkManager().NetworkUpdate();
    GetMasterServerInterface().Update();
    GetLateBehaviourManager().Update();
    GetDelayedCallManager().Update(kDelayedCallUpdate);

    GetAudioManager().Update();
    ParticleEmitter::UpdateAllEmitters();
    Renderer::ProcessPendingUpdates();
    SkinnedMeshRenderer::UpdateAllSkins();
    GetNativeMessageQueue().Drain();
    GetUpdateManager().Update();
    RunQueuedScriptReleases();
}

static void RenderFrame() {
    GetRenderManager().RenderCameras();
    GetGUIState().Repaint();
    GetDelayedCallManager().Update(kDelayedCallFrameEnd);
    GetScene().DeleteIntermediateRenderers();
    GetRenderManager().DeleteIntermediateRenderers();
    GetRenderManager().ReleaseIdleCameras();
}

static void PlayerFrameStep() {
    // A frame is shown while the next one is computed.
    static bool isFirstFrame = true;
    if (!isFirstFrame) {
        gGfxDevice->PresentFrame();
        gGfxDevice->GetStats().Reset();
    }
    isFirstFrame = false;
    const bool canRender = gGfxDevice->BeginFrame();

    GetTimeManager().Update();
    PerformPendingLevelLoad();
    // After the level load, which has a scope of its own: the old level's memory does not wait for the frame.
    const DestructionScope scope;
    GetRenderBufferManager().GarbageCollect();
    TextMeshCache::Cleanup();
    GetInputManager().ProcessInput();
    GetDelayedCallManager().Update(kDelayedCallFrameStart);

    RunFixedSteps();
    UpdateScriptsAndWorld();
    if (canRender) RenderFrame();

    CaptureRequestedScreenshot();
    gGfxDevice->EndFrame();
    GetInputManager().EndFrame();
}

void RunPlayerFrame() {
    if (!s_IsPaused) PlayerFrameStep();
}

bool GetPlayerPauseFlag() {
    return s_IsPaused;
}

void PlayerSetPaused(bool paused) {
    if (paused == s_IsPaused) return;
    const DestructionScope scope;
    GetAudioManager().SetSuspended(paused);
    GetTimeManager().ResyncAfterPause();
    s_IsPaused = paused;
    SendMessageToAllGameObjects(kOnApplicationPause, paused);
}

// Returns false if a script has cancelled quitting.
static bool PlayerNotifyQuit() {
    if (!PeekManagerBySlot(kPlayerSettingsSlot)) return true;
    const DestructionScope scope;
    GetInputManager().SetShouldQuit(true);
    SendMessageToAllGameObjects(kOnApplicationQuit, {});
    GetNetworkManager().Cleanup();
    GetMasterServerInterface().Shutdown();
    return GetInputManager().ShouldQuit();
}

bool PlayerShutdown(bool force) {
    s_IsPaused = true;
    if (!PlayerNotifyQuit() && !force) {
        s_IsPaused = false;
        return false;
    }
    PlayerPrefsSync();
    UnloadEverything();
    // Scripts may have stored more in OnDisable.
    PlayerPrefsSync();
    ScriptRuntimeShutdown();
    ShutdownTouchesAndAcceleration();
    delete GetPersistentManager();
    return true;
}
