#include "Platform/MoviePlayer.h"

#include <SDL_opengles.h>

#include <algorithm>
#include <utility>

#include "Platform/Clock.h"
#include "Platform/Window.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

// In points.
static constexpr float kControlsHeight = 44;
static constexpr float kButtonWidth = 80;
static constexpr float kButtonTextSize = 18;

static constexpr Color kControlsColor = {0, 0, 0, 0.6f};

MoviePlayer::MoviePlayer(const std::string& url) : m_Queue(url) {
    AddLayer(*this);
}

MoviePlayer::~MoviePlayer() {
    RemoveLayer(*this);
}

void MoviePlayer::Play() {
    if (m_State != State::kReady) return;
    m_State = State::kPlaying;
    m_LastUpdate = ClockSeconds();
    if (m_HasSound) {
        m_Sound = std::make_unique<SoundOutput>(kMovieSoundRate);
        m_Sound->SetPaused(false);
    }
}

void MoviePlayer::Stop() {
    if (m_State == State::kPlaying) m_State = State::kStopped;
}

void MoviePlayer::Update(bool isActive) {
    switch (m_State) {
        case State::kPreloading:
            UpdatePreloading();
            break;
        case State::kPlaying:
            UpdatePlaying(isActive);
            break;
        case State::kStopped:
            Finish();
            break;
        default:
            break;
    }
}

void MoviePlayer::UpdatePreloading() {
    const MovieQueue::Opening opening = m_Queue.GetOpening(IsClockDrivenByFrames());
    if (!opening.done) return;
    m_State = opening.error.empty() ? State::kReady : State::kFinished;
    m_NaturalSize = opening.naturalSize;
    m_HasSound = opening.hasSound;
    const auto report = onPreloaded;
    if (report) report(opening.error);
}

void MoviePlayer::Finish() {
    m_State = State::kFinished;
    m_Sound.reset();
    const auto report = onFinished;
    if (report) report();
}

void MoviePlayer::SetPaused(bool paused) {
    if (paused == m_Paused) return;
    m_Paused = paused;
    if (m_Sound) m_Sound->SetPaused(paused);
}

void MoviePlayer::UpdatePlaying(bool isActive) {
    const double now = ClockSeconds();
    const double elapsed = now - std::exchange(m_LastUpdate, now);
    SetPaused(!isActive || m_PausedByUser);
    // Accumulated time steps may fall just short of the exact time.
    constexpr double kRounding = 0.001;
    const double due = m_Time + elapsed + kRounding;
    // Playback stalls while the reader is behind.
    if (m_Paused || !m_Queue.Reach(due, IsClockDrivenByFrames())) return;
    m_Time += elapsed;
    m_PictureIsNew |= m_Queue.TakePicture(due, m_Picture);
    PlaySounds();

    std::string error;
    if (m_Queue.IsOver(due, error)) {
        if (!error.empty()) ReportError("Movie playback failed: " + error);
        Finish();
    }
}

// Audio is queued slightly ahead. Drift against the video is corrected by inserting silence or dropping
// samples.
void MoviePlayer::PlaySounds() {
    constexpr double kSecondsAhead = 0.3;
    constexpr double kTolerance = 0.1;
    for (const MovieSound& sound : m_Queue.TakeSounds(m_Time + kSecondsAhead)) {
        if (!m_Sound) continue;
        const double tooEarly = sound.time - (m_Time + m_Sound->QueuedSeconds());
        if (tooEarly < -kTolerance) continue;
        if (tooEarly > kTolerance)
            m_Sound->Queue(std::vector<int16_t>(size_t(tooEarly * kMovieSoundRate) * kStereoChannels));
        m_Sound->Queue(sound.samples);
    }
}

void MoviePlayer::FingerLifted(Point point) {
    if (onTouched) {
        const auto report = onTouched;
        report();
        return;
    }
    if (m_Controls != MovieControls::kDefault) return;
    const bool isOnControls = m_ControlsVisible && point.y >= PictureSize().height - kControlsHeight;
    if (!isOnControls) {
        m_ControlsVisible = !m_ControlsVisible;
    } else if (point.x < kButtonWidth) {
        Stop();
    } else if (point.x >= PictureSize().width - kButtonWidth) {
        m_PausedByUser = !m_PausedByUser;
    }
}

Rect MoviePlayer::PicturePlace(Size canvas) const {
    const float fitWidth = float(canvas.width) / m_NaturalSize.width;
    const float fitHeight = float(canvas.height) / m_NaturalSize.height;
    if (m_Scaling == MovieScaling::kFill) return {0, 0, float(canvas.width), float(canvas.height)};
    const float scale = m_Scaling == MovieScaling::kNone        ? 1
                        : m_Scaling == MovieScaling::kAspectFit ? std::min(fitWidth, fitHeight)
                                                                : std::max(fitWidth, fitHeight);
    const float width = m_NaturalSize.width * scale, height = m_NaturalSize.height * scale;
    return {(canvas.width - width) / 2, (canvas.height - height) / 2, width, height};
}

void MoviePlayer::Draw(Canvas& canvas) {
    if (m_State != State::kPlaying) return;
    const Size size = canvas.Picture();
    const Rect whole = {0, 0, float(size.width), float(size.height)};
    canvas.Fill(whole, kBlack);
    canvas.Fill(whole, m_Background);

    if (std::exchange(m_PictureIsNew, false)) {
        BindWindowTexture(kMovieTexture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, m_Picture.size.width, m_Picture.size.height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, m_Picture.pixels.data());
    }
    if (m_Picture.size.width != 0) canvas.DrawTexture(kMovieTexture, PicturePlace(size));

    if (m_ControlsVisible) {
        const float top = size.height - kControlsHeight;
        canvas.Fill({0, top, whole.width, kControlsHeight}, kControlsColor);
        canvas.DrawCenteredText("Done", {0, top, kButtonWidth, kControlsHeight}, kButtonTextSize, kWhite);
        canvas.DrawCenteredText(m_PausedByUser ? "Play" : "Pause",
                                {whole.width - kButtonWidth, top, kButtonWidth, kControlsHeight},
                                kButtonTextSize, kWhite);
    }
}

}  // namespace Platform
