#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Images/Image.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Terrain/DetailAtlas.h"

class Heightmap;

// The grass and small plants of a terrain. Each prototype has a square map of plant counts, with x along the
// terrain's x axis and y along its z axis. Plants are drawn in square patches.
class DetailMaps {
 public:
    // Samples along one side of a patch.
    static constexpr int kPatchSize = 16;
    static constexpr int kMaxResolution = 2048;

    static constexpr const char* kTypeName = "DetailMaps";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_Resolution, "m_DetailResolution");
        transfer.Transfer(m_Layers, "m_DetailLayers");
        transfer.Transfer(m_WavingGrassStrength, "m_WavingGrassStrength");
        transfer.Transfer(m_WavingGrassAmount, "m_WavingGrassAmount");
        transfer.Transfer(m_WavingGrassSpeed, "m_WavingGrassSpeed");
    }
    // Call after reading. Clears layers whose size does not match the resolution, and returns false if there
    // were any.
    bool CompleteReading();

    // Samples along each side; a multiple of the patch size.
    int GetResolution() const { return m_Resolution; }
    // Rounds up to a valid resolution and removes all plants.
    void SetResolution(int resolution);
    // Patches along each side.
    int GetPatchCount() const { return m_Resolution / kPatchSize; }

    // ---- Layers, one for each prototype

    int GetLayerCount() const { return static_cast<int>(m_Layers.size()); }
    std::vector<DetailPrototype> GetPrototypes() const;
    // Existing layers keep their plants.
    void SetPrototypes(const std::vector<DetailPrototype>& prototypes);
    bool IsLayer(int layer) const { return layer >= 0 && layer < GetLayerCount(); }
    void RemoveLayer(int layer);

    // Rectangles must lie inside the map. Samples are in row order.
    bool IsInside(int xBase, int yBase, int width, int height) const;
    std::vector<int32_t> GetSamples(int xBase, int yBase, int width, int height, int layer) const;
    // Counts are clamped to 0..255.
    void SetSamples(int xBase, int yBase, int width, int height, int layer, std::span<const int32_t> samples);
    // The layers that have plants in the rectangle.
    std::vector<int32_t> FindLayers(int xBase, int yBase, int width, int height) const;

    // ---- Patches. Coordinates outside the map count as empty and clean.

    bool IsPatchEmpty(int x, int y) const;
    // Whether plants changed there since the last reset.
    bool IsPatchDirty(int x, int y) const;
    void ResetDirty();
    // Changes whenever plants change there, or the ground that they stand on.
    int32_t GetPatchRevision(int x, int y) const;
    // The rectangle is one of the heightmap's samples.
    void OnGroundChanged(const Heightmap& heightmap, int xBase, int yBase, int width, int height);

    // ---- Drawing

    // Null until the prototypes have been refreshed.
    const PPtr<Texture2D>& GetAtlasTexture() const { return m_Atlas.GetTexture(); }
    void DestroyAtlasTexture() { m_Atlas.DestroyTexture(); }
    void RefreshPrototypes();
    void RefreshPrototypesIfChanged();

    // Builds a mesh, in terrain space, of the patch's plants that have this render mode. A lightmap darkens
    // them like the ground. The caller owns the mesh; null if there are no such plants.
    Mesh* GenerateMesh(const Heightmap& heightmap, Texture2D* lightmap, int x, int y,
                       const Vector3f& terrainSize, DetailRenderMode mode);

    float m_WavingGrassStrength = 0.5f;
    float m_WavingGrassAmount = 0.5f;
    float m_WavingGrassSpeed = 0.5f;

 private:
    struct Layer {
        static constexpr const char* kTypeName = "DetailLayer";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.Transfer(prototype, "prototype");
            transfer.Transfer(samples, "samples");
        }

        DetailPrototype prototype;
        std::vector<uint8_t> samples;
    };
    struct Patch {
        bool isEmpty = true;
        bool isDirty = false;
        int32_t revision = 0;
    };

    size_t GetSampleIndex(int x, int y) const {
        return static_cast<size_t>(y) * static_cast<size_t>(m_Resolution) + static_cast<size_t>(x);
    }
    size_t GetSampleCount() const { return GetSampleIndex(0, m_Resolution); }
    bool HasPlants(const Layer& layer, int xBase, int yBase, int width, int height) const;
    const Patch* FindPatch(int x, int y) const;
    // Recomputes which patches in the rectangle are empty, and marks them all dirty.
    void UpdatePatches(int xBase, int yBase, int width, int height);
    void OnLayersChanged();
    // The lightmap's pixels, decompressed if necessary.
    ImageView GetLightmapImage(Texture2D* lightmap);

    int32_t m_Resolution = 0;
    std::vector<Layer> m_Layers;
    std::vector<Patch> m_Patches;
    int32_t m_LastRevision = 0;

    DetailAtlas m_Atlas;
    bool m_HavePrototypesChanged = true;

    // The cache of GetLightmapImage.
    PPtr<Texture2D> m_Lightmap;
    Image m_LightmapImage;
};
