#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Runtime/Dynamics/Kit/VolumeMoments.h"
#include "Runtime/Math/AABB.h"

class btCollisionShape;
struct Ray;

namespace PhysicsKit {

struct GeometryHit;

// Ground given by heights on a regular grid that starts at the origin. Each cell has two triangles that share
// the diagonal from the lowest x and z to the highest. Shapes may share a height field.
class HeightField {
 public:
    // Columns run along x and rows along z; samples are stored row by row. The spacing's x and z are the cell
    // size, its y scales the samples. Returns null for invalid input.
    static std::shared_ptr<const HeightField> Create(int32_t columns, int32_t rows, const Vector3f& spacing,
                                                     std::vector<float> samples);

    int32_t GetColumns() const { return m_Columns; }
    int32_t GetRows() const { return m_Rows; }
    const Vector3f& GetSpacing() const { return m_Spacing; }
    const AABB& GetBounds() const { return m_Bounds; }
    Vector3f GetPoint(int32_t column, int32_t row) const;

    // The moments of the bounding box: a height field encloses no volume.
    VolumeMoments GetMoments() const { return GetBoxMoments(m_Bounds.m_Extent, m_Bounds.m_Center); }
    // Rays hit the ground only from above.
    bool Raycast(const Ray& ray, float distance, GeometryHit& hit) const;
    // How far a box must rise to be above this ground, given that it was above the ground before.
    float GetRise(const HeightField& before, const AABB& box) const;
    // The height field must outlive the shape.
    std::unique_ptr<btCollisionShape> MakeShape() const;

 private:
    HeightField() = default;
    // These take grid coordinates, which may lie slightly outside the grid.
    float GetHeight(float column, float row) const;
    Vector3f GetNormal(float column, float row, uint32_t& triangle) const;

    int32_t m_Columns = 0;
    int32_t m_Rows = 0;
    Vector3f m_Spacing;
    std::vector<float> m_Heights;
    AABB m_Bounds;
};

}  // namespace PhysicsKit
