#pragma once

#include "Runtime/Images/Image.h"
#include "Runtime/Math/Vector3.h"

struct SplatPrototype;

// A ground texture, scaled down to about the texel size of the base map so that the map does not alias.
class BaseMapLayer {
 public:
    BaseMapLayer(const SplatPrototype& prototype, const Vector3f& terrainSize, int mapResolution);

    // The position runs from 0 to 1 across the terrain. A layer without a texture is white.
    ColorRGBAf GetColor(float x, float y) const {
        return m_Image.IsEmpty() ? ColorRGBAf{1, 1, 1, 1}
                                 : GetImagePixelBilinear(m_Image, x * m_TilesX, y * m_TilesY, kBorderRepeats);
    }

 private:
    float m_TilesX, m_TilesY;
    Image m_Image;
};
