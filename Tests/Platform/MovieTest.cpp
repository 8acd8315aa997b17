#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "Platform/Clock.h"
#include "Platform/Download.h"
#include "Platform/MoviePlayer.h"
#include "Platform/MovieReader.h"
#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Tests/Platform/TemporaryFolder.h"
#include "Tests/Platform/TestMovie.h"

using namespace Platform;

static constexpr int kPictures = 12;

TEST(MovieReaderTest, DecodesEveryFrameAndSample) {
    TemporaryFolder folder;
    MakeTestMovie(folder / "short.mov", kPictures);
    std::atomic<bool> cancelled = false;
    std::string error;
    const auto reader = MovieReader::Open(MovieReader::FileURL(folder / "short.mov"), cancelled, error);
    ASSERT_NE(reader, nullptr) << error;
    EXPECT_EQ(reader->NaturalSize().width, 160);

    std::vector<MoviePicture> pictures;
    std::vector<MovieSound> sounds;
    while (reader->Read(pictures, sounds, error)) {
    }
    EXPECT_EQ(error, "");
    ASSERT_EQ(pictures.size(), size_t(kPictures));
    for (int i = 0; i < kPictures; ++i) {
        EXPECT_NEAR(pictures[i].time, double(i) / kTestMovieRate, 0.001);
        EXPECT_NEAR(pictures[i].pixels[0], TestMovieBrightness(i), 3);
    }
    size_t samples = 0;
    int loudest = 0;
    for (const MovieSound& sound : sounds) {
        EXPECT_NEAR(sound.time, double(samples) / 2 / kMovieSoundRate, 0.002);
        samples += sound.samples.size();
        for (int16_t sample : sound.samples) loudest = std::max<int>(loudest, sample);
    }
    EXPECT_NEAR(samples, 2.0 * kMovieSoundRate * kPictures / kTestMovieRate, 200);
    // Upmixing mono to stereo lowers each channel by 3 dB.
    EXPECT_NEAR(loudest, 16384 * std::sqrt(0.5), 600);
    EXPECT_NEAR(reader->EndTime(), double(kPictures) / kTestMovieRate, 0.01);
}

TEST(MovieReaderTest, RefusesAnUntrustedServerAsDownloadsDo) {
    TemporaryFolder folder;
    MakeTestMovie(folder / "short.mov", 1);
    // The server has a self-signed certificate, prints its address and ends after two connections.
    const std::string command =
        "cd '" + folder / "" +
        "' && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=localhost"
        " -keyout server.pem -out server.pem 2>log"
        " && timeout 120 openssl s_server -WWW -no_dhe -accept 127.0.0.1:0 -naccept 2 2>log";
    const std::unique_ptr<FILE, int (*)(FILE*)> server(popen(command.c_str(), "r"), pclose);
    int port = 0;
    ASSERT_EQ(fscanf(server.get(), "ACCEPT 127.0.0.1:%d", &port), 1);
    const std::string url = "https://127.0.0.1:" + std::to_string(port) + "/short.mov";

    std::atomic<bool> cancelled = false;
    std::string error;
    EXPECT_EQ(MovieReader::Open(url, cancelled, error), nullptr);
    EXPECT_EQ(error, "Input/output error");
    EXPECT_EQ(Download(url).TakeResult(true)->error, "Input/output error");
}

class MoviePlayerTest : public testing::Test {
 protected:
    void SetUp() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        DriveClockByFrames(true);
        ASSERT_TRUE(OpenWindow());
        ASSERT_TRUE(CreateSurface());
    }
    void TearDown() override {
        m_Player.reset();
        DestroySurface();
        CloseWindow();
        DriveClockByFrames(false);
    }

    void Open(const std::string& url) {
        m_Player = std::make_unique<MoviePlayer>(url);
        m_Player->onPreloaded = [this](const std::string& error) {
            m_Log.push_back(error.empty() ? "preloaded" : error);
            m_Player->Play();
        };
        // Deletes the player from its own callback, as the game does.
        m_Player->onFinished = [this] {
            m_Log.push_back("finished");
            m_Player.reset();
        };
    }

    void NextFrame(bool isActive = true) {
        SetClockFrame(m_Frame++);
        UpdateLayers(isActive);
    }

    static int BrightnessAt(int x, int y) {
        const Picture picture = TakePicture();
        return picture.pixels[(size_t(picture.size.height - 1 - y) * picture.size.width + x) * 4];
    }

    TemporaryFolder m_Folder;
    std::unique_ptr<MoviePlayer> m_Player;
    std::vector<std::string> m_Log;
    int m_Frame = 0;
};

// Each picture of the movie lasts two frames.
TEST_F(MoviePlayerTest, ShowsEachFrameOnTimeAndFinishes) {
    MakeTestMovie(m_Folder / "short.mov", kPictures);
    Open(MovieReader::FileURL(m_Folder / "short.mov"));
    NextFrame();
    ASSERT_EQ(m_Log, std::vector<std::string>{"preloaded"});
    m_Player->SetBackground({0, 0, 1, 1});
    int played = 0;
    for (NextFrame(); m_Player; NextFrame()) {
        const int picture = ++played / 2;
        ASSERT_LT(picture, kPictures);
        ASSERT_NEAR(BrightnessAt(160, 240), TestMovieBrightness(picture), 3) << "frame " << played;
        // The movie pauses while the application is inactive.
        for (int i = 0; i < 30 && played == 9; ++i) NextFrame(false);
        ASSERT_NEAR(BrightnessAt(160, 240), TestMovieBrightness(picture), 3) << "frame " << played;
    }
    EXPECT_EQ(played, kPictures * 2 - 1);
    EXPECT_EQ(m_Log, (std::vector<std::string>{"preloaded", "finished"}));
    EXPECT_EQ(BrightnessAt(160, 240), 0) << "the game's picture is back";
}

TEST_F(MoviePlayerTest, AppliesEachScalingMode) {
    MakeTestMovie(m_Folder / "short.mov", kPictures);
    Open(MovieReader::FileURL(m_Folder / "short.mov"));
    NextFrame();
    m_Player->SetBackground({1, 1, 1, 1});
    NextFrame();
    const struct {
        MovieScaling scaling;
        int width, height;  // visible size of the 160 x 120 movie on the 320 x 480 screen
    } cases[] = {
        {MovieScaling::kNone, 160, 120},
        {MovieScaling::kAspectFit, 320, 240},
        {MovieScaling::kAspectFill, 320, 480},
        {MovieScaling::kFill, 320, 480},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(int(expected.scaling));
        m_Player->SetScaling(expected.scaling);
        EXPECT_LT(BrightnessAt(160 - expected.width / 2 + 2, 240), 100);
        EXPECT_LT(BrightnessAt(160, 240 - expected.height / 2 + 2), 100);
        const bool reachesLeft = expected.width >= 320, reachesTop = expected.height >= 480;
        EXPECT_EQ(BrightnessAt(std::max(0, 160 - expected.width / 2 - 2), 240) == 255, !reachesLeft);
        EXPECT_EQ(BrightnessAt(160, std::max(0, 240 - expected.height / 2 - 2)) == 255, !reachesTop);
    }
}

TEST_F(MoviePlayerTest, TouchesAreForTheMovieWhileItPlays) {
    MakeTestMovie(m_Folder / "short.mov", kPictures);
    Open(MovieReader::FileURL(m_Folder / "short.mov"));
    EXPECT_EQ(FindLayer({10, 10}), nullptr) << "the movie is not visible yet";
    NextFrame();
    ASSERT_EQ(FindLayer({10, 10}), m_Player.get());
    const Point done = {20, 470};
    m_Player->FingerLifted(done);  // shows the controls
    m_Player->FingerLifted(done);
    EXPECT_EQ(m_Log.size(), 1u) << "the end is reported between frames";
    NextFrame();
    EXPECT_EQ(m_Log, (std::vector<std::string>{"preloaded", "finished"}));
}

TEST_F(MoviePlayerTest, ControlsAppearOnATapAndPauseTheMovie) {
    MakeTestMovie(m_Folder / "short.mov", kPictures);
    Open(MovieReader::FileURL(m_Folder / "short.mov"));
    NextFrame();
    m_Player->SetBackground(kWhite);
    const Point middle = {160, 240}, pause = {300, 470};
    const auto areControlsShown = [] { return BrightnessAt(160, 470) < 255; };
    const auto advances = [this] {
        const int before = BrightnessAt(160, 240);
        for (int i = 0; i < 4; ++i) NextFrame();
        return BrightnessAt(160, 240) != before;
    };

    for (const MovieControls controls : {MovieControls::kHidden, MovieControls::kVolumeOnly}) {
        m_Player->SetControls(controls);
        m_Player->FingerLifted(middle);
        EXPECT_FALSE(areControlsShown());
    }
    m_Player->SetControls(MovieControls::kDefault);
    m_Player->FingerLifted(pause);
    EXPECT_TRUE(areControlsShown());
    EXPECT_TRUE(advances()) << "a button that was hidden takes no tap";
    m_Player->FingerLifted(pause);
    EXPECT_FALSE(advances());
    m_Player->FingerLifted(pause);
    EXPECT_TRUE(advances());
    m_Player->FingerLifted(middle);
    EXPECT_FALSE(areControlsShown());
}

TEST_F(MoviePlayerTest, ReportsUnplayableFiles) {
    MakeTestMovie(m_Folder / "whole.mov", kPictures);
    std::ifstream whole(m_Folder / "whole.mov", std::ios::binary);
    std::string start(2000, '\0');
    whole.read(start.data(), std::streamsize(start.size()));
    std::ofstream(m_Folder / "broken.mov", std::ios::binary) << start;
    std::ofstream(m_Folder / "text.mov") << "This is no movie.";

    const std::pair<std::string, std::string> cases[] = {
        {MovieReader::FileURL(m_Folder / "broken.mov"), "Invalid data found when processing input"},
        {MovieReader::FileURL(m_Folder / "text.mov"), "Invalid data found when processing input"},
        {MovieReader::FileURL(m_Folder / "missing.mov"), "No such file or directory"},
        {"concat:" + (m_Folder / "whole.mov"), "Invalid argument"},
    };
    for (const auto& [url, error] : cases) {
        m_Log.clear();
        Open(url);
        NextFrame();
        NextFrame();
        EXPECT_EQ(m_Log, std::vector<std::string>{error}) << url;
    }
}
