#include "Platform/Application.h"

#include <GLES/gl.h>
#include <gtest/gtest.h>

#include <fstream>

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
    void WillTerminate() override {
        Note("terminate");
        MainTouchScreen().SetListener(nullptr);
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
