#include "Runtime/Dynamics/Kit/HeightField.h"

#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <BulletCollision/CollisionShapes/btTriangleCallback.h>
#include <LinearMath/btAabbUtil2.h>

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/RaycastGeometry.h"

namespace PhysicsKit {

std::shared_ptr<const HeightField> HeightField::Create(int32_t columns, int32_t rows, const Vector3f& spacing,
                                                       std::vector<float> samples) {
    if (columns < 2 || rows < 2 || samples.size() != static_cast<size_t>(columns) * static_cast<size_t>(rows))
        return nullptr;
    std::shared_ptr<HeightField> field(new HeightField);
    field->m_Columns = columns;
    field->m_Rows = rows;
    field->m_Spacing = spacing;
    field->m_Heights = std::move(samples);
    for (float& height : field->m_Heights) height *= spacing.y;
    const auto [lowest, highest] = std::ranges::minmax(field->m_Heights);
    const Vector3f end{spacing.x * static_cast<float>(columns - 1), highest,
                       spacing.z * static_cast<float>(rows - 1)};
    const bool isGround = spacing.x > 0 && spacing.z > 0 && IsFinite(end) &&
                          std::ranges::all_of(field->m_Heights, [](float h) { return std::isfinite(h); });
    if (!isGround) return nullptr;
    field->m_Bounds = MinMaxAABB{{0, lowest, 0}, end}.ToAABB();
    return field;
}

Vector3f HeightField::GetPoint(int32_t column, int32_t row) const {
    return {
        static_cast<float>(column) * m_Spacing.x,
        m_Heights[static_cast<size_t>(row) * static_cast<size_t>(m_Columns) + static_cast<size_t>(column)],
        static_cast<float>(row) * m_Spacing.z};
}

// ---- Rays

// The index of the grid cell that contains the position, clamped to the grid; 0 for NaN.
static int32_t GetSquare(float position, int32_t crossings) {
    const float last = static_cast<float>(crossings - 2);
    return static_cast<int32_t>(std::min(std::max(0.0f, std::floor(position)), last));
}

namespace {
struct SquarePosition {
    SquarePosition(float position, int32_t crossings)
        : first(GetSquare(position, crossings)), part(position - static_cast<float>(first)) {}
    int32_t first;
    float part;
};
}  // namespace

float HeightField::GetHeight(float column, float row) const {
    const SquarePosition x(column, m_Columns), z(row, m_Rows);
    const float low = GetPoint(x.first, z.first).y, high = GetPoint(x.first + 1, z.first + 1).y;
    if (x.part > z.part) {
        const float corner = GetPoint(x.first + 1, z.first).y;
        return low + x.part * (corner - low) + z.part * (high - corner);
    }
    const float corner = GetPoint(x.first, z.first + 1).y;
    return low + z.part * (corner - low) + x.part * (high - corner);
}

Vector3f HeightField::GetNormal(float column, float row, uint32_t& triangle) const {
    const SquarePosition x(column, m_Columns), z(row, m_Rows);
    const bool isFirst = x.part > z.part;
    const int32_t square = z.first * (m_Columns - 1) + x.first;
    triangle = static_cast<uint32_t>(2 * square + (isFirst ? 0 : 1));
    const Vector3f low = GetPoint(x.first, z.first), high = GetPoint(x.first + 1, z.first + 1);
    const Vector3f corner = isFirst ? GetPoint(x.first + 1, z.first) : GetPoint(x.first, z.first + 1);
    const Vector3f normal = NormalizeVector3fSafe(Vector3f::Cross(high - low, corner - low));
    return normal.y < 0 ? -normal : normal;
}

// The distance at which a ray next crosses a whole-numbered coordinate.
static float GetNextCrossing(float origin, float direction, float passed) {
    if (direction == 0) return Vector3f::infinity;
    const float position = origin + direction * passed;
    const float line = direction > 0 ? std::floor(position) + 1 : std::ceil(position) - 1;
    return (line - origin) / direction;
}

// Within a triangle the ray's height above the ground is linear. So the ray is followed from edge to edge
// until it is below the ground; it cannot slip between two triangles.
bool HeightField::Raycast(const Ray& ray, float distance, GeometryHit& hit) const {
    const float x = ray.origin.x / m_Spacing.x, z = ray.origin.z / m_Spacing.z;
    const float alongX = ray.direction.x / m_Spacing.x, alongZ = ray.direction.z / m_Spacing.z;
    float passed = 0, end = distance;
    const auto clip = [&](float origin, float direction, int32_t crossings) {
        const float last = static_cast<float>(crossings - 1);
        if (direction == 0) {
            if (origin < 0 || origin > last) end = -1;
            return;
        }
        const float a = -origin / direction, b = (last - origin) / direction;
        passed = std::max(passed, std::min(a, b));
        end = std::min(end, std::max(a, b));
    };
    clip(x, alongX, m_Columns);
    clip(z, alongZ, m_Rows);

    const auto getHeightAbove = [&](float at) {
        return ray.origin.y + ray.direction.y * at - GetHeight(x + alongX * at, z + alongZ * at);
    };
    // Rounding must not keep the ray at one edge.
    constexpr float kEpsilon = 0.0001f;  // cells
    const float minStep = kEpsilon / std::max({std::abs(alongX), std::abs(alongZ), kEpsilon});
    float above = getHeightAbove(passed);
    while (passed < end) {
        const float crossing =
            std::min({GetNextCrossing(x, alongX, passed), GetNextCrossing(z, alongZ, passed),
                      GetNextCrossing(x - z, alongX - alongZ, passed)});
        const float next = std::min(std::max(crossing, passed + minStep), end);
        const float nextAbove = getHeightAbove(next);
        if (above >= 0 && nextAbove < 0) {
            hit.distance = passed + (next - passed) * above / (above - nextAbove);
            const float middle = (passed + next) / 2;
            hit.normal = GetNormal(x + alongX * middle, z + alongZ * middle, hit.triangle);
            return true;
        }
        passed = next;
        above = nextAbove;
    }
    return false;
}

// ---- Changes

// The ends of a range and the grid lines between them.
static std::vector<float> GetCrossings(float first, float last, float spacing) {
    std::vector<float> crossings{first};
    for (float line = std::floor(first / spacing) + 1; line * spacing < last; ++line)
        crossings.push_back(line * spacing);
    crossings.push_back(last);
    return crossings;
}

float HeightField::GetRise(const HeightField& before, const AABB& box) const {
    const auto getHeight = [](const HeightField& field, float x, float z) {
        return field.GetHeight(x / field.m_Spacing.x, z / field.m_Spacing.z);
    };
    const Vector3f low = Vector3f::Max(box.GetMin(), m_Bounds.GetMin());
    const Vector3f high = Vector3f::Min(box.GetMax(), m_Bounds.GetMax());
    if (!(low.x <= high.x && low.z <= high.z)) return 0;
    if (box.m_Center.y < getHeight(before, (low.x + high.x) / 2, (low.z + high.z) / 2)) return 0;

    float rise = 0;
    const float bottom = box.GetMin().y;
    for (const float z : GetCrossings(low.z, high.z, m_Spacing.z)) {
        for (const float x : GetCrossings(low.x, high.x, m_Spacing.x)) {
            // On a slope, part of the box is in the ground.
            const float free = std::max(getHeight(before, x, z), bottom);
            rise = std::max(rise, getHeight(*this, x, z) - free);
        }
    }
    return rise;
}

// ---- Collisions

namespace {

class HeightFieldShape final : public btConcaveShape {
 public:
    explicit HeightFieldShape(const HeightField& field) : m_Field(field) {
        // One of the types for which Bullet asks the shape for its triangles.
        m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE;
    }

    void getAabb(const btTransform& transform, btVector3& min, btVector3& max) const override {
        const AABB& bounds = m_Field.GetBounds();
        btTransformAabb(ToBullet(bounds.GetMin()), ToBullet(bounds.GetMax()), getMargin(), transform, min,
                        max);
    }

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min,
                             const btVector3& max) const override {
        const Vector3f& spacing = m_Field.GetSpacing();
        const int32_t columns = m_Field.GetColumns(), rows = m_Field.GetRows();
        const int32_t firstColumn = GetSquare(min.x() / spacing.x, columns);
        const int32_t lastColumn = GetSquare(max.x() / spacing.x, columns);
        const int32_t firstRow = GetSquare(min.z() / spacing.z, rows);
        const int32_t lastRow = GetSquare(max.z() / spacing.z, rows);
        // A shape that covers a whole landscape meets a coarser grid: millions of triangles would take
        // minutes.
        constexpr int32_t kMaxSquares = 128 * 128;
        int32_t size = 1;
        while (((lastColumn - firstColumn) / size + 1) * ((lastRow - firstRow) / size + 1) > kMaxSquares)
            size *= 2;
        for (int32_t row = firstRow / size * size; row <= lastRow; row += size)
            for (int32_t column = firstColumn / size * size; column <= lastColumn; column += size)
                ProcessSquare(*callback, column, row, size, min.y(), max.y());
    }

    void setLocalScaling(const btVector3&) override {}
    const btVector3& getLocalScaling() const override { return m_Scaling; }
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
    const char* getName() const override { return "HeightField"; }

 private:
    // The size is in cells.
    void ProcessSquare(btTriangleCallback& callback, int32_t column, int32_t row, int32_t size, float bottom,
                       float top) const {
        const int32_t endColumn = std::min(column + size, m_Field.GetColumns() - 1);
        const int32_t endRow = std::min(row + size, m_Field.GetRows() - 1);
        const btVector3 corners[] = {
            ToBullet(m_Field.GetPoint(column, row)), ToBullet(m_Field.GetPoint(endColumn, row)),
            ToBullet(m_Field.GetPoint(column, endRow)), ToBullet(m_Field.GetPoint(endColumn, endRow))};
        const auto [lowest, highest] =
            std::minmax({corners[0].y(), corners[1].y(), corners[2].y(), corners[3].y()});
        if (lowest > top || highest < bottom) return;
        const int square = row * (m_Field.GetColumns() - 1) + column;
        btVector3 first[] = {corners[0], corners[3], corners[1]};
        btVector3 second[] = {corners[0], corners[2], corners[3]};
        callback.processTriangle(first, 0, 2 * square);
        callback.processTriangle(second, 0, 2 * square + 1);
    }

    const HeightField& m_Field;
    const btVector3 m_Scaling{1, 1, 1};
};

}  // namespace

std::unique_ptr<btCollisionShape> HeightField::MakeShape() const {
    return std::make_unique<HeightFieldShape>(*this);
}

}  // namespace PhysicsKit
