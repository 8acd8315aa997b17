#include "Runtime/Terrain/DetailMesh.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Noise.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Terrain/DetailAtlas.h"
#include "Runtime/Terrain/Heightmap.h"

static constexpr size_t kVerticesPerQuad = 4;

struct DetailMeshBuilder::Plant {
    Vector3f root;
    Vector3f groundNormal;
    float width;
    float height;
    // The alpha applies to the tip.
    ColorRGBAf color;
};

static size_t GetQuadCount(const DetailPrototype& prototype) {
    return prototype.renderMode == DetailRenderMode::kGrassBillboard ? 2 : 1;
}

size_t DetailMeshBuilder::GetVertexCount(const DetailPrototype& prototype, const DetailModel& model) {
    if (!model.isComplete) return 0;
    if (!prototype.isObject) return kVerticesPerQuad * GetQuadCount(prototype);
    const Mesh* mesh = model.mesh;
    return mesh ? mesh->GetVertexCount() : 0;
}

ColorRGBAf DetailMeshBuilder::GetLight(const DetailPrototype& prototype, const Vector2f& position) const {
    constexpr ColorRGBAf white{1, 1, 1, 1};
    if (!m_Ground.lightmap.pixels) return white;
    ColorRGBAf light = GetImagePixelBilinear(m_Ground.lightmap, position.x, position.y, kBorderClamps);
    if (prototype.isLitGrey) light.r = light.g = light.b = (light.r + light.g + light.b) / 3;
    return ColorRGBAf::Lerp(white, light, prototype.lightmapFactor);
}

void DetailMeshBuilder::AddPlant(const DetailPrototype& prototype, const DetailModel& model,
                                 const Vector2f& position, Rand& random) {
    Plant plant;
    plant.root = {position.x * m_Ground.size.x,
                  m_Ground.heightmap.GetInterpolatedHeight(position.x, position.y),
                  position.y * m_Ground.size.z};
    plant.groundNormal = m_Ground.heightmap.GetInterpolatedNormal(position.x, position.y);

    const float noise = PerlinNoiseNormalized(plant.root.x * prototype.noiseFrequency,
                                              plant.root.z * prototype.noiseFrequency);
    const float health = std::clamp(noise, 0.0f, 1.0f);
    plant.width = std::lerp(prototype.widthMin, prototype.widthMax, health);
    plant.height = std::lerp(prototype.heightMin, prototype.heightMax, health);
    plant.color =
        ColorRGBAf::Lerp(prototype.colorB, prototype.colorA, health) * GetLight(prototype, position);
    plant.color.a = prototype.sway;

    const float angle = random.GetFloat() * 2 * kPI;
    const Vector3f across{std::cos(angle), 0, std::sin(angle)};
    if (prototype.isObject) {
        AddObject(plant, model, across);
        return;
    }
    AddQuad(plant, model, across);
    if (GetQuadCount(prototype) == 2) AddQuad(plant, model, {-across.z, 0, across.x});
}

void DetailMeshBuilder::AddQuad(const Plant& plant, const DetailModel& model, const Vector3f& across) {
    const uint32_t first = static_cast<uint32_t>(m_Vertices.size());
    const Rectf& rect = model.atlasRect;
    for (const float up : {0.0f, 1.0f}) {
        for (const float side : {0.0f, 1.0f}) {
            const Vector3f position =
                plant.root + across * ((side - 0.5f) * plant.width) + Vector3f::yAxis * (up * plant.height);
            ColorRGBAf color = plant.color;
            color.a *= up;
            // With the ground's normal, the lighting does not depend on the quad's direction.
            AddVertex(position, plant.groundNormal, {rect.x + side * rect.width, rect.y + up * rect.height},
                      color);
        }
    }
    for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) m_Triangles.push_back(first + corner);
}

void DetailMeshBuilder::AddObject(const Plant& plant, const DetailModel& model, const Vector3f& across) {
    const Mesh* mesh = model.mesh;
    if (!mesh) return;
    const uint32_t first = static_cast<uint32_t>(m_Vertices.size());
    const Vector3f along{-across.z, 0, across.x};
    const auto turn = [&](const Vector3f& v) { return across * v.x + Vector3f::yAxis * v.y + along * v.z; };
    const AABB& bounds = mesh->GetBounds();
    const float top = std::max(bounds.GetMax().y, Vector3f::epsilon);
    const bool hasNormals = !mesh->GetTangentSpace().empty(), hasUV = !mesh->GetUV().empty();
    const bool hasColors = !mesh->GetColors().empty();
    for (size_t i = 0; i < mesh->GetVertexCount(); ++i) {
        const Vector3f& vertex = mesh->GetVertices()[i];
        const Vector3f scaled = Scale(vertex, {plant.width, plant.height, plant.width});
        // Texture coordinates are clamped, because other textures lie next to this one in the atlas.
        const Vector2f uv = hasUV ? mesh->GetUV()[i] : Vector2f{};
        const float u = std::clamp(uv.x, 0.0f, 1.0f), v = std::clamp(uv.y, 0.0f, 1.0f);
        ColorRGBAf color = plant.color;
        if (hasColors) color = color * ColorRGBAf::FromColorRGBA32(mesh->GetColors()[i]);
        color.a = plant.color.a * std::clamp(vertex.y / top, 0.0f, 1.0f);
        AddVertex(
            plant.root + turn(scaled),
            hasNormals ? turn(mesh->GetTangentSpace()[i].normal) : plant.groundNormal,
            {model.atlasRect.x + u * model.atlasRect.width, model.atlasRect.y + v * model.atlasRect.height},
            color);
    }
    for (const uint32_t index : mesh->GetAllTriangles()) m_Triangles.push_back(first + index);
}

void DetailMeshBuilder::AddVertex(const Vector3f& position, const Vector3f& normal, const Vector2f& uv,
                                  const ColorRGBAf& color) {
    m_Vertices.push_back(position);
    m_Normals.push_back(normal);
    m_UV.push_back(uv);
    m_Colors.push_back(color);
}

Mesh* DetailMeshBuilder::MakeMesh() const {
    if (m_Triangles.empty()) return nullptr;
    Mesh* mesh = NewObject<Mesh>();
    mesh->SetVertices(m_Vertices);
    mesh->SetNormals(m_Normals);
    mesh->SetUV(m_UV);
    mesh->SetColors(m_Colors);
    mesh->SetSubMeshCount(1);
    // No collision triangles are needed.
    mesh->SetIndices(m_Triangles.data(), m_Triangles.size(), 0, {});
    mesh->RecalculateBounds();
    return mesh;
}
