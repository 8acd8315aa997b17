#pragma once

// Lets scripts call the engine's internal calls and read virtual properties by reflection. Must run before
// any script does.
void InstallReflectionHooks();
