#include "Runtime/Terrain/SplatMaps.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/MipMaps.h"

static constexpr int kMinResolution = 16;
static constexpr int kMaxResolution = 2048;

void SplatMaps::DestroyTextures() {
    for (const PPtr<Texture2D>& texture : m_ControlTextures) DestroyObjectNow(texture);
    DestroyObjectNow(m_BaseMap);
}

void SplatMaps::SetChanged() {
    m_AreControlTexturesDirty = true;
    m_IsBaseMapDirty = true;
}

// ---- Alphamaps

int SplatMaps::AdjustResolution(int resolution) {
    int adjusted = kMinResolution;
    while (adjusted < resolution && adjusted < kMaxResolution) adjusted *= 2;
    return adjusted;
}

size_t SplatMaps::GetAlphamapsSize(size_t layerCount) const {
    const size_t textures = (layerCount + kLayersInTexture - 1) / kLayersInTexture;
    return GetTexelCount() * kLayersInTexture * textures;
}

size_t SplatMaps::GetShareIndex(int x, int y, int layer) const {
    const size_t texture = static_cast<size_t>(layer / kLayersInTexture);
    const size_t texel = static_cast<size_t>(y) * static_cast<size_t>(m_Resolution) + static_cast<size_t>(x);
    return (texture * GetTexelCount() + texel) * kLayersInTexture +
           static_cast<size_t>(layer % kLayersInTexture);
}

void SplatMaps::CoverWithFirstLayer() {
    m_Alphamaps.assign(GetAlphamapsSize(m_Prototypes.size()), 0);
    if (m_Prototypes.empty()) return;
    for (size_t i = 0; i < GetTexelCount(); ++i) m_Alphamaps[i * kLayersInTexture] = 255;
}

bool SplatMaps::CompleteReading() {
    SetChanged();
    m_BaseMapResolution = AdjustResolution(m_BaseMapResolution);
    const bool isResolution = AdjustResolution(m_Resolution) == m_Resolution;
    m_Resolution = AdjustResolution(m_Resolution);
    if (isResolution && m_Alphamaps.size() == GetAlphamapsSize(m_Prototypes.size())) return true;
    const bool hasNone = m_Alphamaps.empty();
    CoverWithFirstLayer();
    return isResolution && hasNone;
}

void SplatMaps::SetResolution(int resolution) {
    m_Resolution = AdjustResolution(resolution);
    CoverWithFirstLayer();
    SetChanged();
}

void SplatMaps::SetPrototypes(std::vector<SplatPrototype> prototypes) {
    m_Alphamaps.resize(GetAlphamapsSize(prototypes.size()));
    const int oldCount = GetLayerCount();
    m_Prototypes = std::move(prototypes);
    if (oldCount == 0) CoverWithFirstLayer();
    // Channels that stay without a layer must not show when one takes them later.
    const int channels = GetControlTextureCount() * kLayersInTexture;
    for (int layer = GetLayerCount(); layer < std::min(oldCount, channels); ++layer)
        for (int y = 0; y < m_Resolution; ++y)
            for (int x = 0; x < m_Resolution; ++x) m_Alphamaps[GetShareIndex(x, y, layer)] = 0;
    SetChanged();
}

bool SplatMaps::IsInside(int xBase, int yBase, int width, int height) const {
    return xBase >= 0 && yBase >= 0 && width >= 0 && height >= 0 && width <= m_Resolution - xBase &&
           height <= m_Resolution - yBase;
}

void SplatMaps::GetShares(int xBase, int yBase, int width, int height, std::span<float> shares) const {
    float* share = shares.data();
    for (int y = yBase; y < yBase + height; ++y)
        for (int x = xBase; x < xBase + width; ++x)
            for (int layer = 0; layer < GetLayerCount(); ++layer)
                *share++ = static_cast<float>(m_Alphamaps[GetShareIndex(x, y, layer)]) / 255;
}

void SplatMaps::SetShares(int xBase, int yBase, int width, int height, std::span<const float> shares) {
    const float* share = shares.data();
    for (int y = yBase; y < yBase + height; ++y)
        for (int x = xBase; x < xBase + width; ++x)
            for (int layer = 0; layer < GetLayerCount(); ++layer)
                m_Alphamaps[GetShareIndex(x, y, layer)] = FloatToColorByte(*share++);
    SetChanged();
}

// ---- Textures

static Texture2D* MakeOwnTexture(const char* name) {
    Texture2D* texture = NewObject<Texture2D>();
    texture->SetHideFlags(kHideFlagsEngineOwned);
    texture->SetName(name);
    texture->SetWrapMode(1);
    return texture;
}

Texture2D* SplatMaps::GetControlTexture(int index) {
    const size_t count = static_cast<size_t>(GetControlTextureCount());
    if (m_AreControlTexturesDirty || m_ControlTextures.size() != count) {
        while (m_ControlTextures.size() > count) {
            DestroyObjectNow(m_ControlTextures.back());
            m_ControlTextures.pop_back();
        }
        m_ControlTextures.resize(count);
        const size_t size = GetAlphamapsSize(1);
        for (size_t i = 0; i < count; ++i) {
            Texture2D* texture = m_ControlTextures[i];
            if (!texture) m_ControlTextures[i] = texture = MakeOwnTexture("Shares of Ground Textures");
            texture->Initialize(m_Resolution, m_Resolution, kTextureFormatRGBA32, false);
            std::memcpy(texture->GetImage().pixels, &m_Alphamaps[i * size], size);
            texture->Apply(false);
        }
        m_AreControlTexturesDirty = false;
    }
    return m_ControlTextures[static_cast<size_t>(index)];
}

void SplatMaps::SetBaseMapResolution(int resolution) {
    m_BaseMapResolution = AdjustResolution(resolution);
    m_IsBaseMapDirty = true;
}

namespace {
// A ground texture as the base map shows it: so small that a texel of it is not much less than one of the
// map, lest the map flicker.
class LayerPicture {
 public:
    LayerPicture(const SplatPrototype& prototype, const Vector3f& terrainSize, int mapResolution)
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

    // For a position from 0 to 1 across the terrain.
    ColorRGBAf GetColor(float x, float y) const {
        return m_Image.IsEmpty() ? ColorRGBAf{1, 1, 1, 1}
                                 : GetImagePixelBilinear(m_Image, x * m_TilesX, y * m_TilesY);
    }

 private:
    static float CountTiles(float terrainSize, float tileSize) {
        const float tiles = std::abs(terrainSize / tileSize);
        return std::isfinite(tiles) && tiles > 0 ? tiles : 1;
    }

    float m_TilesX, m_TilesY;
    Image m_Image;
};

// All layers mixed, at a position from 0 to 1 across the terrain. Each image has the shares of four.
ColorRGBAf MixLayers(const std::vector<LayerPicture>& layers, const std::vector<ImageView>& shares, float x,
                     float y) {
    ColorRGBAf color;
    for (size_t i = 0; i < shares.size(); ++i) {
        // Images repeat at their borders, the ground does not.
        const float border = 0.5f / static_cast<float>(shares[i].width);
        const ColorRGBAf pixel = GetImagePixelBilinear(shares[i], std::clamp(x, border, 1 - border),
                                                       std::clamp(y, border, 1 - border));
        const float ofLayers[] = {pixel.r, pixel.g, pixel.b, pixel.a};
        const size_t first = i * SplatMaps::kLayersInTexture;
        for (size_t layer = first; layer < std::min(first + std::size(ofLayers), layers.size()); ++layer)
            if (const float share = ofLayers[layer - first]; share > 0)
                color = color + layers[layer].GetColor(x, y) * share;
    }
    return color;
}
}  // namespace

void SplatMaps::RecalculateBaseMapIfDirty(const Vector3f& terrainSize) {
    Texture2D* baseMap = m_BaseMap;
    if (baseMap && !m_IsBaseMapDirty) return;
    if (!baseMap) m_BaseMap = baseMap = MakeOwnTexture("Ground");
    m_IsBaseMapDirty = false;

    std::vector<LayerPicture> layers;
    for (const SplatPrototype& prototype : m_Prototypes)
        layers.emplace_back(prototype, terrainSize, m_BaseMapResolution);
    std::vector<ImageView> shares;
    const size_t size = GetAlphamapsSize(1);
    for (size_t start = 0; start < m_Alphamaps.size(); start += size)
        shares.push_back({&m_Alphamaps[start], kTextureFormatRGBA32, m_Resolution, m_Resolution,
                          m_Resolution * kLayersInTexture});

    baseMap->Initialize(m_BaseMapResolution, m_BaseMapResolution, kTextureFormatRGB24, true);
    const ImageView image = baseMap->GetImage();
    const float texel = 1 / static_cast<float>(m_BaseMapResolution);
    for (int y = 0; y < m_BaseMapResolution; ++y)
        for (int x = 0; x < m_BaseMapResolution; ++x)
            SetImagePixel(image, x, y,
                          MixLayers(layers, shares, (static_cast<float>(x) + 0.5f) * texel,
                                    (static_cast<float>(y) + 0.5f) * texel));
    baseMap->Apply(true);
}

Texture2D* SplatMaps::GetBaseMap(const Vector3f& terrainSize) {
    if (!m_BaseMap) RecalculateBaseMapIfDirty(terrainSize);
    return m_BaseMap;
}
