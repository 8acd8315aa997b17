#pragma once

#include <string>

class Object;

// Reads a whole scene and makes its level managers the current ones.
void LoadScene(const std::string& path);
// The same after another scene was unloaded: frees what only that one used.
void LoadNextScene(const std::string& path);
// Adds a scene's objects to the current one; false when the file cannot be read.
bool LoadSceneAdditive(const std::string& path);
// Makes the assets of all added scenes part of the current one, with which they then end.
void TakeOverAddedScenes();
// Destroys the scene's objects and managers. What belongs to a data file or is marked kHideFlagDontUnload
// stays.
void UnloadScene();

// Whether the object is part of a scene or a prefab, and neither an asset nor a manager.
bool IsGameObjectOrComponent(const Object& object);
