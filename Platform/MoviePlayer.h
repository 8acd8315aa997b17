#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Platform/Canvas.h"
#include "Platform/Layers.h"
#include "Platform/MovieQueue.h"
#include "Platform/MovieScaling.h"
#include "Platform/SoundOutput.h"

namespace Platform {

enum class MovieControls { kDefault, kVolumeOnly, kHidden };

// Plays a full-screen movie, which hides the game completely.
class MoviePlayer : public Layer {
 public:
    // Starts loading the movie. The callbacks run between frames and may delete the player.
    explicit MoviePlayer(const std::string& url);
    ~MoviePlayer() override;

    // Called once. An empty error means that the movie is ready to play.
    std::function<void(const std::string& error)> onPreloaded;
    // Called when the movie has ended or was stopped.
    std::function<void()> onFinished;
    // Called when a finger is lifted. If it is not set, the touch goes to the controls.
    std::function<void()> onTouched;

    void Play();
    void Stop();

    void SetBackground(Color background) { m_Background = background; }
    void SetScaling(MovieScaling scaling) { m_Scaling = scaling; }
    void SetControls(MovieControls controls) { m_Controls = controls; }

    void Update(bool isActive) override;
    void Draw(Canvas& canvas) override;
    bool Covers(Point) const override { return m_State == State::kPlaying; }
    void FingerLifted(Point point) override;

 private:
    enum class State { kPreloading, kReady, kPlaying, kStopped, kFinished };

    void UpdatePreloading();
    void UpdatePlaying(bool isActive);
    void SetPaused(bool paused);
    void PlaySounds();
    void Finish();
    Rect PicturePlace(Size canvas) const;

    MovieQueue m_Queue;
    std::unique_ptr<SoundOutput> m_Sound;
    State m_State = State::kPreloading;
    Size m_NaturalSize;
    bool m_HasSound = false;

    double m_Time = 0;  // playback position in seconds
    double m_LastUpdate = 0;
    bool m_Paused = false;
    bool m_PausedByUser = false;
    bool m_ControlsVisible = false;

    MoviePicture m_Picture;
    bool m_PictureIsNew = false;

    Color m_Background;
    MovieScaling m_Scaling = MovieScaling::kAspectFit;
    MovieControls m_Controls = MovieControls::kDefault;
};

}  // namespace Platform
