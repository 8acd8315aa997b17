#pragma once

// Lets scripts call the engine's internal calls by reflection. Must run before any script does.
void InstallReflectionInvokeHook();
