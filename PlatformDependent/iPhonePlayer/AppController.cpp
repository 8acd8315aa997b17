#include "PlatformDependent/iPhonePlayer/AppController.h"

#include <algorithm>
#include <cstdio>

#include "Platform/Clock.h"
#include "Platform/Folders.h"
#include "Platform/Surface.h"
#include "Platform/Tilt.h"
#include "Platform/Touches.h"
#include "Platform/Window.h"
#include "PlatformDependent/iPhonePlayer/TouchInput.h"
#include "PlatformDependent/iPhonePlayer/iPhoneVideo.h"
#include "Runtime/Audio/AudioSession.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Images/PictureFiles.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Settings/PlayerSettings.h"

constexpr double kFrameSeconds = 1.0 / 30;
constexpr double kYieldSeconds = 0.001;
constexpr int kFramesBetweenAccelerometerChecks = 90;

static void Log(const char* line) {
    std::puts(line);
    std::fflush(stdout);
}

void AppController::DidFinishLaunching() {
    Log("-> applicationDidFinishLaunching()");
    PlayerStartup(Platform::GetBundlePath());
    Platform::MainTouchScreen().SetListener(UpdateTouches);
    RegisterAccelerometer();
}

void AppController::RegisterAccelerometer() {
    Platform::SetAccelerometerListener([this](const Platform::Acceleration& sample) {
        AddAccelerationSample(sample.x, sample.y, sample.z, sample.timestamp);
        m_WasAccelerationReceived = true;
    });
}

void AppController::DidBecomeActive() {
    Log("-> applicationDidBecomeActive()");
    // The game stays paused until the movie ends.
    if (IsMoviePlaying()) return;
    SetAudioSessionActive(true);
    PlayerSetPaused(false);
}

void AppController::WillResignActive() {
    Log("-> applicationDidResignActive()");
    SetAudioSessionActive(false);
    PlayerSetPaused(true);
}

void AppController::DidReceiveMemoryWarning() {
    Log("WARNING -> applicationDidReceiveMemoryWarning()");
}

bool AppController::RunsInBackground() const {
    const PlayerSettings* settings = GetPlayerSettings();
    return settings && settings->GetRunInBackground();
}

void AppController::WillTerminate() {
    Log("-> applicationWillTerminate()");
    PlayerShutdown(true);
    Platform::DestroySurface();
    Platform::CloseWindow();
}

double GetSleepAfterFrame(double frameSeconds) {
    const double rest = kFrameSeconds - frameSeconds;
    return rest < -kYieldSeconds ? kYieldSeconds : std::max(rest, 0.0);
}

void AppController::RunFrame() {
    const double start = Platform::ClockSeconds();
    Repaint();
    Platform::SleepSeconds(GetSleepAfterFrame(Platform::ClockSeconds() - start));
}

void AppController::Repaint() {
    if (!GetPlayerPauseFlag()) iPhoneInputFrameStep();
    RunPlayerFrame();
    WatchAccelerometer();
}

// An accelerometer may deliver nothing until its listener is registered again.
void AppController::WatchAccelerometer() {
    if (m_WasAccelerationReceived && Platform::HasAccelerometerListener()) return;
    if (m_FramesToAccelerometerCheck <= 0) {
        Log("-> force accelerometer registration");
        RegisterAccelerometer();
        m_FramesToAccelerometerCheck = kFramesBetweenAccelerometerChecks;
    }
    --m_FramesToAccelerometerCheck;
}

bool AppController::WritePicture(const Platform::Picture& picture, const std::string& path) {
    const ImageView view = {const_cast<uint8_t*>(picture.pixels.data()), kTextureFormatRGBA32,
                            picture.size.width, picture.size.height, picture.size.width * 4};
    return WritePNGFile(view, path);
}
