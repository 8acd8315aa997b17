#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Runtime/Math/AABB.h"

class Mesh;

// A terrain's ground: a square of samples from 0 to 1, x along the terrain's x axis and y along its z axis.
// Between four samples lie two triangles that share the diagonal from the lowest x and y to the highest.
//
// It is drawn in square patches. Those of level 0 have every sample; each level has half as many patches a
// side as the one before, with every second sample, up to the one patch of the last level.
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
    // After reading: data that don't fit each other are replaced by flat ground. False if so.
    bool CompleteReading();

    // The next resolution that a terrain can have, or the greatest there is.
    static int AdjustResolution(int resolution);
    // Flat ground of the adjusted resolution; the terrain's size stays as it is.
    void SetResolution(int resolution);

    // Samples along the terrain's x and z axis.
    int GetWidth() const { return m_Resolution; }
    int GetHeightCount() const { return m_Resolution; }
    // The last level.
    int GetMipLevels() const { return m_MipLevels; }

    // The world size of one sample; y is the height of a sample of 1.
    const Vector3f& GetScale() const { return m_Scale; }
    Vector3f GetSize() const;
    // False, with the old size, for one that no terrain can have.
    bool SetSize(const Vector3f& size);

    // ---- Heights above the terrain's base, in world units. Positions outside count as the nearest inside.

    float GetHeight(int x, int y) const;
    // These take positions from 0 to 1 across the terrain.
    float GetInterpolatedHeight(float x, float y) const;
    Vector3f GetInterpolatedNormal(float x, float y) const;
    // The slope in degrees.
    float GetSteepness(float x, float y) const;

    // ---- Samples from 0 to 1, row by row; the rectangle must lie inside.

    bool IsInside(int xBase, int yBase, int width, int height) const;
    // All of them.
    std::span<const float> GetSamples() const { return m_Samples; }
    void GetSamples(int xBase, int yBase, int width, int height, std::span<float> samples) const;
    void SetSamples(int xBase, int yBase, int width, int height, std::span<const float> samples);
    // Leaves errors and bounds of the patches to ComputeDelayedPatches.
    void SetSamplesDelayed(int xBase, int yBase, int width, int height, std::span<const float> samples);
    // The indices of the patches that are brought up to date.
    std::vector<int32_t> ComputeDelayedPatches();

    // ---- Patches, numbered level by level and row by row

    int GetPatchCount() const { return static_cast<int>(m_Patches.size()); }
    bool IsPatch(int x, int y, int level) const;
    // How far the patch's triangles are off the samples, in world units. Infinite while that is not known.
    float GetMaximumHeightError(int x, int y, int level) const;
    // In the terrain's space.
    AABB GetPatchBounds(int x, int y, int level) const;
    // Vertices lie relative to the patch's lowest x and z; the one at (x, y) has the index x * kPatchSize +
    // y. Texture coordinates run from 0 to 1 over the whole terrain.
    void FillPatchVertices(Mesh& mesh, int x, int y, int level, bool withNormals) const;

 private:
    struct Patch {
        float minimum = 0;
        float maximum = 0;
        // Of samples, as are the other two.
        float error = 0;
    };

    void MakePatches();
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
    Vector3f GetSampleNormal(int x, int y) const;

    int32_t m_Resolution = kPatchSize;
    int32_t m_MipLevels = 0;
    Vector3f m_Scale;
    std::vector<float> m_Samples;
    std::vector<Patch> m_Patches;
};
