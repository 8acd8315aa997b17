#pragma once

#include <string>

#include "Runtime/BaseClasses/ClassID.h"

class GameManager;

// Start-up of the engine's classes and global managers. Functions that return a string return an error
// message, or an empty string on success.

// Classes, messages, tags and layers: what the first data file needs. No graphics device yet.
void InitializeEngine();
// The rest, once there is a device. Later calls do nothing.
void InitializeEngineGraphics();

// Loads the managers that the graphics device needs.
std::string PreloadGlobalManagers(const std::string& path);
std::string PlayerLoadGlobalManagers(const std::string& path);
// Finds the manager of each slot among the objects in memory.
std::string RebuildManagerContext();

// The manager has its defaults and is named after its class.
GameManager* CreateGameManager(ClassID classID);
