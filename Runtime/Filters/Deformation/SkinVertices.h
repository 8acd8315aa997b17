#pragma once

#include <cstdint>

#include "Runtime/Math/Matrix4x4.h"

struct AABB;

// A mesh to be skinned. Each vertex starts with its position; source and destination have their other data at
// the same byte offsets.
struct SkinMeshInfo {
    Matrix4x4f worldToLocal;  // into the space of the new vertices
    const Matrix4x4f* boneLocalToWorld = nullptr;
    const Matrix4x4f* bindPoses = nullptr;  // from the mesh into each bone's space
    int bonesPerVertex = 0;                 // 1, 2 or 4; with any other number no vertex is written
    // One per vertex: an int32_t bone index, BoneInfluence2 or BoneInfluence. Weights are not normalised.
    const void* influences = nullptr;
    int boneCount = 0;
    const uint8_t* inVertices = nullptr;
    uint8_t* outVertices = nullptr;
    int inStride = 0;
    int outStride = 0;
    int copyDataOffset = 0;  // data that is not skinned: whole words, copied unchanged
    int copyDataSize = 0;
    int normalOffset = 0;
    int tangentOffset = 0;
    bool skinNormals = false;
    bool normalizeNormals = false;  // or else blending and scaled bones change their lengths
    bool skinTangents = false;      // only together with normals
    bool mappedOutput = false;      // for the caller: the destination is a mapped vertex buffer
    AABB* outBounds = nullptr;      // receives the bounds of the new positions
    int vertexCount = 0;
};

void SkinVertices(const SkinMeshInfo& info);
