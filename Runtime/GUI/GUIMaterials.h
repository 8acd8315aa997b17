#pragma once

#include "Runtime/BaseClasses/Orvel.h"

// The materials of the immediate-mode GUI. Both clip to the GUI clip rectangle.

// For textures, tinted by the vertex colour.
Material& GetGUITextureMaterial();
// For text of the colour "_Color".
Material& GetGUITextMaterial();
