#pragma once

#include <string>

#include "Platform/MovieScaling.h"
#include "Runtime/Math/Color.h"

enum MovieControlMode : int32_t {
    kMovieControlsFull,
    kMovieControlsMinimal,
    kMovieCancelOnTouch,
    kMovieControlsHidden
};

// Plays a full-screen movie while the game is paused. A relative path starts at the bundle's "Data/Raw"; a
// URL is used unchanged. Does nothing while another movie is playing.
void PlayMovie(const std::string& name, const ColorRGBA32& background, MovieControlMode controlMode,
               Platform::MovieScaling scalingMode, bool isURL);
bool IsMoviePlaying();
