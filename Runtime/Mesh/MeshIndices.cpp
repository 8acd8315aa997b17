// The triangles of a mesh: the index buffer and the sub-meshes that share it.

#include <algorithm>
#include <cstring>

#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Mesh/TriangleStrip.h"
#include "Runtime/Utilities/Report.h"

template <class Index>
static std::vector<uint32_t> Widen(const void* indices, size_t count) {
    std::vector<uint32_t> widened(count);
    for (size_t i = 0; i < count; ++i) {
        Index index;
        std::memcpy(&index, static_cast<const uint8_t*>(indices) + i * sizeof index, sizeof index);
        widened[i] = index;
    }
    return widened;
}

std::vector<uint32_t> Mesh::ReadIndices(const SubMesh& subMesh) const {
    const uint8_t* first = m_IndexBuffer.data() + subMesh.firstByte;
    return m_Use16BitIndices ? Widen<uint16_t>(first, subMesh.indexCount)
                             : Widen<uint32_t>(first, subMesh.indexCount);
}

const uint16_t* Mesh::GetIndices16(const SubMesh& subMesh) const {
    if (!m_Use16BitIndices) return nullptr;
    return reinterpret_cast<const uint16_t*>(m_IndexBuffer.data() + subMesh.firstByte);
}

bool Mesh::IsSubMesh(int32_t index, const char* failure) const {
    if (index >= 0 && static_cast<size_t>(index) < m_SubMeshes.size()) return true;
    ReportError(std::string(failure) + " Submesh index is out of bounds.", this);
    return false;
}

// Also updates the offsets of the following sub-meshes.
void Mesh::ResizeSubMesh(size_t subMesh, size_t indexCount) {
    SubMesh& resized = m_SubMeshes[subMesh];
    const size_t oldSize = static_cast<size_t>(resized.indexCount) * GetIndexSize();
    const size_t newSize = indexCount * GetIndexSize();
    const auto first = m_IndexBuffer.begin() + resized.firstByte;
    if (newSize > oldSize) {
        m_IndexBuffer.insert(first, newSize - oldSize, 0);
    } else {
        m_IndexBuffer.erase(first, first + static_cast<ptrdiff_t>(oldSize - newSize));
    }
    resized.indexCount = static_cast<uint32_t>(indexCount);
    for (size_t i = subMesh + 1; i < m_SubMeshes.size(); ++i) {
        const SubMesh& previous = m_SubMeshes[i - 1];
        m_SubMeshes[i].firstByte = previous.firstByte + previous.indexCount * GetIndexSize();
    }
}

void Mesh::UpdateVertexRange(SubMesh& subMesh) {
    subMesh.firstVertex = 0;
    subMesh.vertexCount = 0;
    const std::vector<uint32_t> indices = ReadIndices(subMesh);
    if (indices.empty()) return;
    const auto [lowest, highest] = std::minmax_element(indices.begin(), indices.end());
    subMesh.firstVertex = *lowest;
    subMesh.vertexCount = *highest - *lowest + 1;
}

void Mesh::StoreIndices(size_t subMesh, std::span<const uint32_t> indices, bool isStrip) {
    ResizeSubMesh(subMesh, indices.size());
    SubMesh& changed = m_SubMeshes[subMesh];
    uint8_t* target = m_IndexBuffer.data() + changed.firstByte;
    // Little-endian: a 16-bit index is the first two bytes of the 32-bit value.
    for (const uint32_t index : indices) {
        std::memcpy(target, &index, GetIndexSize());
        target += GetIndexSize();
    }
    changed.isTriStrip = isStrip;
    changed.triangleCount = static_cast<uint32_t>(
        isStrip ? CountStripTriangles(indices.data(), indices.size()) : indices.size() / 3);
    UpdateVertexRange(changed);
}

bool Mesh::SetIndices(const void* indices, size_t count, int32_t subMesh, IndexFlags flags) {
    const bool isStrip = (flags & kIndicesAreStrip) != 0;
    if (!IsSubMesh(subMesh, "Failed setting triangles.")) return false;
    if (!isStrip && count % 3 != 0) {
        ReportError(
            "Failed setting triangles. The number of supplied triangle indices must be a multiple of 3.",
            this);
        return false;
    }
    const std::vector<uint32_t> values =
        flags & kIndicesAre16Bit ? Widen<uint16_t>(indices, count) : Widen<uint32_t>(indices, count);
    if (std::any_of(values.begin(), values.end(), [&](uint32_t i) { return i >= m_Vertices.size(); })) {
        ReportError("Failed setting triangles. Some indices are referencing out of bounds vertices.", this);
        return false;
    }

    StoreIndices(static_cast<size_t>(subMesh), values, isStrip);
    RecalculateSubMeshBounds(static_cast<size_t>(subMesh));
    if (flags & kRebuildCollisionTriangles) RebuildCollisionTriangles();
    SetChannelsDirty(kIndicesChanged);
    return true;
}

bool Mesh::SetTriangles(std::span<const uint32_t> indices, int32_t subMesh, bool isStrip) {
    IndexFlags flags = kRebuildCollisionTriangles;
    if (isStrip) flags |= kIndicesAreStrip;
    return SetIndices(indices.data(), indices.size(), subMesh, flags);
}

bool Mesh::SetTriangles16(std::span<const uint16_t> indices, int32_t subMesh, bool isStrip) {
    IndexFlags flags = kRebuildCollisionTriangles | kIndicesAre16Bit;
    if (isStrip) flags |= kIndicesAreStrip;
    return SetIndices(indices.data(), indices.size(), subMesh, flags);
}

// Far more than a renderer has materials; it keeps a wild count from allocating gigabytes.
static constexpr int32_t kMaxSubMeshCount = 65535;

void Mesh::SetSubMeshCount(int32_t count) {
    if (count < 0 || count > kMaxSubMeshCount) {
        ReportError("Mesh.subMeshCount is out of bounds: " + std::to_string(count), this);
        return;
    }
    const size_t newCount = static_cast<size_t>(count);
    if (newCount == m_SubMeshes.size()) return;
    if (newCount < m_SubMeshes.size()) m_IndexBuffer.resize(m_SubMeshes[newCount].firstByte);
    SubMesh added;
    added.firstByte = static_cast<uint32_t>(m_IndexBuffer.size());
    m_SubMeshes.resize(newCount, added);
    SetChannelsDirty(kIndicesChanged);
}

void Mesh::AppendTriangles(const SubMesh& subMesh, std::vector<uint32_t>& triangles) const {
    const std::vector<uint32_t> indices = ReadIndices(subMesh);
    if (subMesh.isTriStrip) {
        AppendStripAsTriangles(indices.data(), indices.size(), triangles);
    } else {
        triangles.insert(triangles.end(), indices.begin(), indices.end());
    }
}

std::vector<uint32_t> Mesh::GetTriangles(int32_t subMesh) const {
    std::vector<uint32_t> triangles;
    if (IsSubMesh(subMesh, "Failed getting triangles."))
        AppendTriangles(m_SubMeshes[static_cast<size_t>(subMesh)], triangles);
    return triangles;
}

std::vector<uint32_t> Mesh::GetAllTriangles() const {
    std::vector<uint32_t> triangles;
    for (const SubMesh& subMesh : m_SubMeshes) AppendTriangles(subMesh, triangles);
    return triangles;
}

bool Mesh::GetTriangle(uint32_t triangle, uint32_t indices[3]) const {
    const std::vector<uint32_t> triangles = GetAllTriangles();
    if (triangle >= triangles.size() / 3) return false;
    std::copy_n(triangles.begin() + 3 * static_cast<ptrdiff_t>(triangle), 3, indices);
    return true;
}

std::vector<uint32_t> Mesh::GetTriangleStrip(int32_t subMesh) const {
    if (!IsSubMesh(subMesh, "Failed getting triangles.")) return {};
    const SubMesh& strip = m_SubMeshes[static_cast<size_t>(subMesh)];
    if (!strip.isTriStrip) {
        ReportError(
            "Failed getting triangle strip, triangle indices are not stripified. use Optimize to stripify them.",
            this);
        return {};
    }
    return ReadIndices(strip);
}

bool Mesh::HasStrips(int32_t subMesh) const {
    return IsSubMesh(subMesh, "Failed getting triangles.") &&
           m_SubMeshes[static_cast<size_t>(subMesh)].isTriStrip;
}

void Mesh::Optimize() {
    bool hasChanged = false;
    for (size_t i = 0; i < m_SubMeshes.size(); ++i) {
        if (m_SubMeshes[i].isTriStrip) continue;
        const std::vector<uint32_t> triangles = ReadIndices(m_SubMeshes[i]);
        std::vector<uint32_t> strip;
        if (!Stripify(triangles.data(), triangles.size(), strip)) continue;
        StoreIndices(i, strip, true);
        hasChanged = true;
    }
    RecalculateBounds();
    if (hasChanged) RebuildCollisionTriangles();
    SetChannelsDirty(kIndicesChanged);
}

void Mesh::RebuildCollisionTriangles() {
    m_CollisionTriangles = GetAllTriangles();
    const auto highest = std::max_element(m_CollisionTriangles.begin(), m_CollisionTriangles.end());
    m_CollisionVertexCount = highest == m_CollisionTriangles.end() ? 0 : static_cast<int32_t>(*highest) + 1;
}
