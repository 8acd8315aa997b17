#pragma once

#include <cstdint>

class Mesh;
class VBO;
struct Matrix4x4f;
struct Quaternionf;
struct Vector3f;

// These draw with the current pass. An index past the last sub-mesh draws the last one.

void DrawMeshSubset(Mesh& mesh, int32_t subMesh);
// Draws a sub-mesh with the vertices of another buffer, such as skinned ones.
void DrawMeshSubsetVBO(VBO& vbo, const Mesh& mesh, int32_t subMesh);

// For scripts: draws immediately with the current camera's view. A sub-mesh of -1 draws all of them.
void DrawMeshNow(Mesh& mesh, const Matrix4x4f& matrix, int32_t subMesh);
void DrawMeshNow(Mesh& mesh, const Vector3f& position, const Quaternionf& rotation, int32_t subMesh);
