// The services that only native code can reach, with the player running in this
// process.

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "Platform/Clock.h"
#include "Platform/Fingers.h"
#include "Platform/Location.h"
#include "Platform/StatusBar.h"
#include "Platform/Surface.h"
#include "PlatformDependent/iPhonePlayer/AppController.h"
#include "PlatformDependent/iPhonePlayer/NativeMessageQueue.h"
#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "PlatformDependent/iPhonePlayer/WebViewController.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Tests/Platform/LoopbackServer.h"
#include "Tests/Platform/TemporaryFolder.h"

using Platform::MainStatusBar;

// The script runtime starts only once in a process, so the tests share one player.
class Shell : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        setenv("ORVEL_BUNDLE", PLAYED_BUNDLES "/Shell", 1);
        setenv("ORVEL_HOME", s_Home.Path().c_str(), 1);
        unsetenv("http_proxy");
        RegisterAOTModules();
        Platform::DriveClockByFrames(true);
        s_Application.DidFinishLaunching();
        s_Application.DidBecomeActive();
    }
    static void TearDownTestSuite() { s_Application.WillTerminate(); }

    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            Platform::SetClockFrame(s_Frame++);
            Platform::UpdateLayers(true);
            Platform::MainLocationService().Update();
            s_Application.RunFrame();
        }
    }

    static std::string RunFrameAndTakeReply() {
        RunFrames(1);
        const std::string reply = PlayerPrefsGetString("reply", "");
        PlayerPrefsDeleteKey("reply");
        return reply;
    }

    static std::string Call(std::initializer_list<const char*> methods) {
        for (const char* method : methods) GetNativeMessageQueue().Post({"Receiver", method, {}});
        return RunFrameAndTakeReply();
    }

    static int CountPixels(uint8_t red, uint8_t green, uint8_t blue) {
        const std::vector<uint8_t> pixels = Platform::TakePicture().pixels;
        int count = 0;
        for (size_t i = 0; i < pixels.size(); i += 4)
            count += pixels[i] == red && pixels[i + 1] == green && pixels[i + 2] == blue;
        return count;
    }

    static void Drag(Platform::Point from, Platform::Point to) {
        Platform::Fingers fingers;
        fingers.Down(0, from, 0);
        fingers.Move(0, to, 0);
        fingers.Up(0, to, 0);
    }

    static inline TemporaryFolder s_Home;
    static inline AppController s_Application;
    static inline int s_Frame = 0;
};

TEST_F(Shell, NativeMessagesFromAnotherThreadArriveInOrder) {
    std::thread([] {
        NativeMessageQueue& queue = GetNativeMessageQueue();
        queue.Post({"Camera/Receiver", "Ping", {}});
        queue.Post({"Nobody", "Ping", {}});
        queue.Post({"Receiver", "Unknown", {}});
        queue.Post({"Receiver", "Echo", {std::vector<MessageArgument>{{7}, {0.5f}, {"é"}}}});
    }).join();
    testing::internal::CaptureStdout();
    const std::string reply = RunFrameAndTakeReply();
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_EQ(reply, "ping;[Int32 7][Single 0.5][String é];");
    EXPECT_NE(
        output.find(
            "SendMessage: object Nobody not found!\nSendMessage: object Receiver does not have receiver for function Unknown!"),
        std::string::npos)
        << output;
}

TEST_F(Shell, LocationServiceGoesThroughItsStates) {
    EXPECT_EQ(Call({"ReportLocation", "StartLocation", "ReportLocation"}),
              "Stopped 0 0 0;Initializing 0 0 0;");
    EXPECT_EQ(Call({"ReportLocation"}), "Failed 0 0 0;") << "there is no receiver yet";

    Platform::Location here = {.latitude = 50, .verticalAccuracy = 4, .timestamp = 1250000000.5};
    Platform::MainLocationService().SetSource([&] { return here; });
    EXPECT_EQ(Call({"StartLocation", "StopLocation", "ReportLocation"}), "Initializing 0 0 0;")
        << "only a running service stops";
    EXPECT_EQ(Call({"StartLocation", "ReportLocation"}), "Running 50 4 1250000000.5;");
    here.latitude = 51;
    EXPECT_EQ(Call({"StopLocation"}), "");
    here.latitude = 52;
    EXPECT_EQ(Call({"ReportLocation"}), "Stopped 51 4 1250000000.5;");
    Platform::MainLocationService().SetSource(nullptr);
}

TEST_F(Shell, WebViewShowsAndScrollsAPageAndResumesOnClose) {
    std::string page = "<h1>High scores</h1>";
    for (int i = 0; i < 20; ++i)
        page += "<p>A line that is long enough to be wrapped at the right edge of the view.";
    const LoopbackServer server("200 OK", page + "<p><font size=7 color=blue>The end</font>");
    WebViewController browser;
    PlayerSetPaused(true);
    browser.Load(server.GetURL());
    EXPECT_TRUE(MainStatusBar().IsActivityIndicatorVisible());
    RunFrames(2);
    EXPECT_FALSE(MainStatusBar().IsActivityIndicatorVisible());
    EXPECT_EQ(browser.GetWebView().GetPage().at(0).text, "High scores");
    EXPECT_GT(CountPixels(0, 0, 0), 100);
    EXPECT_EQ(CountPixels(0, 0, 255), 0);
    for (int i = 0; i < 3; ++i) Drag({160, 440}, {160, 30});
    EXPECT_GT(CountPixels(0, 0, 255), 100);

    Drag({160, 464}, {160, 200});
    EXPECT_TRUE(GetPlayerPauseFlag()) << "the finger left the button";
    // The browser turns with the phone.
    ScreenManager::Get().SetOrientation(Platform::kLandscapeLeft);
    EXPECT_GT(CountPixels(0, 0, 255), 100);
    Drag({464, 160}, {464, 160});
    EXPECT_FALSE(GetPlayerPauseFlag());
    ScreenManager::Get().SetOrientation(Platform::kPortrait);
    for (const float y : {5, 200, 464}) EXPECT_EQ(Platform::FindLayer({160, y}), nullptr) << y;
}

TEST_F(Shell, WebViewShowsLoadErrorsInRed) {
    const LoopbackServer missing("404 Not Found", "");
    const LoopbackServer toFile("302 Found\r\nLocation: file:" PLAYED_BUNDLES "/Shell/Info", "");
    const std::pair<std::string, std::string> cases[] = {
        {missing.GetURL(), "Server returned 404 Not Found"},
        {toFile.GetURL(), ""},
        {"file:" PLAYED_BUNDLES "/Shell/Info", "Unsupported URL"},
        {"<script>&amp;", "Unsupported URL: <script>&amp;"},
    };
    WebViewController browser;
    for (const auto& [url, error] : cases) {
        SCOPED_TRACE(url);
        browser.Load(url);
        RunFrames(2);
        const std::vector<Platform::Paragraph>& page = browser.GetWebView().GetPage();
        ASSERT_EQ(page.size(), 2u);
        EXPECT_EQ(page[0].text, "An error occurred:");
        EXPECT_TRUE(page[1].text.starts_with(error)) << page[1].text;
        EXPECT_GT(CountPixels(255, 0, 0), 100);
        EXPECT_FALSE(MainStatusBar().IsActivityIndicatorVisible());
        browser.Action();
    }
}

TEST_F(Shell, EveryBuiltinResourceLoads) {
    for (const auto& [fileID, name, className] : GetBuiltinResourceTable())
        EXPECT_NE(GetBuiltinResourceManager().GetResource(ClassNameToID(className), name, kHideFlagsAll),
                  nullptr)
            << className << " " << name;
    EXPECT_EQ(GetRenderSettings().GetSpotCookie()->GetName(), "Soft");
}

TEST_F(Shell, PreferencesConvertBetweenNumbersAndText) {
    const std::pair<float, int32_t> floats[] = {
        {0.00005f, 0}, {-2.9f, -2}, {2e9f, 2000000000}, {1e30f, INT32_MAX}, {-INFINITY, INT32_MIN}};
    for (const auto& [value, asInt] : floats) {
        PlayerPrefsSetFloat("value", value);
        EXPECT_EQ(PlayerPrefsGetFloat("value", 1), value);
        EXPECT_EQ(PlayerPrefsGetInt("value", 1), asInt);
    }
    const std::pair<const char*, int32_t> texts[] = {
        {" 12 eggs", 12}, {"2147483647", INT32_MAX}, {"0x10", 0}, {"Nancy", 0}, {"info", 0}};
    for (const auto& [text, asInt] : texts) {
        PlayerPrefsSetString("value", text);
        EXPECT_EQ(PlayerPrefsGetInt("value", 1), asInt) << text;
        EXPECT_EQ(PlayerPrefsGetFloat("value", 1), float(asInt)) << text;
    }
}

TEST_F(Shell, KeyAxesAccelerateSnapAndFallBack) {
    InputManager& input = GetInputManager();
    InputAxis axis;
    axis.positiveButton = KeyNameToKeyCode("right");
    axis.negativeButton = KeyNameToKeyCode("joystick 2 button 5");
    ASSERT_EQ(axis.negativeButton, 375);
    axis.sensitivity = 3;
    axis.gravity = 2;
    const struct {
        bool positive, negative, snap;
        float value, rawValue;
    } steps[] = {{true, false, false, 0.75f, 1}, {true, false, false, 1, 1}, {true, true, false, 1, 0},
                 {false, false, false, 0.5f, 0}, {false, true, true, 0, -1}, {false, true, true, -0.75f, -1},
                 {true, false, false, 0, 1}};
    for (const auto& step : steps) {
        input.SetKeyState(axis.positiveButton, step.positive);
        input.SetKeyState(axis.negativeButton, step.negative);
        axis.snap = step.snap;
        axis.Update(input, 0.25f);
        input.EndFrame();
        EXPECT_EQ(axis.value, step.value) << "step " << &step - steps;
        EXPECT_EQ(axis.rawValue, step.rawValue) << "step " << &step - steps;
    }
    input.ResetInputState();
}

TEST(Versions, PackIntoOneDigitPerNibble) {
    const std::pair<const char*, int32_t> cases[] = {
        {"12.3.4b56", 0x12346056}, {"1.6", 0x01608000}, {"3", 0x03008000}, {"2.5.1F3", 0x02518003}, {"", 0}};
    for (const auto& [text, packed] : cases) EXPECT_EQ(VersionStringToNumber(text), packed) << text;
}

TEST(FramePacing, SleepsTheRestOfTheFrameAndYieldsWhenLate) {
    constexpr double kFrame = 1.0 / 30;
    const std::pair<double, double> cases[] = {
        {0, kFrame}, {0.03, kFrame - 0.03}, {kFrame + 0.0005, 0}, {kFrame + 0.002, 0.001}, {5, 0.001}};
    for (const auto& [frame, sleep] : cases) EXPECT_NEAR(GetSleepAfterFrame(frame), sleep, 1e-9) << frame;
}
