#pragma once

#include <string>

#include "Runtime/Math/Color.h"

enum MovieControlMode {
    kMovieControlsFull,
    kMovieControlsMinimal,
    kMovieCancelOnTouch,
    kMovieControlsHidden
};

// Plays a movie over the whole screen while the game is paused. A relative name lies in the application's
// "Data/Raw"; a URL is used as it is. Nothing happens while another movie plays.
void PlayMovie(const std::string& name, const ColorRGBA32& background, int controlMode, int scalingMode,
               bool isURL);
bool IsMoviePlaying();
