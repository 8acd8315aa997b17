#pragma once

// Terrains are drawn by the script API: this lets them queue what the current camera sees of them.
void CullScriptTerrains();
