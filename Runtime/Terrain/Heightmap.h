#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Math/AABB.h"

class Mesh;

// A terrain's ground: a square of samples from 0 to 1, x along the terrain's x axis and y along its z axis.
// Between four samples lie two triangles that share the diagonal from the lowest x and y to the highest.
//
// It is drawn in square patches. Level 0 uses every sample; each further level has half as many patches per
// side and uses every second sample of the level before. The last level is a single patch.
class Heightmap {
 public:
    static constexpr int kQuadsInPatch = 16;
    // Vertices along one side of a patch.
    static constexpr int kPatchSize = kQuadsInPatch + 1;
    static constexpr int kMaxLevel = 8;
    static constexpr int kMaxResolution = (kQuadsInPatch << kMaxLevel) + 1;

    // Flat, with one patch.
    Heightmap();

    static constexpr const char* kTypeName = "Heightmap";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_Resolution, "m_Resolution");
        transfer.Transfer(m_Scale, "m_Scale");
        // Data that have a resolution but no heights are flat.
        if (Context::kIsReading && m_Samples.size() != GetSampleCount()) m_Samples.clear();
        transfer.Transfer(m_Samples, "m_Heights");
        if (Context::kIsReading && m_Samples.empty() && HasValidResolution())
            m_Samples.resize(GetSampleCount());
    }
    // Call after reading. Replaces inconsistent data by the default flat ground and returns false.
    bool CompleteReading();

    // Rounds up to a valid resolution (a power of two plus one), limited to the maximum.
    static int AdjustResolution(int resolution);
    // Flattens the ground at the adjusted resolution. The terrain's size is unchanged.
    void SetResolution(int resolution);

    // Samples along the terrain's x and z axis.
    int GetWidth() const { return m_Resolution; }
    int GetHeightCount() const { return m_Resolution; }
    // The last level.
    int GetMipLevels() const { return m_MipLevels; }

    // The world size of one sample; y is the height of a sample of 1.
    const Vector3f& GetScale() const { return m_Scale; }
    Vector3f GetSize() const;
    // Returns false and keeps the old size unless all components are positive and finite.
    bool SetSize(const Vector3f& size);

    // ---- Heights above the terrain's base, in world units. Positions are clamped to the terrain.

    float GetHeight(int x, int y) const;
    // These take positions from 0 to 1 across the terrain.
    float GetInterpolatedHeight(float x, float y) const;
    Vector3f GetInterpolatedNormal(float x, float y) const;
    // The slope in degrees.
    float GetSteepness(float x, float y) const;

    // ---- Samples from 0 to 1, row by row; the rectangle must lie inside.

    bool IsInside(int xBase, int yBase, int width, int height) const;
    std::span<const float> GetSamples() const { return m_Samples; }
    void GetSamples(int xBase, int yBase, int width, int height, std::span<float> samples) const;
    void SetSamples(int xBase, int yBase, int width, int height, std::span<const float> samples);
    // Leaves errors and bounds of the patches to ComputeDelayedPatches.
    void SetSamplesDelayed(int xBase, int yBase, int width, int height, std::span<const float> samples);
    // Returns the indices of the patches that it updated.
    std::vector<int32_t> ComputeDelayedPatches();

    // ---- Patches, numbered level by level and row by row

    int GetPatchCount() const { return static_cast<int>(m_Patches.size()); }
    bool IsPatch(int x, int y, int level) const;
    // The largest distance between the patch's triangles and the samples, in world units. Infinite until
    // ComputeDelayedPatches has run.
    float GetMaximumHeightError(int x, int y, int level) const;
    // In the terrain's space.
    AABB GetPatchBounds(int x, int y, int level) const;
    // Vertices are in the terrain's space: if each patch had an origin of its own, rounding would open cracks
    // between them. The one at (x, y) has the index x * kPatchSize + y. Texture coordinates run from 0 to 1
    // over the whole terrain.
    void FillPatchVertices(Mesh& mesh, int x, int y, int level, bool withNormals) const;

    // The ground beyond each border, or null. It only counts if it has the same resolution.
    struct Neighbors {
        const Heightmap* left = nullptr;
        const Heightmap* top = nullptr;
        const Heightmap* right = nullptr;
        const Heightmap* bottom = nullptr;
    };
    // Makes the light run on over the borders.
    void FillPatchNormals(Mesh& mesh, int x, int y, int level, Neighbors neighbors) const;

 private:
    struct Patch {
        float minimum = 0;
        float maximum = 0;
        // All three are in sample units, 0 to 1.
        float error = 0;
    };

    void MakeFlatPatches();
    void MeasurePatches(int xBase, int yBase, int width, int height);
    int GetPatchIndex(int x, int y, int level) const;
    void StoreSamples(int xBase, int yBase, int width, int height, std::span<const float> samples);
    // Calls the function for every patch that shows one of the samples.
    template <class Function>
    void ForEachPatch(int xBase, int yBase, int width, int height, Function function);
    Patch MeasurePatch(int x, int y, int level) const;
    size_t GetSampleIndex(int x, int y) const {
        return static_cast<size_t>(y) * static_cast<size_t>(m_Resolution) + static_cast<size_t>(x);
    }
    size_t GetSampleCount() const { return GetSampleIndex(0, m_Resolution); }
    bool HasValidResolution() const { return AdjustResolution(m_Resolution) == m_Resolution; }
    float GetSample(int x, int y) const { return m_Samples[GetSampleIndex(x, y)]; }
    Vector3f GetSampleNormal(int x, int y, const Neighbors& neighbors) const;

    int32_t m_Resolution = kPatchSize;
    int32_t m_MipLevels = 0;
    Vector3f m_Scale;
    std::vector<float> m_Samples;
    std::vector<Patch> m_Patches;
};
