#pragma once

// Unloads the persistent assets that nothing in memory refers to. They are read again when something does.
void GarbageCollectUnusedAssets();

// Shutdown: game objects first, the global managers last.
void UnloadAllObjects(bool keepDontUnload);
void UnloadEverything();
