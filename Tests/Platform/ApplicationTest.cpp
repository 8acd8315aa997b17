#include "Platform/Application.h"

#include <GLES/gl.h>
#include <SDL.h>
#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <functional>

#include "Platform/Clock.h"
#include "Platform/Keyboard.h"
#include "Platform/Surface.h"
#include "Platform/Tilt.h"
#include "Platform/Touches.h"
#include "Platform/Window.h"
#include "Tests/Platform/TemporaryFolder.h"

using namespace Platform;

// Logs each event with the number of the next frame.
class LoggingDelegate : public ApplicationDelegate {
 public:
    std::vector<std::string> log;
    std::vector<Picture> pictures;
    bool runsInBackground = false;

    void Note(const std::string& what) { log.push_back(std::to_string(m_Frame) + " " + what); }

    void DidFinishLaunching() override {
        ASSERT_TRUE(OpenWindow());
        ASSERT_TRUE(CreateSurface());
        MainTouchScreen().SetListener([this](std::span<const Touch> changed, std::span<const Touch>) {
            const char* phases[] = {"began", "moved", "stationary", "ended", "canceled"};
            for (const Touch& touch : changed) {
                Note(std::string("touch ") + phases[int(touch.phase)] + " " +
                     std::to_string(int(touch.location.x)) + " " + std::to_string(int(touch.location.y)));
            }
        });
        SetAccelerometerListener(
            [this](const Acceleration& sample) { Note("tilt " + std::to_string(sample.z)); });
        Note("launched");
    }
    void DidBecomeActive() override { Note("active"); }
    void WillResignActive() override { Note("inactive"); }
    void DidReceiveMemoryWarning() override { Note("memory"); }
    bool RunsInBackground() const override { return runsInBackground; }
    void WillTerminate() override {
        Note("terminate");
        MainTouchScreen().SetListener(nullptr);
        MainTouchScreen().CancelAll(0);
        SetAccelerometerListener(nullptr);
        SetOrientation(kPortrait);
        DestroySurface();
        CloseWindow();
    }
    void RunFrame() override {
        EXPECT_DOUBLE_EQ(ClockSeconds(), m_Frame / 30.0);
        if (m_Frame == 3) SetOrientation(kLandscapeRight);
        SleepSeconds(1000);
        // Each frame has a different colour.
        glClearColor(m_Frame / 255.0f, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        ++m_Frame;
    }
    bool WritePicture(const Picture& picture, const std::string& path) override {
        Note("picture " + std::filesystem::path(path).filename().string());
        pictures.push_back(picture);
        return true;
    }

 private:
    int m_Frame = 0;
};

class ApplicationTest : public testing::Test {
 protected:
    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("ORVEL_HOME", m_Folder.Path().c_str(), 1);
        setenv("ORVEL_INPUT", (m_Folder / "input.txt").c_str(), 1);
    }
    void TearDown() override {
        unsetenv("ORVEL_HOME");
        unsetenv("ORVEL_INPUT");
        DriveClockByFrames(false);
    }
    void Record(const std::string& input) { std::ofstream(m_Folder / "input.txt") << input; }

    TemporaryFolder m_Folder;
    LoggingDelegate m_Delegate;
};

TEST_F(ApplicationTest, RecordedEventsPrecedeTheirFrameEvenWhileInactive) {
    Record(
        "0 touch 1 began 10 20\n"
        "2 tilt 0 0 -1\n"
        "2 inactive\n"
        "2 inactive\n"
        "3 touch 1 ended 10 20\n"
        "5 active\n"
        "5 touch 1 began 10 20\n"  // the screen is in landscape by now
        "6 touch 1 ended 10 20\n"
        "6 picture six\n"
        "6 quit\n"
        "7 tilt 0 0 1\n");
    EXPECT_EQ(RunApplication(m_Delegate), 0);
    EXPECT_EQ(m_Delegate.log, (std::vector<std::string>{
                                  "0 launched", "0 active", "0 touch began 10 20", "2 tilt -1.000000",
                                  "2 touch canceled 10 20", "2 inactive", "5 active", "5 touch began 20 470",
                                  "6 touch ended 20 470", "6 picture six.png", "6 terminate"}));
    ASSERT_EQ(m_Delegate.pictures.size(), 1u);
    EXPECT_EQ(m_Delegate.pictures[0].size.width, 480);
    EXPECT_EQ(m_Delegate.pictures[0].pixels[0], 5) << "the last frame that was drawn";
}

TEST_F(ApplicationTest, DoesNotStartWithInputThatItCannotRead) {
    Record("0 quit\n1 jump");
    EXPECT_EQ(RunApplication(m_Delegate), 1);
    EXPECT_TRUE(m_Delegate.log.empty());
}

TEST_F(ApplicationTest, TheKeyboardIsDrawnOverThePictureAndTakesItsTouches) {
    Record(
        "1 text Jo\n"
        "1 key return\n"
        "2 picture typed\n"
        "2 touch 1 began 290 456\n"
        "2 touch 1 ended 290 456\n"
        "2 touch 1 began 290 300\n"
        "2 quit");
    Keyboard& keyboard = MainKeyboard();
    keyboard.onShown = [&](const Rect&) { keyboard.PlaceStrip({0, 432, 320, 48}, {8, 440, 234, 32}); };
    keyboard.onDone = [&] { m_Delegate.Note("done " + keyboard.GetText(false)); };
    keyboard.Open({}, "");
    EXPECT_EQ(RunApplication(m_Delegate), 0);
    keyboard.Close();
    keyboard.onShown = nullptr;
    keyboard.onDone = nullptr;

    EXPECT_EQ(m_Delegate.log,
              (std::vector<std::string>{"0 launched", "0 active", "1 done Jo", "2 picture typed.png",
                                        "2 done Jo", "2 touch began 290 300", "2 terminate"}));
    // The strip is white with dark letters at its left.
    const Picture& picture = m_Delegate.pictures.at(0);
    const auto red = [&](int x, int y) { return picture.pixels[(size_t(479 - y) * 320 + x) * 4]; };
    EXPECT_EQ(red(230, 456), 255);
    int darkPixels = 0;
    for (int y = 442; y < 470; ++y) {
        for (int x = 12; x < 40; ++x) darkPixels += red(x, y) < 100;
    }
    EXPECT_GT(darkPixels, 20);
    EXPECT_LT(darkPixels, 200);
}

using Events = std::vector<SDL_Event>;

// Plays without a recording, so that input comes from the window. All events arrive before the second frame.
class WindowUser : public LoggingDelegate {
 public:
    WindowUser(Events events, std::function<void()> prepare)
        : m_Events(std::move(events)), m_Prepare(std::move(prepare)) {}

    void RunFrame() override {
        // Without a window no event would end the game.
        if (!IsWindowOpen()) std::raise(SIGTERM);
        m_Prepare();
        m_Events.push_back({SDL_QUIT});
        for (SDL_Event& event : m_Events) EXPECT_EQ(SDL_PushEvent(&event), 1);
    }

 private:
    Events m_Events;
    std::function<void()> m_Prepare;
};

// Returns what the delegate hears between the start and the end, separated by commas.
static std::string PlayInWindow(const Events& events, const std::function<void()>& prepare,
                                bool runsInBackground = false) {
    unsetenv("ORVEL_INPUT");
    WindowUser user(events, prepare);
    user.runsInBackground = runsInBackground;
    EXPECT_EQ(RunApplication(user), 0);
    EXPECT_EQ(user.log.back(), "0 terminate");
    std::string heard;
    for (size_t i = 2; i + 1 < user.log.size(); ++i)
        heard += (i > 2 ? ", " : "") + user.log[i].substr(user.log[i].find(' ') + 1);
    return heard;
}

static SDL_Event Button(Uint32 type, int x, int y, Uint8 button) {
    SDL_Event event = {type};
    event.button.button = button;
    event.button.x = x;
    event.button.y = y;
    return event;
}
static SDL_Event MouseDown(int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
    return Button(SDL_MOUSEBUTTONDOWN, x, y, button);
}
static SDL_Event MouseUp(int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
    return Button(SDL_MOUSEBUTTONUP, x, y, button);
}
static SDL_Event MouseTo(int x, int y) {
    SDL_Event event = {SDL_MOUSEMOTION};
    event.motion.x = x;
    event.motion.y = y;
    return event;
}
// In fractions of the window's size.
static SDL_Event Finger(Uint32 type, SDL_FingerID finger, float x, float y) {
    SDL_Event event = {type};
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
}
// The modifiers are those that are held after the event.
static SDL_Event KeyUp(SDL_Keycode key, Uint16 modifiers = KMOD_NONE) {
    SDL_Event event = {SDL_KEYUP};
    event.key.state = SDL_RELEASED;
    event.key.keysym.sym = key;
    event.key.keysym.mod = modifiers;
    return event;
}
static SDL_Event KeyDown(SDL_Keycode key, Uint16 modifiers = KMOD_NONE) {
    SDL_Event event = KeyUp(key, modifiers);
    event.type = SDL_KEYDOWN;
    event.key.state = SDL_PRESSED;
    return event;
}
static SDL_Event Text(const char* text) {
    SDL_Event event = {SDL_TEXTINPUT};
    SDL_strlcpy(event.text.text, text, sizeof event.text.text);
    return event;
}
static SDL_Event WindowEvent(SDL_WindowEventID id) {
    SDL_Event event = {SDL_WINDOWEVENT};
    event.window.event = static_cast<Uint8>(id);
    return event;
}
static SDL_Event Focus(bool isGained) {
    return WindowEvent(isGained ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST);
}

TEST_F(ApplicationTest, WindowEventsBecomeTouchesAndPauses) {
    const SDL_Event control = KeyDown(SDLK_LCTRL, KMOD_LCTRL), noControl = KeyUp(SDLK_LCTRL);
    const struct {
        const char* name;
        Events events;
        const char* heard;
        Orientation orientation = kPortrait;
        Size window = {320, 480};
        bool runsInBackground = false;
    } cases[] = {
        {"the mouse touches only while its left button is held",
         {MouseTo(1, 2), MouseDown(10, 20), MouseUp(10, 20, SDL_BUTTON_RIGHT), MouseTo(30, 40),
          MouseUp(30, 40), MouseTo(5, 6), MouseDown(5, 6, SDL_BUTTON_RIGHT)},
         "touch began 10 20, touch moved 30 40, touch ended 30 40"},
        {"a drag out of the window stays on the screen's edge",
         {MouseDown(10, 20), MouseTo(-50, 900), MouseUp(700, -3)},
         "touch began 10 20, touch moved 0 480, touch ended 320 0"},
        {"the bars beside an enlarged picture take no touches",
         {MouseDown(90, 40), MouseTo(110, 40), MouseUp(110, 40), MouseDown(120, 40)},
         "touch began 10 20",
         kPortrait,
         {840, 960}},
        {"a landscape picture is turned back to the phone",
         {MouseDown(20, 140)},
         "touch began 300 10",
         kLandscapeLeft,
         {960, 840}},
        {"Control adds a mirrored finger to the next drag",
         {control, MouseDown(10, 20), MouseTo(30, 40), noControl, MouseUp(30, 40)},
         "touch began 10 20, touch began 310 460, touch moved 30 40, touch moved 290 440, "
         "touch ended 290 440, touch ended 30 40"},
        {"Control during a drag leaves that finger on the screen, and the mouse is a second one",
         {MouseDown(10, 20), control, MouseTo(30, 40), MouseUp(30, 40), MouseDown(50, 60), MouseTo(70, 80),
          noControl, MouseTo(90, 99), MouseUp(90, 99), MouseDown(1, 2)},
         "touch began 10 20, touch began 50 60, touch moved 70 80, touch ended 10 20, touch moved 90 99, "
         "touch ended 90 99, touch began 1 2"},
        {"Control alone touches nothing",
         {control, MouseTo(10, 20), MouseDown(10, 20), MouseUp(10, 20), MouseTo(30, 40), noControl},
         "touch began 10 20, touch began 310 460, touch ended 10 20, touch ended 310 460"},
        {"the mirrored finger stays while either Control key is held",
         {control, MouseDown(10, 20), KeyDown(SDLK_RCTRL, KMOD_CTRL), KeyUp(SDLK_LCTRL, KMOD_RCTRL)},
         "touch began 10 20, touch began 310 460"},
        {"a touch screen has several fingers",
         {Finger(SDL_FINGERDOWN, 7, 0.25f, 0.5f), Finger(SDL_FINGERDOWN, 8, 0.5f, 0.25f),
          Finger(SDL_FINGERDOWN, 9, 0.125f, 0.5f), Finger(SDL_FINGERMOTION, 7, 1, 1),
          Finger(SDL_FINGERUP, 8, 0.5f, 0.25f), Finger(SDL_FINGERUP, 9, 0.5f, 0.5f)},
         "touch began 0 240, touch began 160 120, touch moved 320 480, touch ended 160 120",
         kPortrait,
         {640, 480}},
        {"losing the focus pauses the game and cancels the drag",
         {MouseDown(10, 20), Focus(false), MouseTo(30, 40), Focus(true), MouseTo(50, 60), MouseUp(50, 60),
          MouseDown(1, 2)},
         "touch began 10 20, touch canceled 10 20, inactive, active, touch began 1 2"},
        {"Control adds no finger to a cancelled drag",
         {MouseDown(10, 20), Focus(false), Focus(true), control},
         "touch began 10 20, touch canceled 10 20, inactive, active"},
        {"in the background a game runs on until its window is hidden",
         {Focus(false), WindowEvent(SDL_WINDOWEVENT_MINIMIZED), WindowEvent(SDL_WINDOWEVENT_RESTORED)},
         "inactive, active",
         kPortrait,
         {320, 480},
         true},
        {"low memory", {SDL_Event{SDL_APP_LOWMEMORY}}, "memory"},
    };
    for (const auto& expected : cases) {
        const auto prepare = [&] {
            SetOrientation(expected.orientation);
            // SDL numbers windows from 1. On X11 the game's context has none.
            SDL_SetWindowSize(SDL_GetWindowFromID(1), expected.window.width, expected.window.height);
        };
        const std::string heard = PlayInWindow(expected.events, prepare, expected.runsInBackground);
        EXPECT_EQ(heard, expected.heard) << expected.name;
    }
}

TEST_F(ApplicationTest, WindowKeysEditTheTextOfTheOpenKeyboard) {
    Keyboard& keyboard = MainKeyboard();
    std::vector<std::string> texts;
    keyboard.onDone = [&] { texts.push_back(keyboard.GetText(false)); };
    PlayInWindow(
        {Text("aé"), KeyDown(SDLK_b), Text("bc"), KeyDown(SDLK_BACKSPACE), KeyUp(SDLK_BACKSPACE),
         KeyDown(SDLK_RETURN), KeyDown(SDLK_HOME), KeyDown(SDLK_RIGHT), KeyDown(SDLK_DELETE),
         KeyDown(SDLK_KP_ENTER), KeyDown(SDLK_END), KeyDown(SDLK_LEFT), Text("-"), KeyDown(SDLK_ESCAPE)},
        [&] {
            EXPECT_FALSE(SDL_IsTextInputActive());
            keyboard.Open({}, "");
            EXPECT_TRUE(SDL_IsTextInputActive());
        });
    keyboard.Close();
    keyboard.onDone = nullptr;
    EXPECT_EQ(texts, (std::vector<std::string>{"aéb", "ab", "a-b"}));
}
