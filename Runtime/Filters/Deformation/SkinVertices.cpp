#include "Runtime/Filters/Deformation/SkinVertices.h"

#include <cmath>
#include <iterator>
#include <vector>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/AffineColumns.h"
#include "Runtime/Mesh/BoneInfluence.h"

namespace {

// Each bone's matrix from the bind pose to the skinned pose.
class SkinMatrices {
 public:
    explicit SkinMatrices(const SkinMeshInfo& info) : m_Matrices(info.boneCount) {
        for (int i = 0; i < info.boneCount; ++i) {
            MultiplyMatrices4x4(info.worldToLocal, info.boneLocalToWorld[i], m_Matrices[i]);
            m_Matrices[i].MultiplyAssign(info.bindPoses[i]);
        }
    }

    AffineColumns Blend(int32_t boneIndex) const { return AffineColumns(Get(boneIndex)); }

    template <typename Influence>
    AffineColumns Blend(const Influence& influence) const {
        AffineColumns blended(Get(influence.boneIndex[0]));
        blended.Scale(influence.weight[0]);
        for (size_t i = 1; i < std::size(influence.weight); ++i)
            blended.AddScaled(AffineColumns(Get(influence.boneIndex[i])), influence.weight[i]);
        return blended;
    }

 private:
    const Matrix4x4f& Get(int32_t boneIndex) const {
        return m_Matrices[ClampBoneIndex(boneIndex, m_Matrices.size())];
    }

    std::vector<Matrix4x4f> m_Matrices;
};

Float4 Normalize(Float4 v) {
    const float square = v[0] * v[0] + v[1] * v[1] + v[2] * v[2];
    return square > 0 ? v * (1 / std::sqrt(square)) : v;
}

// `info` is passed by value so that the compiler knows the written vertices do not alias it.
template <typename Influence>
MinMaxAABB SkinGeneric(const SkinMeshInfo info, const SkinMatrices& matrices) {
    const Influence* influence = static_cast<const Influence*>(info.influences);
    const uint8_t* in = info.inVertices;
    uint8_t* out = info.outVertices;
    Float4 min = Float4{} + Vector3f::infinity;
    Float4 max = -min;
    for (int i = 0; i < info.vertexCount; ++i) {
        const AffineColumns blended = matrices.Blend(influence[i]);
        const Float4 position = blended.MultiplyPoint(in);
        StoreFloat3(out, position);
        min = position < min ? position : min;
        max = position > max ? position : max;
        if (info.skinNormals) {
            const Float4 normal = blended.MultiplyVector(in + info.normalOffset);
            StoreFloat3(out + info.normalOffset, info.normalizeNormals ? Normalize(normal) : normal);
        }
        if (info.skinTangents) {
            Float4 tangent = blended.MultiplyVector(in + info.tangentOffset);
            std::memcpy(&tangent[3], in + info.tangentOffset + sizeof(Vector3f), sizeof(float));
            StoreFloat4(out + info.tangentOffset, tangent);
        }
        for (int offset = info.copyDataOffset; offset < info.copyDataOffset + info.copyDataSize; offset += 4)
            std::memcpy(out + offset, in + offset, 4);
        in += info.inStride;
        out += info.outStride;
    }
    return {{min[0], min[1], min[2]}, {max[0], max[1], max[2]}};
}

}  // namespace

void SkinVertices(const SkinMeshInfo& info) {
    if (info.boneCount <= 0 || info.vertexCount <= 0) return;
    const SkinMatrices matrices(info);
    MinMaxAABB bounds;
    switch (info.bonesPerVertex) {
        case 1:
            bounds = SkinGeneric<int32_t>(info, matrices);
            break;
        case 2:
            bounds = SkinGeneric<BoneInfluence2>(info, matrices);
            break;
        case 4:
            bounds = SkinGeneric<BoneInfluence>(info, matrices);
            break;
        default:
            return;
    }
    if (info.outBounds) *info.outBounds = bounds.ToAABB();
}
