#pragma once

namespace Orvel {
class Material;
}

// What the immediate-mode GUI draws with: both are cut off outside the GUI clip rectangle.

// Pictures, tinted by the colour of their vertices.
Orvel::Material& GetGUITextureMaterial();
// Letters of the colour "_Color".
Orvel::Material& GetGUITextMaterial();
