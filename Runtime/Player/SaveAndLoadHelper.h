#pragma once

#include <string>

#include "Runtime/BaseClasses/ClassID.h"

class GameManager;

// Loads the engine's managers and scenes from data files. Functions that return a string return an error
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

// Reads a whole scene and makes its level managers the current ones.
void LoadScene(const std::string& path, bool afterLevelLoad);
// Adds a scene's objects to the current one; false when the file cannot be read.
bool LoadSceneAdditive(const std::string& path);
// Destroys the scene's objects and managers. What belongs to a data file or is marked kHideFlagDontUnload
// stays.
void UnloadScene();
