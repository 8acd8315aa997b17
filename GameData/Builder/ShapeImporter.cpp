#include "GameData/Builder/ShapeImporter.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <vector>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Mesh/Mesh.h"

namespace {

struct Shape {
    void AddVertex(const Vector3f& position, const Vector3f& normal, const Vector2f& uv) {
        positions.push_back(position);
        normals.push_back(normal);
        uvs.push_back(uv);
    }
    // The vertices form a grid, row by row. Each cell becomes two triangles, degenerate ones excepted. Seen
    // from the front, rows run upwards and vertices to the right.
    void AddGridTriangles(uint32_t firstVertex, uint32_t rowCount, uint32_t rowLength) {
        for (uint32_t row = 0; row + 1 < rowCount; ++row) {
            for (uint32_t i = 0; i + 1 < rowLength; ++i) {
                const uint32_t a = firstVertex + row * rowLength + i;
                const uint32_t b = a + rowLength;
                AddTriangle(a, b, b + 1);
                AddTriangle(a, b + 1, a + 1);
            }
        }
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
        const Vector3f &p = positions[a], &q = positions[b], &r = positions[c];
        if (p != q && q != r && r != p) triangles.insert(triangles.end(), {a, b, c});
    }

    std::vector<Vector3f> positions;
    std::vector<Vector3f> normals;
    std::vector<Vector2f> uvs;
    std::vector<uint32_t> triangles;
};

// A flat rectangle; the sides run from its lower left corner as seen from the front.
void AddRectangle(Shape& shape, const Vector3f& corner, const Vector3f& right, const Vector3f& up,
                  uint32_t squares) {
    const Vector3f normal = NormalizeVector3f(Vector3f::Cross(up, right));
    const uint32_t first = static_cast<uint32_t>(shape.positions.size());
    for (uint32_t row = 0; row <= squares; ++row) {
        for (uint32_t i = 0; i <= squares; ++i) {
            const Vector2f uv = {static_cast<float>(i) / static_cast<float>(squares),
                                 static_cast<float>(row) / static_cast<float>(squares)};
            shape.AddVertex(corner + right * uv.x + up * uv.y, normal, uv);
        }
    }
    shape.AddGridTriangles(first, squares + 1, squares + 1);
}

Shape MakeBox(const Vector3f& size) {
    constexpr Vector3f kX = Vector3f::xAxis, kY = Vector3f::yAxis, kZ = Vector3f::zAxis;
    constexpr struct {
        Vector3f right, up;
    } kFaces[] = {{kX, kY}, {-kX, kY}, {kZ, kY}, {-kZ, kY}, {kX, kZ}, {kX, -kZ}};
    Shape shape;
    for (const auto& face : kFaces) {
        const Vector3f right = Scale(face.right, size), up = Scale(face.up, size);
        const Vector3f front = Scale(Vector3f::Cross(face.up, face.right), size);
        AddRectangle(shape, (front - right - up) * 0.5f, right, up, 1);
    }
    return shape;
}

Shape MakePlane(float width, float depth) {
    Shape shape;
    AddRectangle(shape, {-width / 2, 0, -depth / 2}, {width, 0, 0}, {0, 0, depth}, 10);
    return shape;
}

// A point of the profile that is revolved around the y axis.
struct OutlinePoint {
    float radius;
    float height;
    float normalRadius;
    float normalHeight;
};

// The profile runs upwards. The texture is stretched over its whole length.
void AddTurnedOutline(Shape& shape, const std::vector<OutlinePoint>& outline) {
    constexpr uint32_t kSides = 24;
    std::vector<float> lengths = {0};
    for (size_t i = 1; i < outline.size(); ++i)
        lengths.push_back(lengths.back() + std::hypot(outline[i].radius - outline[i - 1].radius,
                                                      outline[i].height - outline[i - 1].height));
    const uint32_t first = static_cast<uint32_t>(shape.positions.size());
    for (size_t row = 0; row < outline.size(); ++row) {
        const OutlinePoint& point = outline[row];
        for (uint32_t side = 0; side <= kSides; ++side) {
            // The last column lies exactly on the first one.
            const float angle = 2 * kPI * static_cast<float>(side % kSides) / kSides;
            const float x = std::sin(angle), z = -std::cos(angle);
            shape.AddVertex({x * point.radius, point.height, z * point.radius},
                            {x * point.normalRadius, point.normalHeight, z * point.normalRadius},
                            {static_cast<float>(side) / kSides, lengths[row] / lengths.back()});
        }
    }
    shape.AddGridTriangles(first, static_cast<uint32_t>(outline.size()), kSides + 1);
}

// With the same height as diameter, a sphere.
Shape MakeCapsule(float radius, float height) {
    constexpr int kRowsOfHalf = 8;
    const float middle = std::max(height / 2 - radius, 0.0f);
    std::vector<OutlinePoint> outline;
    for (int half = 0; half < 2; ++half) {
        // The two hemispheres share their widest circle if there is no cylinder between them.
        for (int row = half == 1 && middle == 0 ? 1 : 0; row <= kRowsOfHalf; ++row) {
            const float angle = kPI / 2 * static_cast<float>(row) / kRowsOfHalf + (half - 1) * kPI / 2;
            const bool isPole = row == (half == 0 ? 0 : kRowsOfHalf);
            const float width = isPole ? 0 : std::cos(angle);
            outline.push_back({radius * width, radius * std::sin(angle) + (half == 0 ? -middle : middle),
                               width, std::sin(angle)});
        }
    }
    Shape shape;
    AddTurnedOutline(shape, outline);
    return shape;
}

Shape MakeCylinder(float radius, float height) {
    const float top = height / 2;
    Shape shape;
    AddTurnedOutline(shape, {{0, -top, 0, -1}, {radius, -top, 0, -1}});
    AddTurnedOutline(shape, {{radius, -top, 1, 0}, {radius, top, 1, 0}});
    AddTurnedOutline(shape, {{radius, top, 0, 1}, {0, top, 0, 1}});
    return shape;
}

// The profile's points, as pairs of radius and height, run upwards. Its corners become hard edges.
Shape MakeTurned(const std::vector<float>& points) {
    Shape shape;
    for (size_t i = 0; i + 3 < points.size(); i += 2) {
        const float radius = points[i], height = points[i + 1];
        const float nextRadius = points[i + 2], nextHeight = points[i + 3];
        const float length = std::hypot(nextRadius - radius, nextHeight - height);
        const float normalRadius = (nextHeight - height) / length;
        const float normalHeight = (radius - nextRadius) / length;
        AddTurnedOutline(shape, {{radius, height, normalRadius, normalHeight},
                                 {nextRadius, nextHeight, normalRadius, normalHeight}});
    }
    return shape;
}

bool IsOutline(const std::vector<float>& points) {
    for (size_t i = 0; i < points.size(); i += 2) {
        if (points[i] < 0) return false;
        if (i > 0 && points[i] == points[i - 2] && points[i + 1] == points[i - 1]) return false;
    }
    return true;
}

void FillMesh(const Shape& shape, Mesh& mesh) {
    mesh.SetVertices(shape.positions);
    mesh.SetNormals(shape.normals);
    mesh.SetUV(shape.uvs);
    mesh.SetTriangles(shape.triangles, 0);
}

}  // namespace

void ImportShape(ImportedFile& file) {
    std::istringstream text(file.contents);
    std::string name;
    text >> name;
    std::vector<float> measures;
    for (float measure; text >> measure;) measures.push_back(measure);

    Mesh& mesh = static_cast<Mesh&>(file.object);
    const size_t count = text.eof() ? measures.size() : 0;
    const bool hasSize = std::all_of(measures.begin(), measures.end(), [](float each) { return each > 0; });
    if (name == "box" && count == 3 && hasSize) {
        FillMesh(MakeBox({measures[0], measures[1], measures[2]}), mesh);
    } else if (name == "plane" && count == 2 && hasSize) {
        FillMesh(MakePlane(measures[0], measures[1]), mesh);
    } else if (name == "sphere" && count == 1 && hasSize) {
        FillMesh(MakeCapsule(measures[0], 2 * measures[0]), mesh);
    } else if (name == "cylinder" && count == 2 && hasSize) {
        FillMesh(MakeCylinder(measures[0], measures[1]), mesh);
    } else if (name == "capsule" && count == 2 && hasSize) {
        FillMesh(MakeCapsule(measures[0], measures[1]), mesh);
    } else if (name == "turned" && count >= 4 && count % 2 == 0 && IsOutline(measures)) {
        FillMesh(MakeTurned(measures), mesh);
    } else {
        file.input.AddError(file.place, "unknown shape or wrong number of dimensions: " + file.contents);
    }
}
