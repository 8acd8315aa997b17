#pragma once

namespace Orvel {
class Material;
}

// The materials of the immediate-mode GUI. Both clip to the GUI clip rectangle.

// For textures, tinted by the vertex colour.
Orvel::Material& GetGUITextureMaterial();
// For text of the colour "_Color".
Orvel::Material& GetGUITextMaterial();
