#include "Platform/Application.h"

#include <SDL.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "Platform/AudioQueue.h"
#include "Platform/Clock.h"
#include "Platform/Fingers.h"
#include "Platform/Folders.h"
#include "Platform/Keyboard.h"
#include "Platform/Layers.h"
#include "Platform/Location.h"
#include "Platform/Preferences.h"
#include "Platform/QuitSignals.h"
#include "Platform/RecordedInput.h"
#include "Platform/Surface.h"
#include "Platform/Tilt.h"
#include "Platform/Window.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

static bool s_IsActive = false;

bool IsApplicationActive() {
    return s_IsActive;
}

namespace {

class Application {
 public:
    Application(ApplicationDelegate& delegate, RecordedInput input, bool isRecorded)
        : m_Delegate(delegate), m_Input(std::move(input)), m_IsRecorded(isRecorded), m_Mouse(m_Fingers) {}

    void Run();

 private:
    void SetActive(bool active);

    void DeliverWindowEvents();
    void HandleWindowEvent(Uint8 event);
    void HandleUserEvent(const SDL_Event& event);
    void HandleMouseButton(const SDL_MouseButtonEvent& event);
    void HandleFinger(const SDL_TouchFingerEvent& event);
    void HandleKey(const SDL_KeyboardEvent& event);

    void DeliverRecordedEvents(int frame);
    void HandleRecordedEvent(const RecordedEvent& event);
    void SaveScreenshot(const std::string& name);
    void SavePreferencesNowAndThen();

    ApplicationDelegate& m_Delegate;
    RecordedInput m_Input;
    bool m_IsRecorded;
    size_t m_NextRecorded = 0;
    Fingers m_Fingers;
    MouseFingers m_Mouse;
    bool m_HasFocus = true;
    bool m_IsVisible = true;
    bool m_IgnoresNextPress = false;
    QuitSignals m_QuitSignals;
    bool m_Quit = false;
    double m_NextSaveTime = 0;
};

}  // namespace

void Application::Run() {
    m_Delegate.DidFinishLaunching();
    SetActive(true);
    for (int frame = 0;; ++frame) {
        SetClockFrame(frame);
        DeliverWindowEvents();
        DeliverRecordedEvents(frame);
        if (m_Quit || m_QuitSignals.WasReceived()) break;
        UpdateLayers(s_IsActive);
        MainLocationService().Update();
        UpdateAudioQueues();
        m_Delegate.RunFrame();
        RefreshWindow();
        SavePreferencesNowAndThen();
    }
    m_Delegate.WillTerminate();
    s_IsActive = false;
}

// A crash or a power cut then costs the player no more than the last moments.
void Application::SavePreferencesNowAndThen() {
    constexpr double kInterval = 1;  // in seconds
    if (ClockSeconds() < m_NextSaveTime) return;
    m_NextSaveTime = ClockSeconds() + kInterval;
    UserPreferences().SaveInBackground();
}

// SDL does not hear of a button that is released while the window is hidden. It will take the next press for
// a repetition and ignore it.
static bool IsReleaseMissed() {
    return (SDL_GetMouseState(nullptr, nullptr) & ~SDL_GetGlobalMouseState(nullptr, nullptr) &
            SDL_BUTTON_LMASK) != 0;
}

void Application::SetActive(bool active) {
    if (active == s_IsActive) return;
    s_IsActive = active;
    if (active) {
        m_IgnoresNextPress = IsReleaseMissed();
        m_Delegate.DidBecomeActive();
    } else {
        m_Fingers.CancelAll(ClockSeconds());
        m_Mouse.ForgetDrag();
        m_Delegate.WillResignActive();
        // The user may never come back.
        UserPreferences().Save();
    }
}

// Converts an event's timestamp to ClockSeconds. Frame times would be too coarse for finger speeds.
static double TimeOf(Uint32 eventTicks) {
    if (IsClockDrivenByFrames()) return ClockSeconds();
    return ClockSeconds() - (SDL_GetTicks() - eventTicks) / 1000.0;
}

static bool IsOnPicture(Point point) {
    const Size picture = PictureSize();
    return Rect{0, 0, float(picture.width), float(picture.height)}.Contains(point);
}

// A finger cannot leave the screen without being lifted.
static Point ClampToPicture(Point point) {
    const Size picture = PictureSize();
    return {std::clamp(point.x, 0.0f, float(picture.width)),
            std::clamp(point.y, 0.0f, float(picture.height))};
}

void Application::DeliverWindowEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event) != 0) {
        if (event.type == SDL_QUIT) {
            m_Quit = true;
        } else if (event.type == SDL_APP_LOWMEMORY) {
            m_Delegate.DidReceiveMemoryWarning();
        } else if (!m_IsRecorded) {
            HandleUserEvent(event);
        }
    }
}

void Application::HandleUserEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_WINDOWEVENT:
            HandleWindowEvent(event.window.event);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            HandleFinger(event.tfinger);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            HandleMouseButton(event.button);
            break;
        case SDL_MOUSEMOTION: {
            const Point point = WindowToPicture({float(event.motion.x), float(event.motion.y)});
            m_Mouse.Move(ClampToPicture(point), TimeOf(event.motion.timestamp));
            break;
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            HandleKey(event.key);
            break;
        case SDL_TEXTINPUT:
            MainKeyboard().Type(event.text.text);
            break;
        default:
            break;
    }
}

void Application::HandleWindowEvent(Uint8 event) {
    switch (event) {
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            m_HasFocus = event == SDL_WINDOWEVENT_FOCUS_GAINED;
            break;
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
            m_IsVisible = true;
            break;
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            m_IsVisible = false;
            break;
        default:
            return;
    }
    SetActive(m_IsVisible && (m_HasFocus || m_Delegate.RunsInBackground()));
}

void Application::HandleMouseButton(const SDL_MouseButtonEvent& event) {
    if (event.button != SDL_BUTTON_LEFT) return;
    const Point point = WindowToPicture({float(event.x), float(event.y)});
    const double time = TimeOf(event.timestamp);
    const bool down = event.type == SDL_MOUSEBUTTONDOWN;
    // The click whose press was ignored comes as a whole when it ends.
    const bool wasPressIgnored = std::exchange(m_IgnoresNextPress, false) && !down;
    if ((down || wasPressIgnored) && !IsOnPicture(point)) return;
    if (wasPressIgnored) m_Mouse.Button(true, point, time);
    m_Mouse.Button(down, ClampToPicture(point), time);
}

void Application::HandleFinger(const SDL_TouchFingerEvent& event) {
    const Point point = WindowPartToPicture({event.x, event.y});
    const double time = TimeOf(event.timestamp);
    if (event.type == SDL_FINGERDOWN) {
        if (IsOnPicture(point)) m_Fingers.Down(event.fingerId, point, time);
    } else if (event.type == SDL_FINGERMOTION) {
        m_Fingers.Move(event.fingerId, ClampToPicture(point), time);
    } else {
        m_Fingers.Up(event.fingerId, ClampToPicture(point), time);
    }
}

void Application::HandleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode code = event.keysym.sym;
    if (code == SDLK_LCTRL || code == SDLK_RCTRL) {
        m_Mouse.Control((event.keysym.mod & KMOD_CTRL) != 0, TimeOf(event.timestamp));
        return;
    }
    static constexpr std::pair<SDL_Keycode, Key> keys[] = {
        {SDLK_BACKSPACE, Key::kBackspace}, {SDLK_DELETE, Key::kDelete}, {SDLK_RETURN, Key::kReturn},
        {SDLK_KP_ENTER, Key::kReturn},     {SDLK_ESCAPE, Key::kEscape}, {SDLK_LEFT, Key::kLeft},
        {SDLK_RIGHT, Key::kRight},         {SDLK_HOME, Key::kHome},     {SDLK_END, Key::kEnd},
    };
    for (const auto& [keyCode, key] : keys) {
        if (keyCode == code && event.state == SDL_PRESSED) MainKeyboard().Press(key);
    }
}

void Application::DeliverRecordedEvents(int frame) {
    while (m_NextRecorded < m_Input.events.size() && m_Input.events[m_NextRecorded].frame <= frame) {
        HandleRecordedEvent(m_Input.events[m_NextRecorded++]);
    }
}

void Application::HandleRecordedEvent(const RecordedEvent& event) {
    using Kind = RecordedEvent::Kind;
    const double now = ClockSeconds();
    switch (event.kind) {
        case Kind::kTouchBegan:
            m_Fingers.Down(event.finger, event.point, now);
            break;
        case Kind::kTouchMoved:
            m_Fingers.Move(event.finger, event.point, now);
            break;
        case Kind::kTouchEnded:
            m_Fingers.Up(event.finger, event.point, now);
            break;
        case Kind::kTilt:
            FeedAccelerometer({event.tilt.x, event.tilt.y, event.tilt.z, now});
            break;
        case Kind::kText:
            MainKeyboard().Type(event.words);
            break;
        case Kind::kKey:
            MainKeyboard().Press(event.key);
            break;
        case Kind::kPicture:
            SaveScreenshot(event.words);
            break;
        case Kind::kInactive:
            SetActive(false);
            break;
        case Kind::kActive:
            SetActive(true);
            break;
        case Kind::kQuit:
            m_Quit = true;
            break;
    }
}

void Application::SaveScreenshot(const std::string& name) {
    const std::string path = GetHomePath() + "/" + name + (name.ends_with(".png") ? "" : ".png");
    if (!m_Delegate.WritePicture(TakePicture(), path)) ReportError("Cannot write the screenshot " + path);
}

static Orientation ReadStartOrientation() {
    return GetBundleInfo("orientation") == "landscape" ? kLandscapeLeft : kPortrait;
}

int RunApplication(ApplicationDelegate& delegate) {
    RecordedInput input;
    const char* recording = std::getenv("ORVEL_INPUT");
    if (recording) {
        input = ReadRecordedInput(recording);
        if (!input.error.empty()) {
            PrintConsole("%s\n", input.error.c_str());
            return 1;
        }
    }
    DriveClockByFrames(recording != nullptr);
    SetOrientation(ReadStartOrientation());
    Application(delegate, std::move(input), recording != nullptr).Run();
    return 0;
}

}  // namespace Platform
