#pragma once

#include <string>

// Makes a movie of 160 x 120 points and 15 pictures a second. Picture i is grey, 20 + 12 * i of 255 bright.
// With it sounds a wave of half the greatest loudness, as long as the pictures.
void MakeTestMovie(const std::string& path, int pictures);

inline constexpr int kTestMovieRate = 15;
inline int TestMovieBrightness(int picture) {
    return 20 + 12 * picture;
}
