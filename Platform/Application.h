#pragma once

#include <string>

namespace Platform {

struct Picture;

// What the application is told of its life. Everything comes on the main thread. Touches, tilt, keyboard,
// movies and location have listeners of their own, which are called between frames.
class ApplicationDelegate {
 public:
    virtual ~ApplicationDelegate() = default;

    virtual void DidFinishLaunching() = 0;
    // In turns: first active, after launching; inactive while the player turns to something else.
    virtual void DidBecomeActive() = 0;
    virtual void WillResignActive() = 0;
    virtual void DidReceiveMemoryWarning() = 0;
    virtual void WillTerminate() = 0;

    // One frame, with the rest that keeps the pace. It is called while the application is inactive too.
    virtual void RunFrame() = 0;

    // Writes a PNG file; false when it cannot.
    virtual bool WritePicture(const Picture& picture, const std::string& path) = 0;
};

// Runs the application until the player, or recorded input (see RecordedInput.h, ORVEL_INPUT names the file),
// quits. Returns the status to end the process with.
int RunApplication(ApplicationDelegate& delegate);

// True between DidBecomeActive and WillResignActive.
bool IsApplicationActive();

}  // namespace Platform
