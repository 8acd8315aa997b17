#pragma once

#include <string>

class Object;

// Levels are asked for at any time and loaded at the start of the next frame; the last request of a frame
// wins. An additive load keeps the current level and adds the other's objects.
void RequestLoadLevel(int index, bool additive);
void RequestLoadLevel(const std::string& name, bool additive);
void PerformPendingLevelLoad();
// The one that "mainData" holds beside the managers.
void LoadFirstScene();

// Objects that stay when a level is replaced, with all that they own.
void DontDestroyOnLoad(const Object* object);

// Whether a level that is no part of the build lies beside it.
bool CanStreamedLevelBeLoaded(const std::string& name);
bool IsLoadingLevel();
int GetLoadedLevel();
std::string GetLoadedLevelName();
int GetLevelCount();
