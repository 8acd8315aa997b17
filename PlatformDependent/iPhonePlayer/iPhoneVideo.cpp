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
// Touches that the game's player began before the movie don't cancel it.
constexpr double kSecondsBeforeCancel = 0.5;

namespace {

struct MovieRequest {
    std::string url;
    ColorRGBA32 background;
    int controlMode;
    int scalingMode;
};

// Waits for its turn between two movies, plays, and gives the screen back to the game.
class MoviePlayback : public Platform::Layer {
 public:
    void Begin(const MovieRequest& request);
    bool IsPlaying() const { return m_IsPlaying; }

 private:
    void Update(bool isActive) override;
    void Draw(Platform::Canvas&) override {}
    void Start();
    void HandlePreloaded(const std::string& error);
    void HandleTouch();
    void Finish();

    MovieRequest m_Request;
    std::unique_ptr<Platform::MoviePlayer> m_Player;
    bool m_IsPlaying = false;
    double m_StartDue = 0;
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
    const double elapsed = Platform::ClockSeconds() - m_LastFinished;
    if (elapsed >= kSecondsBetweenMovies) {
        Start();
        return;
    }
    m_StartDue = m_LastFinished + kSecondsBetweenMovies + kDelayOfStart;
    Platform::AddLayer(*this);
}

void MoviePlayback::Update(bool) {
    if (Platform::ClockSeconds() < m_StartDue) return;
    Platform::RemoveLayer(*this);
    Start();
}

void MoviePlayback::Start() {
    using namespace Platform;
    static constexpr MovieControls kControls[] = {MovieControls::Default, MovieControls::VolumeOnly,
                                                  MovieControls::Hidden, MovieControls::Hidden};
    m_Player = std::make_unique<MoviePlayer>(m_Request.url);
    const ColorRGBAf background = ColorRGBAf::FromColorRGBA32(m_Request.background);
    m_Player->SetBackground({background.r, background.g, background.b, background.a});
    m_Player->SetControls(kControls[std::clamp(m_Request.controlMode, 0, 3)]);
    m_Player->SetScaling(static_cast<MovieScaling>(std::clamp(m_Request.scalingMode, 0, 3)));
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
        ReportError(error);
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
    // The player calls this from one of its functions, which go with it.
    const std::unique_ptr<Platform::MoviePlayer> finished = std::move(m_Player);
    // An inactive application resumes when it is activated again.
    if (!Platform::IsApplicationActive()) return;
    ActivateAudioSession(true);
    PlayerSetPaused(false);
}

bool IsMoviePlaying() {
    return s_Playback.IsPlaying();
}

void PlayMovie(const std::string& name, const ColorRGBA32& background, int controlMode, int scalingMode,
               bool isURL) {
    if (s_Playback.IsPlaying() || name.empty()) return;
    std::string url = name;
    if (!isURL)
        url = "file:" +
              (name.starts_with('/') ? name : JoinPath(Platform::GetBundlePath(), "Data/Raw/" + name));
    s_Playback.Begin({url, background, controlMode, scalingMode});
}
