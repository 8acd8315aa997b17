#pragma once

#include <string>

class Object;

// A level may be requested at any time and is loaded at the start of the next frame; the last request of a
// frame wins. An additive load keeps the current level and adds the other's objects.
void RequestLoadLevel(int index, bool additive);
void RequestLoadLevel(const std::string& name, bool additive);
void PerformPendingLevelLoad();
// Loads the scene that "mainData" holds beside the managers.
void LoadFirstScene();

// The object, and all that it owns, stays when a level is replaced.
void DontDestroyOnLoad(const Object* object);

// Whether a level that is not in the build settings has a file in the data folder.
bool CanStreamedLevelBeLoaded(const std::string& name);
bool IsLoadingLevel();
int GetLoadedLevel();
std::string GetLoadedLevelName();
int GetLevelCount();
