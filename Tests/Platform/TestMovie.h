#pragma once

#include <string>

// Writes a movie of 160 x 120 pixels at 15 frames per second. Frame i is grey with brightness 20 + 12 * i.
// The audio is a tone at half amplitude, as long as the video.
void MakeTestMovie(const std::string& path, int pictures);

inline constexpr int kTestMovieRate = 15;
inline int TestMovieBrightness(int picture) {
    return 20 + 12 * picture;
}
