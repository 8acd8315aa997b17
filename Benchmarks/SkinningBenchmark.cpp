#include <benchmark/benchmark.h>

#include <cstring>
#include <vector>

#include "Runtime/Filters/Deformation/SkinVertices.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Mesh/BoneInfluence.h"

// A character of 5000 vertices with position, normal and texture coordinate on 30 bones, beside the plain
// copy of its vertices.
static constexpr int kVertexCount = 5000;
static constexpr int kBoneCount = 30;
static constexpr int kStride = 32;

static void SkinCharacter(benchmark::State& state) {
    const std::vector<Matrix4x4f> bindPoses(kBoneCount, Matrix4x4f::identity);
    std::vector<Matrix4x4f> bones(kBoneCount);
    for (int i = 0; i < kBoneCount; ++i)
        bones[i].SetTR({static_cast<float>(i), 0, 0},
                       EulerToQuaternion({0.1f * static_cast<float>(i), 0, 0}));
    std::vector<BoneInfluence> influences(kVertexCount);
    for (int i = 0; i < kVertexCount; ++i)
        influences[i] = {{0.4f, 0.3f, 0.2f, 0.1f},
                         {i % kBoneCount, (i + 1) % kBoneCount, (i + 2) % kBoneCount, (i + 3) % kBoneCount}};
    const std::vector<uint8_t> source(kVertexCount * kStride);
    std::vector<uint8_t> result(source.size());
    AABB bounds;

    SkinMeshInfo info;
    info.worldToLocal = Matrix4x4f::identity;
    info.boneLocalToWorld = bones.data();
    info.bindPoses = bindPoses.data();
    info.boneCount = kBoneCount;
    info.bonesPerVertex = 4;
    info.influences = influences.data();
    info.inVertices = source.data();
    info.outVertices = result.data();
    info.inStride = info.outStride = kStride;
    info.normalOffset = 12;
    info.skinNormals = info.normalizeNormals = true;
    info.copyDataOffset = 24;
    info.copyDataSize = 8;
    info.outBounds = &bounds;
    info.vertexCount = kVertexCount;
    for (auto _ : state) {
        SkinVertices(info);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(SkinCharacter)->Unit(benchmark::kMicrosecond);

static void CopyCharacter(benchmark::State& state) {
    const std::vector<uint8_t> source(kVertexCount * kStride);
    std::vector<uint8_t> result(source.size());
    for (auto _ : state) {
        std::memcpy(result.data(), source.data(), source.size());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CopyCharacter)->Unit(benchmark::kMicrosecond);
