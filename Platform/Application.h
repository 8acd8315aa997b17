#pragma once

#include <string>

namespace Platform {

struct Picture;

// Receives the application's life-cycle events, on the main thread. Touches, tilt, keyboard, movies and
// location have their own listeners, which are called between frames.
class ApplicationDelegate {
 public:
    virtual ~ApplicationDelegate() = default;

    virtual void DidFinishLaunching() = 0;
    // These two alternate, starting with DidBecomeActive after launch.
    virtual void DidBecomeActive() = 0;
    virtual void WillResignActive() = 0;
    virtual void DidReceiveMemoryWarning() = 0;
    // Whether the application stays active while its window is visible but has lost the focus.
    virtual bool RunsInBackground() const = 0;
    virtual void WillTerminate() = 0;

    // Runs one frame, including the sleep that paces it. Also called while the application is inactive.
    virtual void RunFrame() = 0;

    // Writes a PNG file. Returns false on failure.
    virtual bool WritePicture(const Picture& picture, const std::string& path) = 0;
};

// Runs the application until the user or recorded input (see RecordedInput.h) quits. Returns the exit status.
int RunApplication(ApplicationDelegate& delegate);

// True between DidBecomeActive and WillResignActive.
bool IsApplicationActive();

}  // namespace Platform
