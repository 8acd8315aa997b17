#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Terrain/BaseMapLayer.h"
#include "Runtime/Terrain/DirtyRegion.h"

class Texture2D;

// A ground texture.
struct SplatPrototype {
    static constexpr const char* kTypeName = "SplatPrototype";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(texture, "texture");
        transfer.Transfer(tileSize, "tileSize");
    }

    PPtr<Texture2D> texture;
    // In world units.
    Vector2f tileSize{15, 15};
};

// The textures on a terrain's ground. The alphamaps hold each layer's weight. For drawing, each control
// texture holds the weights of four layers, and the base map has all layers blended into one texture.
class SplatMaps {
 public:
    static constexpr int kLayersInTexture = 4;

    SplatMaps() = default;
    ~SplatMaps() { DestroyTextures(); }
    SplatMaps(const SplatMaps&) = delete;
    SplatMaps& operator=(const SplatMaps&) = delete;

    static constexpr const char* kTypeName = "SplatMaps";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_Prototypes, "m_Splats");
        transfer.Transfer(m_Resolution, "m_AlphamapResolution");
        transfer.Transfer(m_BaseMapResolution, "m_BaseMapResolution");
        transfer.Transfer(m_Alphamaps, "m_Alphamaps");
    }
    // Call after reading. If the alphamaps are missing or have the wrong size, the first layer covers
    // everything; the latter returns false.
    bool CompleteReading();

    const std::vector<SplatPrototype>& GetPrototypes() const { return m_Prototypes; }
    // Existing layers keep their weights. If there were none, the first layer covers everything.
    void SetPrototypes(std::vector<SplatPrototype> prototypes);
    int GetLayerCount() const { return static_cast<int>(m_Prototypes.size()); }

    // ---- Alphamaps: squares of texels, x along the terrain's x axis and y along its z axis

    // Rounds up to a power of two within the supported range.
    static int AdjustResolution(int resolution);
    int GetResolution() const { return m_Resolution; }
    // Resets the weights, so that the first layer covers everything.
    void SetResolution(int resolution);

    // Weights from 0 to 1, indexed by row, column and layer. The rectangle must lie inside the map.
    bool IsInside(int xBase, int yBase, int width, int height) const;
    void GetWeights(int xBase, int yBase, int width, int height, std::span<float> weights) const;
    void SetWeights(int xBase, int yBase, int width, int height, std::span<const float> weights);

    // ---- Textures. The objects are reused when their contents change.

    int GetControlTextureCount() const { return (GetLayerCount() + kLayersInTexture - 1) / kLayersInTexture; }
    Texture2D* GetControlTexture(int index);
    void DestroyTextures();

    int GetBaseMapResolution() const { return m_BaseMapResolution; }
    void SetBaseMapResolution(int resolution);
    void SetBaseMapDirty() { m_BaseMapChanges.AddAll(); }
    void RecalculateBaseMapIfDirty(const Vector3f& terrainSize);
    Texture2D* GetBaseMap(const Vector3f& terrainSize);

 private:
    static constexpr int32_t kDefaultResolution = 128;
    static constexpr int32_t kDefaultBaseMapResolution = 512;

    size_t GetTexelCount() const {
        return static_cast<size_t>(m_Resolution) * static_cast<size_t>(m_Resolution);
    }
    // In bytes.
    size_t GetAlphamapsSize(size_t layerCount) const;
    size_t GetWeightIndex(int x, int y, int layer) const;
    void CoverWithFirstLayer();
    void SetChanged();
    ImageView GetAlphamapImage(size_t texture);
    void UpdateControlTextures();
    RectInt GetAffectedBaseMapRect(const RectInt& alphamapRect) const;
    void RebuildBaseMap(const Vector3f& terrainSize);
    void MixBaseMap(const ImageView& target, const RectInt& rect);

    std::vector<SplatPrototype> m_Prototypes;
    int32_t m_Resolution = kDefaultResolution;
    int32_t m_BaseMapResolution = kDefaultBaseMapResolution;
    // The pixels of the control textures, back to back, with one channel per layer.
    std::vector<uint8_t> m_Alphamaps;

    std::vector<PPtr<Texture2D>> m_ControlTextures;
    PPtr<Texture2D> m_BaseMap;
    std::vector<BaseMapLayer> m_BaseMapLayers;
    // Both in alphamap texels.
    DirtyRegion m_ControlChanges;
    DirtyRegion m_BaseMapChanges;
};
