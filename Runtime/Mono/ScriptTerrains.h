#pragma once

// Terrains are drawn by the script API; this makes them queue what the current camera sees.
void CullScriptTerrains();
