#pragma once

#include <string>

// Starts the engine on the application's folder, whose "Data" holds the game, and loads the first scene. Ends
// the process when something that it needs is missing.
void PlayerStartup(const std::string& bundlePath);

// Runs one frame of the game, or nothing while it is paused.
void RunPlayerFrame();

// Called when the application becomes inactive or something covers the game. Scripts get
// "OnApplicationPause".
void PlayerSetPaused(bool paused);
bool GetPlayerPauseFlag();

// Returns false, without quitting, if a script cancels and `force` is not set.
bool PlayerShutdown(bool force);
