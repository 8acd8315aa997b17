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

// What covers a terrain's ground: the alphamaps say how much there is of each layer of ground texture. For
// drawing, control textures have four layers each, and the base map has the whole ground in one picture.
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
    // After reading. False when the alphamaps did not fit: the first layer covers everything then, as it does
    // without any.
    bool CompleteReading();

    const std::vector<SplatPrototype>& GetPrototypes() const { return m_Prototypes; }
    // The layers that there were keep their places. The first one ever covers everything.
    void SetPrototypes(std::vector<SplatPrototype> prototypes);
    int GetLayerCount() const { return static_cast<int>(m_Prototypes.size()); }

    // ---- Alphamaps: squares of texels, x along the terrain's x axis and y along its z axis

    // The next power of two that a map can have, or the greatest.
    static int AdjustResolution(int resolution);
    int GetResolution() const { return m_Resolution; }
    // The first layer covers everything again.
    void SetResolution(int resolution);

    // Shares from 0 to 1, row by row and for each texel layer by layer; the rectangle must lie inside.
    bool IsInside(int xBase, int yBase, int width, int height) const;
    void GetShares(int xBase, int yBase, int width, int height, std::span<float> shares) const;
    void SetShares(int xBase, int yBase, int width, int height, std::span<const float> shares);

    // ---- Textures, which stay the same objects as long as there are as many

    int GetControlTextureCount() const { return (GetLayerCount() + kLayersInTexture - 1) / kLayersInTexture; }
    Texture2D* GetControlTexture(int index);
    void DestroyTextures();

    int GetBaseMapResolution() const { return m_BaseMapResolution; }
    void SetBaseMapResolution(int resolution);
    void SetBaseMapDirty() { m_BaseMapChanges.AddAll(); }
    void RecalculateBaseMapIfDirty(const Vector3f& terrainSize);
    Texture2D* GetBaseMap(const Vector3f& terrainSize);

 private:
    size_t GetTexelCount() const {
        return static_cast<size_t>(m_Resolution) * static_cast<size_t>(m_Resolution);
    }
    // For as many layers.
    size_t GetAlphamapsSize(size_t layerCount) const;
    size_t GetShareIndex(int x, int y, int layer) const;
    void CoverWithFirstLayer();
    void SetChanged();
    ImageView GetAlphamapImage(size_t texture);
    void UpdateControlTextures();
    RectInt GetAffectedBaseMapRect(const RectInt& alphamapRect) const;
    void RebuildBaseMap(const Vector3f& terrainSize);
    void MixBaseMap(const ImageView& target, const RectInt& rect);

    std::vector<SplatPrototype> m_Prototypes;
    int32_t m_Resolution = 128;
    int32_t m_BaseMapResolution = 512;
    // The pixels of the control textures, one behind the other; a channel for each layer.
    std::vector<uint8_t> m_Alphamaps;

    std::vector<PPtr<Texture2D>> m_ControlTextures;
    PPtr<Texture2D> m_BaseMap;
    std::vector<BaseMapLayer> m_BaseMapLayers;
    // Both in alphamap texels.
    DirtyRegion m_ControlChanges;
    DirtyRegion m_BaseMapChanges;
};
