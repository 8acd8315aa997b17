#include "PlatformDependent/iPhonePlayer/iPhoneVideo.h"

#include <algorithm>
#include <memory>

#include "Platform/Application.h"
#include "Platform/Clock.h"
#include "Platform/Folders.h"
#include "Platform/MoviePlayer.h"
#include "Runtime/Audio/AudioSession.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

// The phone needs some time between two movies.
constexpr double kSecondsBetweenMovies = 0.75;
constexpr double kDelayOfStart = 0.1;
// Keeps a touch that was meant for the game from cancelling the movie.
constexpr double kSecondsBeforeCancel = 0.5;

namespace {

struct MovieRequest {
    std::string url;
    ColorRGBA32 background;
    MovieControlMode controlMode;
    Platform::MovieScaling scalingMode;
};

// Pauses the game, waits out the gap between movies, plays one and resumes the game. Taps meanwhile are not
// for the game, which would take them only after the movie.
class MoviePlayback : public Platform::Layer {
 public:
    void Begin(const MovieRequest& request);
    bool IsPlaying() const { return m_IsPlaying; }

 private:
    void Update(bool isActive) override;
    void Draw(Platform::Canvas&) override {}
    bool Covers(Platform::Point) const override { return true; }
    void Start();
    void HandlePreloaded(const std::string& error);
    void HandleTouch();
    void Finish();

    MovieRequest m_Request;
    std::unique_ptr<Platform::MoviePlayer> m_Player;
    bool m_IsPlaying = false;
    double m_PlayingSince = 0;
    double m_LastFinished = -kSecondsBetweenMovies;
};

MoviePlayback s_Playback;

}  // namespace

void MoviePlayback::Begin(const MovieRequest& request) {
    m_Request = request;
    m_IsPlaying = true;
    DeactivateAudioSession();
    PlayerSetPaused(true);
    Platform::AddLayer(*this);
    if (Platform::ClockSeconds() - m_LastFinished >= kSecondsBetweenMovies) Start();
}

void MoviePlayback::Update(bool) {
    constexpr double kPause = kSecondsBetweenMovies + kDelayOfStart;
    if (!m_Player && Platform::ClockSeconds() - m_LastFinished >= kPause) Start();
}

void MoviePlayback::Start() {
    using namespace Platform;
    static constexpr MovieControls kControls[] = {MovieControls::kDefault, MovieControls::kVolumeOnly,
                                                  MovieControls::kHidden, MovieControls::kHidden};
    m_Player = std::make_unique<MoviePlayer>(m_Request.url);
    const ColorRGBAf background = ColorRGBAf::FromColorRGBA32(m_Request.background);
    m_Player->SetBackground({background.r, background.g, background.b, background.a});
    m_Player->SetControls(
        kControls[std::clamp(m_Request.controlMode, kMovieControlsFull, kMovieControlsHidden)]);
    m_Player->SetScaling(std::clamp(m_Request.scalingMode, MovieScaling::kNone, MovieScaling::kFill));
    m_Player->onPreloaded = [this](const std::string& error) { HandlePreloaded(error); };
    m_Player->onFinished = [this] {
        PrintConsole("-> moviePlayBackDidFinish()\n");
        Finish();
    };
    if (m_Request.controlMode == kMovieCancelOnTouch) m_Player->onTouched = [this] { HandleTouch(); };
}

void MoviePlayback::HandlePreloaded(const std::string& error) {
    PrintConsole("-> moviePreloadDidFinish()\n");
    if (!error.empty()) {
        ReportError("Cannot play the movie " + m_Request.url + ": " + error);
        Finish();
        return;
    }
    m_PlayingSince = Platform::ClockSeconds();
    m_Player->Play();
}

void MoviePlayback::HandleTouch() {
    if (Platform::ClockSeconds() - m_PlayingSince < kSecondsBeforeCancel) return;
    PrintConsole("-> moviePlayBackCancelled()\n");
    m_Player->Stop();
}

void MoviePlayback::Finish() {
    m_IsPlaying = false;
    m_LastFinished = Platform::ClockSeconds();
    Platform::RemoveLayer(*this);
    // This runs in a callback of the movie player, which is destroyed on return.
    const std::unique_ptr<Platform::MoviePlayer> finished = std::move(m_Player);
    // An inactive application resumes when it is activated again.
    if (!Platform::IsApplicationActive()) return;
    ActivateAudioSession(true);
    PlayerSetPaused(false);
}

bool IsMoviePlaying() {
    return s_Playback.IsPlaying();
}

void PlayMovie(const std::string& name, const ColorRGBA32& background, MovieControlMode controlMode,
               Platform::MovieScaling scalingMode, bool isURL) {
    if (s_Playback.IsPlaying() || name.empty()) return;
    std::string url = name;
    if (!isURL)
        url = Platform::MovieReader::FileURL(
            name.starts_with('/') ? name : JoinPath(Platform::GetBundlePath(), "Data/Raw/" + name));
    s_Playback.Begin({url, background, controlMode, scalingMode});
}
