#pragma once

#include <cstdint>

class Mesh;
class VBO;
struct Matrix4x4f;
struct Quaternionf;
struct Vector3f;

// These draw with the pass that was set last. A number beyond the last sub-mesh draws the last one.

void DrawMeshSubset(Mesh& mesh, int32_t subMesh);
// With vertices that are not the mesh's own.
void DrawMeshSubsetVBO(VBO& vbo, const Mesh& mesh, int32_t subMesh);

// For scripts: at this place, as the current camera sees it. Draws all sub-meshes with -1.
void DrawMeshNow(Mesh& mesh, const Matrix4x4f& matrix, int32_t subMesh);
void DrawMeshNow(Mesh& mesh, const Vector3f& position, const Quaternionf& rotation, int32_t subMesh);
