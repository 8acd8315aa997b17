#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Images/Image.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Heightmap;
class Mesh;
struct DetailModel;
struct DetailPrototype;
struct Rand;

// The ground that plants stand on.
struct DetailGround {
    const Heightmap& heightmap;
    Vector3f size;
    // Empty if the terrain has no lightmap.
    ImageView lightmap;
};

// Combines plants into one mesh in terrain space.
class DetailMeshBuilder {
 public:
    explicit DetailMeshBuilder(const DetailGround& ground) : m_Ground(ground) {}

    // The number of vertices that one plant adds.
    static size_t GetVertexCount(const DetailPrototype& prototype, const DetailModel& model);

    // The position runs from 0 to 1 over the terrain.
    void AddPlant(const DetailPrototype& prototype, const DetailModel& model, const Vector2f& position,
                  Rand& random);
    // Null without plants.
    Mesh* MakeMesh() const;

 private:
    struct Plant;

    ColorRGBAf GetLight(const DetailPrototype& prototype, const Vector2f& position) const;
    void AddQuad(const Plant& plant, const DetailModel& model, const Vector3f& across);
    void AddObject(const Plant& plant, const DetailModel& model, const Vector3f& across);
    void AddVertex(const Vector3f& position, const Vector3f& normal, const Vector2f& uv,
                   const ColorRGBAf& color);

    const DetailGround m_Ground;
    std::vector<Vector3f> m_Vertices;
    std::vector<Vector3f> m_Normals;
    std::vector<Vector2f> m_UV;
    std::vector<ColorRGBAf> m_Colors;
    std::vector<uint32_t> m_Triangles;
};
