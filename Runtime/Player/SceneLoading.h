#pragma once

#include <string>

// Reads a whole scene and makes its level managers the current ones.
void LoadScene(const std::string& path);
// The same after another scene was unloaded: frees what only that one used.
void LoadNextScene(const std::string& path);
// Adds a scene's objects to the current one; false when the file cannot be read.
bool LoadSceneAdditive(const std::string& path);
// Destroys the scene's objects and managers. What belongs to a data file or is marked kHideFlagDontUnload
// stays.
void UnloadScene();
