#include "Runtime/Terrain/DetailMaps.h"

#include <algorithm>

#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Terrain/DetailMesh.h"
#include "Runtime/Terrain/Heightmap.h"

static int AdjustResolution(int resolution) {
    const int limited = std::clamp(resolution, 0, DetailMaps::kMaxResolution);
    return (limited + DetailMaps::kPatchSize - 1) / DetailMaps::kPatchSize * DetailMaps::kPatchSize;
}

bool DetailMaps::CompleteReading() {
    bool isValid = AdjustResolution(m_Resolution) == m_Resolution;
    if (!isValid) m_Resolution = 0;
    for (Layer& layer : m_Layers) {
        if (layer.samples.size() == GetSampleCount()) continue;
        // A layer without samples is bare.
        if (!layer.samples.empty()) isValid = false;
        layer.samples.assign(GetSampleCount(), 0);
    }
    OnLayersChanged();
    return isValid;
}

void DetailMaps::SetResolution(int resolution) {
    m_Resolution = AdjustResolution(resolution);
    for (Layer& layer : m_Layers) layer.samples.assign(GetSampleCount(), 0);
    UpdatePatches(0, 0, m_Resolution, m_Resolution);
}

// ---- Layers

void DetailMaps::OnLayersChanged() {
    m_HavePrototypesChanged = true;
    UpdatePatches(0, 0, m_Resolution, m_Resolution);
}

std::vector<DetailPrototype> DetailMaps::GetPrototypes() const {
    std::vector<DetailPrototype> prototypes;
    for (const Layer& layer : m_Layers) prototypes.push_back(layer.prototype);
    return prototypes;
}

void DetailMaps::SetPrototypes(const std::vector<DetailPrototype>& prototypes) {
    m_Layers.resize(prototypes.size());
    for (size_t i = 0; i < prototypes.size(); ++i) {
        m_Layers[i].prototype = prototypes[i];
        m_Layers[i].samples.resize(GetSampleCount());
    }
    OnLayersChanged();
}

void DetailMaps::RemoveLayer(int layer) {
    if (!IsLayer(layer)) return;
    m_Layers.erase(m_Layers.begin() + layer);
    OnLayersChanged();
}

bool DetailMaps::IsInside(int xBase, int yBase, int width, int height) const {
    return xBase >= 0 && yBase >= 0 && width >= 0 && height >= 0 && width <= m_Resolution - xBase &&
           height <= m_Resolution - yBase;
}

std::vector<int32_t> DetailMaps::GetSamples(int xBase, int yBase, int width, int height, int layer) const {
    const std::vector<uint8_t>& source = m_Layers[static_cast<size_t>(layer)].samples;
    std::vector<int32_t> samples;
    for (int y = yBase; y < yBase + height; ++y) {
        const auto row = source.begin() + static_cast<ptrdiff_t>(GetSampleIndex(xBase, y));
        samples.insert(samples.end(), row, row + width);
    }
    return samples;
}

void DetailMaps::SetSamples(int xBase, int yBase, int width, int height, int layer,
                            std::span<const int32_t> samples) {
    std::vector<uint8_t>& target = m_Layers[static_cast<size_t>(layer)].samples;
    auto sample = samples.begin();
    for (int y = yBase; y < yBase + height; ++y)
        for (int x = xBase; x < xBase + width; ++x)
            target[GetSampleIndex(x, y)] = static_cast<uint8_t>(std::clamp(*sample++, 0, UINT8_MAX));
    UpdatePatches(xBase, yBase, width, height);
}

bool DetailMaps::HasPlants(const Layer& layer, int xBase, int yBase, int width, int height) const {
    for (int y = yBase; y < yBase + height; ++y) {
        const auto row = layer.samples.begin() + static_cast<ptrdiff_t>(GetSampleIndex(xBase, y));
        if (std::any_of(row, row + width, [](uint8_t plants) { return plants > 0; })) return true;
    }
    return false;
}

std::vector<int32_t> DetailMaps::FindLayers(int xBase, int yBase, int width, int height) const {
    std::vector<int32_t> layers;
    for (int layer = 0; layer < GetLayerCount(); ++layer)
        if (HasPlants(m_Layers[static_cast<size_t>(layer)], xBase, yBase, width, height))
            layers.push_back(layer);
    return layers;
}

// ---- Patches

void DetailMaps::UpdatePatches(int xBase, int yBase, int width, int height) {
    const int side = GetPatchCount();
    m_Patches.resize(static_cast<size_t>(side) * static_cast<size_t>(side));
    if (width == 0 || height == 0) return;
    ++m_LastRevision;
    for (int y = yBase / kPatchSize; y <= (yBase + height - 1) / kPatchSize; ++y) {
        for (int x = xBase / kPatchSize; x <= (xBase + width - 1) / kPatchSize; ++x) {
            const bool isEmpty = FindLayers(x * kPatchSize, y * kPatchSize, kPatchSize, kPatchSize).empty();
            m_Patches[static_cast<size_t>(y) * static_cast<size_t>(side) + static_cast<size_t>(x)] = {
                isEmpty, true, m_LastRevision};
        }
    }
}

void DetailMaps::OnGroundChanged(const Heightmap& heightmap, int xBase, int yBase, int width, int height) {
    if (m_Resolution == 0) return;
    // A height also changes the slope of the ground this far away, which lights the plants.
    constexpr int kReach = 2;
    const auto getPlantSample = [&](int heightSample) {
        return std::clamp(heightSample * m_Resolution / (heightmap.GetWidth() - 1), 0, m_Resolution - 1);
    };
    const int left = getPlantSample(xBase - kReach), right = getPlantSample(xBase + width - 1 + kReach);
    const int bottom = getPlantSample(yBase - kReach), top = getPlantSample(yBase + height - 1 + kReach);
    UpdatePatches(left, bottom, right - left + 1, top - bottom + 1);
}

const DetailMaps::Patch* DetailMaps::FindPatch(int x, int y) const {
    const int side = GetPatchCount();
    if (x < 0 || y < 0 || x >= side || y >= side) return nullptr;
    return &m_Patches[static_cast<size_t>(y) * static_cast<size_t>(side) + static_cast<size_t>(x)];
}

bool DetailMaps::IsPatchEmpty(int x, int y) const {
    const Patch* patch = FindPatch(x, y);
    return !patch || patch->isEmpty;
}

bool DetailMaps::IsPatchDirty(int x, int y) const {
    const Patch* patch = FindPatch(x, y);
    return patch && patch->isDirty;
}

void DetailMaps::ResetDirty() {
    for (Patch& patch : m_Patches) patch.isDirty = false;
}

int32_t DetailMaps::GetPatchRevision(int x, int y) const {
    const Patch* patch = FindPatch(x, y);
    return patch ? patch->revision : 0;
}

// ---- Drawing

void DetailMaps::RefreshPrototypes() {
    m_HavePrototypesChanged = false;
    m_Lightmap = nullptr;
    m_Atlas.Update(GetPrototypes());
}

void DetailMaps::RefreshPrototypesIfChanged() {
    if (m_HavePrototypesChanged) RefreshPrototypes();
}

ImageView DetailMaps::GetLightmapImage(Texture2D* lightmap) {
    if (!lightmap) return {};
    if (!(m_Lightmap == PPtr<Texture2D>(lightmap))) {
        m_Lightmap = lightmap;
        m_LightmapImage = lightmap->CopyImage();
    }
    return m_LightmapImage;
}

Mesh* DetailMaps::GenerateMesh(const Heightmap& heightmap, Texture2D* lightmap, int x, int y,
                               const Vector3f& terrainSize, DetailRenderMode mode) {
    if (IsPatchEmpty(x, y)) return nullptr;
    RefreshPrototypesIfChanged();

    const auto visitSamples = [&](auto visit) {
        for (size_t i = 0; i < m_Layers.size(); ++i) {
            const Layer& layer = m_Layers[i];
            if (layer.prototype.renderMode != mode || !m_Atlas.GetModels()[i].isComplete) continue;
            for (int row = y * kPatchSize; row < (y + 1) * kPatchSize; ++row)
                for (int column = x * kPatchSize; column < (x + 1) * kPatchSize; ++column)
                    visit(i, column, row, layer.samples[GetSampleIndex(column, row)]);
        }
    };
    size_t vertexCount = 0;
    visitSamples([&](size_t layer, int, int, int plants) {
        vertexCount +=
            static_cast<size_t>(plants) *
            DetailMeshBuilder::GetVertexCount(m_Layers[layer].prototype, m_Atlas.GetModels()[layer]);
    });
    // More plants than one mesh can hold are thinned out evenly.
    const double share =
        std::min(1.0, static_cast<double>(Mesh::kMaxVertexCount) / static_cast<double>(vertexCount + 1));

    DetailMeshBuilder builder({heightmap, terrainSize, GetLightmapImage(lightmap)});
    const float resolution = static_cast<float>(m_Resolution);
    double due = 0;
    visitSamples([&](size_t layer, int column, int row, int plants) {
        // Each sample of each layer has its own seed, so plants keep their positions when the mesh is
        // rebuilt.
        constexpr uint32_t kSeedScramble = 2654435761u;  // 2^32 divided by the golden ratio
        Rand random{static_cast<uint32_t>(layer * GetSampleCount() + GetSampleIndex(column, row)) *
                    kSeedScramble};
        for (; plants > 0; --plants) {
            due += share;
            if (due < 1) continue;
            due -= 1;
            const float across = static_cast<float>(column) + random.GetFloat();
            const float along = static_cast<float>(row) + random.GetFloat();
            builder.AddPlant(m_Layers[layer].prototype, m_Atlas.GetModels()[layer],
                             {across / resolution, along / resolution}, random);
        }
    });
    return builder.MakeMesh();
}
