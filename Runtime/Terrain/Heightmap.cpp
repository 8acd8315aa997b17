#include "Runtime/Terrain/Heightmap.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Mesh/Mesh.h"

static constexpr Vector3f kDefaultSize{500, 100, 500};

// NaN becomes 0.
static float Clamp01(float value) {
    return value > 0 ? std::min(value, 1.0f) : 0.0f;
}

Heightmap::Heightmap() {
    SetSize(kDefaultSize);
    SetResolution(kPatchSize);
}

// ---- Size

int Heightmap::AdjustResolution(int resolution) {
    int adjusted = kPatchSize;
    while (adjusted < resolution && adjusted < kMaxResolution) adjusted = 2 * adjusted - 1;
    return adjusted;
}

void Heightmap::SetResolution(int resolution) {
    const Vector3f size = GetSize();
    m_Resolution = AdjustResolution(resolution);
    m_Samples.assign(GetSampleCount(), 0.0f);
    SetSize(size);
    MakeFlatPatches();
}

Vector3f Heightmap::GetSize() const {
    const float quads = static_cast<float>(m_Resolution - 1);
    return {m_Scale.x * quads, m_Scale.y, m_Scale.z * quads};
}

static bool IsSize(const Vector3f& size) {
    return size.x > 0 && size.y > 0 && size.z > 0 && std::isfinite(size.x) && std::isfinite(size.y) &&
           std::isfinite(size.z);
}

bool Heightmap::SetSize(const Vector3f& size) {
    if (!IsSize(size)) return false;
    const float quads = static_cast<float>(m_Resolution - 1);
    m_Scale = {size.x / quads, size.y, size.z / quads};
    return true;
}

bool Heightmap::CompleteReading() {
    if (!HasValidResolution() || m_Samples.size() != GetSampleCount() || !IsSize(m_Scale)) {
        *this = Heightmap();
        return false;
    }
    std::transform(m_Samples.begin(), m_Samples.end(), m_Samples.begin(), Clamp01);
    MakeFlatPatches();
    MeasurePatches(0, 0, m_Resolution, m_Resolution);
    return true;
}

// ---- Heights

// Interpolates over the two triangles of a quad. The samples are named by their x and y; the position runs
// from 0 to 1.
static float InterpolateQuad(float h00, float h10, float h01, float h11, float x, float y) {
    return x > y ? h00 + x * (h10 - h00) + y * (h11 - h10) : h00 + y * (h01 - h00) + x * (h11 - h01);
}

namespace {
// The quad that contains a position from 0 to 1 across the terrain, and the fraction within it.
struct QuadPosition {
    QuadPosition(float position, int resolution) {
        const float samples = Clamp01(position) * static_cast<float>(resolution - 1);
        quad = std::min(static_cast<int>(samples), resolution - 2);
        part = samples - static_cast<float>(quad);
    }
    int quad;
    float part;
};
}  // namespace

float Heightmap::GetHeight(int x, int y) const {
    return GetSample(std::clamp(x, 0, m_Resolution - 1), std::clamp(y, 0, m_Resolution - 1)) * m_Scale.y;
}

float Heightmap::GetInterpolatedHeight(float x, float y) const {
    const QuadPosition column(x, m_Resolution), row(y, m_Resolution);
    return m_Scale.y * InterpolateQuad(GetSample(column.quad, row.quad), GetSample(column.quad + 1, row.quad),
                                       GetSample(column.quad, row.quad + 1),
                                       GetSample(column.quad + 1, row.quad + 1), column.part, row.part);
}

Vector3f Heightmap::GetSampleNormal(int x, int y, const Neighbors& neighbors) const {
    const int last = m_Resolution - 1;
    // The mean of the slopes to both sides. Beyond the border, the slope is the neighbour's, or extrapolated.
    const auto getMean = [&](int position, const Heightmap* low, const Heightmap* high, auto getSlope) {
        const float before = position > 0 ? getSlope(*this, position - 1)
                             : low        ? getSlope(*low, last - 1)
                                          : 2 * getSlope(*this, 0) - getSlope(*this, 1);
        const float after = position < last ? getSlope(*this, position)
                            : high          ? getSlope(*high, 0)
                                            : 2 * getSlope(*this, last - 1) - getSlope(*this, last - 2);
        return (before + after) / 2;
    };
    const auto getSlopeX = [y](const Heightmap& ground, int column) {
        return (ground.GetHeight(column + 1, y) - ground.GetHeight(column, y)) / ground.m_Scale.x;
    };
    const auto getSlopeZ = [x](const Heightmap& ground, int row) {
        return (ground.GetHeight(x, row + 1) - ground.GetHeight(x, row)) / ground.m_Scale.z;
    };
    return NormalizeVector3f({-getMean(x, neighbors.left, neighbors.right, getSlopeX), 1,
                              -getMean(y, neighbors.bottom, neighbors.top, getSlopeZ)});
}

Vector3f Heightmap::GetInterpolatedNormal(float x, float y) const {
    const QuadPosition column(x, m_Resolution), row(y, m_Resolution);
    const auto interpolateRow = [&](int rowIndex) {
        return Vector3f::Lerp(GetSampleNormal(column.quad, rowIndex, {}),
                              GetSampleNormal(column.quad + 1, rowIndex, {}), column.part);
    };
    return NormalizeVector3f(
        Vector3f::Lerp(interpolateRow(row.quad), interpolateRow(row.quad + 1), row.part));
}

float Heightmap::GetSteepness(float x, float y) const {
    return std::acos(std::min(GetInterpolatedNormal(x, y).y, 1.0f)) * 180 / kPI;
}

// ---- Samples

bool Heightmap::IsInside(int xBase, int yBase, int width, int height) const {
    return xBase >= 0 && yBase >= 0 && width >= 0 && height >= 0 && width <= m_Resolution - xBase &&
           height <= m_Resolution - yBase;
}

void Heightmap::GetSamples(int xBase, int yBase, int width, int height, std::span<float> samples) const {
    for (int row = 0; row < height; ++row)
        std::copy_n(&m_Samples[GetSampleIndex(xBase, yBase + row)], width,
                    samples.begin() + static_cast<ptrdiff_t>(row) * width);
}

void Heightmap::StoreSamples(int xBase, int yBase, int width, int height, std::span<const float> samples) {
    for (int row = 0; row < height; ++row)
        std::transform(samples.begin() + static_cast<ptrdiff_t>(row) * width,
                       samples.begin() + static_cast<ptrdiff_t>(row + 1) * width,
                       &m_Samples[GetSampleIndex(xBase, yBase + row)], Clamp01);
}

void Heightmap::SetSamples(int xBase, int yBase, int width, int height, std::span<const float> samples) {
    if (width == 0 || height == 0) return;
    StoreSamples(xBase, yBase, width, height, samples);
    MeasurePatches(xBase, yBase, width, height);
}

void Heightmap::SetSamplesDelayed(int xBase, int yBase, int width, int height,
                                  std::span<const float> samples) {
    if (width == 0 || height == 0) return;
    StoreSamples(xBase, yBase, width, height, samples);
    ForEachPatch(xBase, yBase, width, height,
                 [](Patch& patch, int, int, int) { patch.error = Vector3f::infinity; });
}

std::vector<int32_t> Heightmap::ComputeDelayedPatches() {
    std::vector<int32_t> computed;
    ForEachPatch(0, 0, m_Resolution, m_Resolution, [&](Patch& patch, int x, int y, int level) {
        if (std::isfinite(patch.error)) return;
        patch = MeasurePatch(x, y, level);
        computed.push_back(GetPatchIndex(x, y, level));
    });
    return computed;
}

// ---- Patches

template <class Function>
void Heightmap::ForEachPatch(int xBase, int yBase, int width, int height, Function function) {
    for (int level = 0; level <= m_MipLevels; ++level) {
        const int samples = kQuadsInPatch << level;
        const int last = (1 << (m_MipLevels - level)) - 1;
        // Samples on a border belong to the patches on both sides, and the slopes beside them change too.
        const auto first = [&](int base) { return std::max(base - 2, 0) / samples; };
        const auto end = [&](int base, int count) { return std::min((base + count) / samples, last); };
        for (int y = first(yBase); y <= end(yBase, height); ++y)
            for (int x = first(xBase); x <= end(xBase, width); ++x)
                function(m_Patches[static_cast<size_t>(GetPatchIndex(x, y, level))], x, y, level);
    }
}

void Heightmap::MakeFlatPatches() {
    m_MipLevels = 0;
    while ((kQuadsInPatch << m_MipLevels) < m_Resolution - 1) ++m_MipLevels;
    m_Patches.assign(static_cast<size_t>(GetPatchIndex(0, 0, m_MipLevels)) + 1, Patch{});
}

void Heightmap::MeasurePatches(int xBase, int yBase, int width, int height) {
    ForEachPatch(xBase, yBase, width, height,
                 [&](Patch& patch, int x, int y, int level) { patch = MeasurePatch(x, y, level); });
}

int Heightmap::GetPatchIndex(int x, int y, int level) const {
    int index = 0;
    for (int finer = 0; finer < level; ++finer) index += 1 << 2 * (m_MipLevels - finer);
    return index + (y << (m_MipLevels - level)) + x;
}

bool Heightmap::IsPatch(int x, int y, int level) const {
    if (level < 0 || level > m_MipLevels) return false;
    const int patchesInRow = 1 << (m_MipLevels - level);
    return x >= 0 && y >= 0 && x < patchesInRow && y < patchesInRow;
}

Heightmap::Patch Heightmap::MeasurePatch(int x, int y, int level) const {
    const int step = 1 << level;
    Patch patch{1, 0, 0};
    // The samples of one quad of the patch, with those on its borders.
    const auto measureQuad = [&](int left, int low) {
        const float h00 = GetSample(left, low), h10 = GetSample(left + step, low);
        const float h01 = GetSample(left, low + step), h11 = GetSample(left + step, low + step);
        for (int row = 0; row <= step; ++row) {
            for (int column = 0; column <= step; ++column) {
                const float sample = GetSample(left + column, low + row);
                const float drawn =
                    InterpolateQuad(h00, h10, h01, h11, static_cast<float>(column) / static_cast<float>(step),
                                    static_cast<float>(row) / static_cast<float>(step));
                patch.minimum = std::min(patch.minimum, sample);
                patch.maximum = std::max(patch.maximum, sample);
                patch.error = std::max(patch.error, std::abs(sample - drawn));
            }
        }
    };
    for (int row = 0; row < kQuadsInPatch; ++row)
        for (int column = 0; column < kQuadsInPatch; ++column)
            measureQuad((x * kQuadsInPatch + column) * step, (y * kQuadsInPatch + row) * step);
    // Level 0 uses every sample, so any error is rounding.
    if (level == 0) patch.error = 0;
    return patch;
}

float Heightmap::GetMaximumHeightError(int x, int y, int level) const {
    return m_Patches[static_cast<size_t>(GetPatchIndex(x, y, level))].error * m_Scale.y;
}

AABB Heightmap::GetPatchBounds(int x, int y, int level) const {
    const Patch& patch = m_Patches[static_cast<size_t>(GetPatchIndex(x, y, level))];
    const float samples = static_cast<float>(kQuadsInPatch << level);
    const Vector3f low{static_cast<float>(x) * samples, patch.minimum, static_cast<float>(y) * samples};
    const Vector3f high{low.x + samples, patch.maximum, low.z + samples};
    return MinMaxAABB{Scale(low, m_Scale), Scale(high, m_Scale)}.ToAABB();
}

void Heightmap::FillPatchVertices(Mesh& mesh, int x, int y, int level, bool withNormals) const {
    constexpr size_t kVertexCount = kPatchSize * kPatchSize;
    std::vector<Vector3f> vertices;
    std::vector<Vector2f> uv;
    vertices.reserve(kVertexCount);
    uv.reserve(kVertexCount);
    const float texelSize = 1 / static_cast<float>(m_Resolution - 1);
    for (int i = 0; i < kPatchSize; ++i) {
        for (int j = 0; j < kPatchSize; ++j) {
            const int sampleX = (x * kQuadsInPatch + i) << level;
            const int sampleY = (y * kQuadsInPatch + j) << level;
            vertices.push_back(
                Scale({static_cast<float>(sampleX), GetSample(sampleX, sampleY), static_cast<float>(sampleY)},
                      m_Scale));
            uv.push_back({static_cast<float>(sampleX) * texelSize, static_cast<float>(sampleY) * texelSize});
        }
    }
    mesh.SetVertices(vertices);
    mesh.SetUV(uv);
    if (withNormals) {
        FillPatchNormals(mesh, x, y, level, {});
    } else {
        mesh.SetNormals({});
    }
    mesh.RecalculateBounds();
}

void Heightmap::FillPatchNormals(Mesh& mesh, int x, int y, int level, Neighbors neighbors) const {
    for (const Heightmap** neighbor : {&neighbors.left, &neighbors.right, &neighbors.bottom, &neighbors.top})
        if (*neighbor && (*neighbor)->m_Resolution != m_Resolution) *neighbor = nullptr;
    std::vector<Vector3f> normals;
    normals.reserve(kPatchSize * kPatchSize);
    for (int i = 0; i < kPatchSize; ++i)
        for (int j = 0; j < kPatchSize; ++j)
            normals.push_back(GetSampleNormal((x * kQuadsInPatch + i) << level,
                                              (y * kQuadsInPatch + j) << level, neighbors));
    mesh.SetNormals(normals);
}
