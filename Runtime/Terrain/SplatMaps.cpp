#include "Runtime/Terrain/SplatMaps.h"

#include <algorithm>

#include "Runtime/Graphics/Texture2D.h"

static constexpr int kMinResolution = 16;
static constexpr int kMaxResolution = 2048;

void SplatMaps::DestroyTextures() {
    for (const PPtr<Texture2D>& texture : m_ControlTextures) DestroyObjectNow(texture);
    DestroyObjectNow(m_BaseMap);
}

void SplatMaps::SetChanged() {
    m_ControlChanges.AddAll();
    m_BaseMapChanges.AddAll();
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

size_t SplatMaps::GetWeightIndex(int x, int y, int layer) const {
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
    // Clear the channels of removed layers, so that a layer added later does not inherit their weights.
    const int channels = GetControlTextureCount() * kLayersInTexture;
    for (int layer = GetLayerCount(); layer < std::min(oldCount, channels); ++layer)
        for (int y = 0; y < m_Resolution; ++y)
            for (int x = 0; x < m_Resolution; ++x) m_Alphamaps[GetWeightIndex(x, y, layer)] = 0;
    SetChanged();
}

bool SplatMaps::IsInside(int xBase, int yBase, int width, int height) const {
    return xBase >= 0 && yBase >= 0 && width >= 0 && height >= 0 && width <= m_Resolution - xBase &&
           height <= m_Resolution - yBase;
}

void SplatMaps::GetWeights(int xBase, int yBase, int width, int height, std::span<float> weights) const {
    float* weight = weights.data();
    for (int y = yBase; y < yBase + height; ++y)
        for (int x = xBase; x < xBase + width; ++x)
            for (int layer = 0; layer < GetLayerCount(); ++layer)
                *weight++ = static_cast<float>(m_Alphamaps[GetWeightIndex(x, y, layer)]) / 255;
}

void SplatMaps::SetWeights(int xBase, int yBase, int width, int height, std::span<const float> weights) {
    const float* weight = weights.data();
    for (int y = yBase; y < yBase + height; ++y)
        for (int x = xBase; x < xBase + width; ++x)
            for (int layer = 0; layer < GetLayerCount(); ++layer)
                m_Alphamaps[GetWeightIndex(x, y, layer)] = FloatToColorByte(*weight++);
    m_ControlChanges.Add({xBase, yBase, width, height});
    m_BaseMapChanges.Add({xBase, yBase, width, height});
}

// ---- Textures

static Texture2D* MakeOwnTexture(const char* name) {
    Texture2D* texture = NewObject<Texture2D>();
    texture->SetHideFlags(kHideFlagsEngineOwned);
    texture->SetName(name);
    texture->SetWrapMode(kTextureWrapClamp);
    return texture;
}

// Scripts can get at the textures, and may have resized or destroyed them.
static bool HasLayout(const Texture2D* texture, int resolution, TextureFormat format) {
    return texture && texture->GetDataWidth() == resolution && texture->GetDataHeight() == resolution &&
           texture->GetFormat() == format;
}

ImageView SplatMaps::GetAlphamapImage(size_t texture) {
    return {&m_Alphamaps[texture * GetAlphamapsSize(1)], kTextureFormatRGBA32, m_Resolution, m_Resolution,
            m_Resolution * kLayersInTexture};
}

void SplatMaps::UpdateControlTextures() {
    const size_t count = static_cast<size_t>(GetControlTextureCount());
    for (; m_ControlTextures.size() > count; m_ControlTextures.pop_back())
        DestroyObjectNow(m_ControlTextures.back());
    m_ControlTextures.resize(count);

    const std::vector<RectInt> changes = m_ControlChanges.Take(m_Resolution);
    for (size_t i = 0; i < count; ++i) {
        const ImageView source = GetAlphamapImage(i);
        Texture2D* texture = m_ControlTextures[i];
        if (!HasLayout(texture, m_Resolution, source.format)) {
            if (!texture) m_ControlTextures[i] = texture = MakeOwnTexture("Splat Control");
            texture->Initialize(m_Resolution, m_Resolution, source.format, false);
            ConvertImage(source, texture->GetImage());
            texture->Apply(false);
            continue;
        }
        for (const RectInt& rect : changes) {
            ConvertImage(source.GetPart(rect), texture->GetImage().GetPart(rect));
            texture->ApplyRect(rect);
        }
    }
}

Texture2D* SplatMaps::GetControlTexture(int index) {
    if (!m_ControlChanges.IsEmpty()) UpdateControlTextures();
    return m_ControlTextures[static_cast<size_t>(index)];
}

void SplatMaps::SetBaseMapResolution(int resolution) {
    m_BaseMapResolution = AdjustResolution(resolution);
    SetBaseMapDirty();
}

// Blends all layers at a position from 0 to 1 across the terrain. Each image holds the weights of four
// layers.
static ColorRGBAf MixLayers(const std::vector<BaseMapLayer>& layers, const std::vector<ImageView>& weights,
                            float x, float y) {
    ColorRGBAf color;
    for (size_t i = 0; i < weights.size(); ++i) {
        const ColorRGBAf pixel = GetImagePixelBilinear(weights[i], x, y, kBorderClamps);
        const float ofLayers[] = {pixel.r, pixel.g, pixel.b, pixel.a};
        const size_t first = i * SplatMaps::kLayersInTexture;
        for (size_t layer = first; layer < std::min(first + std::size(ofLayers), layers.size()); ++layer)
            if (const float weight = ofLayers[layer - first]; weight > 0)
                color = color + layers[layer].GetColor(x, y) * weight;
    }
    return color;
}

// Bilinear filtering spreads an alphamap texel into its neighbours.
RectInt SplatMaps::GetAffectedBaseMapRect(const RectInt& alphamapRect) const {
    const auto start = [this](int texel) {
        return std::max(texel - 1, 0) * m_BaseMapResolution / m_Resolution;
    };
    const auto end = [this](int texel) {
        return (std::min(texel + 1, m_Resolution) * m_BaseMapResolution + m_Resolution - 1) / m_Resolution;
    };
    const int x = start(alphamapRect.x), y = start(alphamapRect.y);
    return {x, y, end(alphamapRect.x + alphamapRect.width) - x,
            end(alphamapRect.y + alphamapRect.height) - y};
}

void SplatMaps::MixBaseMap(const ImageView& target, const RectInt& rect) {
    std::vector<ImageView> weights(static_cast<size_t>(GetControlTextureCount()));
    for (size_t i = 0; i < weights.size(); ++i) weights[i] = GetAlphamapImage(i);
    const float texel = 1 / static_cast<float>(m_BaseMapResolution);
    for (int y = rect.y; y < rect.y + rect.height; ++y)
        for (int x = rect.x; x < rect.x + rect.width; ++x)
            SetImagePixel(target, x, y,
                          MixLayers(m_BaseMapLayers, weights, (static_cast<float>(x) + 0.5f) * texel,
                                    (static_cast<float>(y) + 0.5f) * texel));
}

void SplatMaps::RecalculateBaseMapIfDirty(const Vector3f& terrainSize) {
    Texture2D* baseMap = m_BaseMap;
    if (baseMap && m_BaseMapChanges.IsEmpty()) return;
    const std::vector<RectInt> changes = m_BaseMapChanges.Take(m_Resolution);
    const bool isAllDirty = changes == std::vector{RectInt{0, 0, m_Resolution, m_Resolution}};
    if (isAllDirty || !HasLayout(baseMap, m_BaseMapResolution, kTextureFormatRGB24))
        return RebuildBaseMap(terrainSize);
    for (const RectInt& change : changes) {
        const RectInt rect = GetAffectedBaseMapRect(change);
        MixBaseMap(baseMap->GetImage(), rect);
        baseMap->ApplyRect(rect);
    }
}

void SplatMaps::RebuildBaseMap(const Vector3f& terrainSize) {
    m_BaseMapLayers.clear();
    for (const SplatPrototype& prototype : m_Prototypes)
        m_BaseMapLayers.emplace_back(prototype, terrainSize, m_BaseMapResolution);
    if (!m_BaseMap) m_BaseMap = MakeOwnTexture("Base Map");
    m_BaseMap->Initialize(m_BaseMapResolution, m_BaseMapResolution, kTextureFormatRGB24, true);
    MixBaseMap(m_BaseMap->GetImage(), {0, 0, m_BaseMapResolution, m_BaseMapResolution});
    m_BaseMap->Apply(true);
}

Texture2D* SplatMaps::GetBaseMap(const Vector3f& terrainSize) {
    if (!m_BaseMap) RecalculateBaseMapIfDirty(terrainSize);
    return m_BaseMap;
}
