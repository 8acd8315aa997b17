#pragma once

class Object;

// Whether its hide flags keep the object from being unloaded.
bool IsProtected(const Object& object);

// Unloads the persistent assets that nothing in memory refers to. They are read again when something does.
void GarbageCollectUnusedAssets();

// Shutdown: game objects first, the global managers last.
void UnloadAllObjects(bool keepDontUnload);
void UnloadEverything();
