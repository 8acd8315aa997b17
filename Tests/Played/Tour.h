#pragma once

#include <random>
#include <string>

// Tests/Played/Tour is the shipped game with a script that changes the levels (Tour/Tourist.cs).

// The menu and the four playable levels are numbered from 1.
constexpr int kTourLevelCount = 5;
constexpr int kAllTourLevels = 0;

struct Tour {
    int level = kAllTourLevels;
    int framesPerLevel = 0;
    int lastFrame = 0;
};

// Returns recorded input for the tour: the script's orders, then random fingers and pauses.
std::string MakeTourInput(const Tour& tour, std::mt19937& random);
