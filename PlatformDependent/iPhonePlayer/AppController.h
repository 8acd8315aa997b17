#pragma once

#include "Platform/Application.h"

// The application delegate: starts the engine, paces its frames and forwards the system's events.
class AppController : public Platform::ApplicationDelegate {
 public:
    void DidFinishLaunching() override;
    void DidBecomeActive() override;
    void WillResignActive() override;
    void DidReceiveMemoryWarning() override;
    bool RunsInBackground() const override;
    void WillTerminate() override;
    void RunFrame() override;
    bool WritePicture(const Platform::Picture& picture, const std::string& path) override;

 private:
    void RegisterAccelerometer();
    void Repaint();
    void WatchAccelerometer();

    bool m_WasAccelerationReceived = false;
    int m_FramesToAccelerometerCheck = 0;
};

// Returns the seconds to sleep after a frame that took the given time, for 30 frames a second. Lost time is
// not made up for, and a clearly late frame still yields the processor briefly.
double GetSleepAfterFrame(double frameSeconds);
