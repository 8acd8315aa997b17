#pragma once

#include <string>

// Starts the engine on the application's folder, whose "Data" holds the game, and loads the first scene. Ends
// the process when something that it needs is missing.
void PlayerStartup(const std::string& bundlePath);

// One frame of the game: nothing while it is paused.
void RunPlayerFrame();

// The application becomes inactive, or something covers the game. Scripts are told by "OnApplicationPause".
void PlayerSetPaused(bool paused);
bool GetPlayerPauseFlag();

// Quits: false when the scripts object and `force` is not set.
bool PlayerShutdown(bool force);
