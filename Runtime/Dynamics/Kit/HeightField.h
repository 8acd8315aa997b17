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

// Ground that is told by its height at the crossings of a grid, with its first corner at the origin. Between
// four crossings lie two triangles that share the diagonal from the lowest x and z to the highest. Any number
// of shapes share it.
class HeightField {
 public:
    // Crossings along x and z; x runs fastest. The spacing is the distance between them, its y the height of
    // a sample of 1. Null for what is no ground.
    static std::shared_ptr<const HeightField> Create(int32_t columns, int32_t rows, const Vector3f& spacing,
                                                     std::vector<float> samples);

    int32_t GetColumns() const { return m_Columns; }
    int32_t GetRows() const { return m_Rows; }
    const Vector3f& GetSpacing() const { return m_Spacing; }
    const AABB& GetBounds() const { return m_Bounds; }
    Vector3f GetPoint(int32_t column, int32_t row) const;

    // Of the box around it: ground does not close around anything.
    VolumeMoments GetMoments() const;
    // Rays only meet the ground from above.
    bool Raycast(const Ray& ray, float distance, GeometryHit& hit) const;
    // The shape looks into the height field, which has to live as long.
    std::unique_ptr<btCollisionShape> MakeShape() const;

 private:
    HeightField() = default;
    // At a place in the grid, which may lie a little outside.
    float GetHeight(float column, float row) const;
    Vector3f GetNormal(float column, float row, uint32_t& triangle) const;

    int32_t m_Columns = 0;
    int32_t m_Rows = 0;
    Vector3f m_Spacing;
    std::vector<float> m_Heights;
    AABB m_Bounds;
};

}  // namespace PhysicsKit
