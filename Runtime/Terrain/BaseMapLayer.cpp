#include "Runtime/Terrain/BaseMapLayer.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/MipMaps.h"
#include "Runtime/Terrain/SplatMaps.h"

static float CountTiles(float terrainSize, float tileSize) {
    const float tiles = std::abs(terrainSize / tileSize);
    return std::isfinite(tiles) && tiles > 0 ? tiles : 1;
}

BaseMapLayer::BaseMapLayer(const SplatPrototype& prototype, const Vector3f& terrainSize, int mapResolution)
    : m_TilesX(CountTiles(terrainSize.x, prototype.tileSize.x)),
      m_TilesY(CountTiles(terrainSize.z, prototype.tileSize.y)) {
    const Texture2D* texture = prototype.texture;
    if (texture) m_Image = texture->CopyImage().ConvertTo(kTextureFormatRGBA32);
    const float largest = static_cast<float>(mapResolution) / std::max(m_TilesX, m_TilesY);
    while (std::max(m_Image.GetWidth(), m_Image.GetHeight()) > std::max(largest, 1.0f)) {
        Image smaller(std::max(m_Image.GetWidth() / 2, 1), std::max(m_Image.GetHeight() / 2, 1),
                      kTextureFormatRGBA32);
        MakeMipLevel(m_Image, smaller);
        m_Image = std::move(smaller);
    }
}
