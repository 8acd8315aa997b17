#include "Runtime/Math/AABB.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Frustum.h"
#include "Runtime/Math/Intersection.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Math/Sphere.h"
#include "Tests/Math/Near.h"

namespace {

constexpr AABB kBox{{1, 2, 3}, {1, 1, 2}};  // from (0, 1, 1) to (2, 3, 5)
constexpr AABB kUnitBox{{0, 0, 0}, {1, 1, 1}};

testing::AssertionResult IsNear(const AABB& a, const AABB& b) {
    return IsNear(a.m_Center, b.m_Center) ? IsNear(a.m_Extent, b.m_Extent) : IsNear(a.m_Center, b.m_Center);
}

}  // namespace

TEST(AABB, DistanceAndClosestPoint) {
    const struct {
        Vector3f point, closest;
        float sqrDistance;
    } cases[] = {
        {{1, 2, 4}, {1, 2, 4}, 0},  {{2, 3, 5}, {2, 3, 5}, 0},  {{2.5f, 2, 3}, {2, 2, 3}, 0.25f},
        {{-1, 0, 7}, {0, 1, 5}, 6}, {{1, -1, 3}, {1, 1, 3}, 4},
    };
    for (const auto& c : cases) {
        Vector3f closest;
        float sqrDistance;
        AABB::SqrDistanceAndClosestPoint(c.point, kBox, closest, sqrDistance);
        EXPECT_EQ(closest, c.closest);
        EXPECT_EQ(sqrDistance, c.sqrDistance);
        EXPECT_EQ(kBox.IsInside(c.point), c.sqrDistance == 0);
    }
}

TEST(AABB, FacesBelongToTheBoxButTouchingIsNoIntersection) {
    const AABB neighbour{{2, 0, 0}, {1, 1, 1}};
    EXPECT_FALSE(IntersectAABBAABB(kUnitBox, neighbour));
    EXPECT_TRUE(IntersectAABBAABB(kUnitBox, {{1.99f, 0, 0}, {1, 1, 1}}));
    EXPECT_FALSE(IntersectSphereAABB({{3, 0, 0}, 2}, kUnitBox));
    EXPECT_TRUE(IntersectSphereAABB({{3, 0, 0}, 2.01f}, kUnitBox));
    EXPECT_TRUE(kUnitBox.IsContainedIn(kUnitBox));
    EXPECT_TRUE((AABB{{0.5f, 0, 0}, {0.5f, 1, 1}}).IsContainedIn(kUnitBox));
    EXPECT_FALSE(kUnitBox.IsContainedIn({{0.1f, 0, 0}, {1, 1, 1}}));
}

TEST(AABB, GrowsPointByPoint) {
    MinMaxAABB bounds;
    bounds.Encapsulate({1, 2, 3});
    EXPECT_EQ(bounds.ToAABB(), (AABB{{1, 2, 3}, {0, 0, 0}}));
    bounds.Encapsulate({-1, 2, 5});
    EXPECT_EQ(bounds.ToAABB(), (AABB{{0, 2, 4}, {1, 0, 1}}));
}

TEST(AABB, RotatedBoxesStayTight) {
    const Quaternionf eighthAboutY = QuaternionFromAxisAngle(Vector3f::yAxis, kPI / 4);
    Matrix4x4f m;
    m.SetTR({5, 0, 0}, eighthAboutY);
    AABB out;
    TransformAABBByMatrix(kUnitBox, m, kNoScale, out);
    EXPECT_TRUE(IsNear(out, {{5, 0, 0}, {1.4142135f, 1, 1.4142135f}}));
    TransformAABB(kUnitBox, eighthAboutY, {5, 0, 0}, out);
    EXPECT_TRUE(IsNear(out, {{5, 0, 0}, {1.4142135f, 1, 1.4142135f}}));

    // With scale the matrix is not told to be a rotation, and mirrored boxes keep a positive extent.
    m.SetTRS({5, 0, 0}, eighthAboutY, {-2, 1, 2});
    TransformAABBByMatrix(kUnitBox, m, kNonUniformScale | kNegativeScale, out);
    EXPECT_TRUE(IsNear(out, {{5, 0, 0}, {2.828427f, 1, 2.828427f}}));

    const Quaternionf quarterAboutY = QuaternionFromAxisAngle(Vector3f::yAxis, kPI / 2);
    TransformAABB(kBox, quarterAboutY, {5, 0, 0}, out);
    EXPECT_TRUE(IsNear(out, {{8, 2, -1}, {2, 1, 1}}));
    InverseTransformAABB(out, quarterAboutY, {5, 0, 0}, out);
    EXPECT_TRUE(IsNear(out, kBox));
}

TEST(Ray, EntersAndLeavesTheBox) {
    const struct {
        const char* what;
        Ray ray;
        bool hits;
        float tEnter, tExit;
    } cases[] = {
        {"from the front", {{0, 0, -5}, {0, 0, 2}}, true, 2, 3},
        {"from inside", {{0, 0, 0}, {0, 0, 1}}, true, -1, 1},
        {"box behind", {{0, 0, 5}, {0, 0, 1}}, false, 7, 7},
        {"beside", {{2, 0, -5}, {0, 0, 1}}, false, 7, 7},
        {"along a face", {{1, 0, -5}, {0, 0, 1}}, true, 4, 6},
        {"past a corner", {{-3, 0, 0}, {1, 1, 0}}, false, 7, 7},
        {"across a corner", {{-1.5f, 0, 0}, {1, 1, 0}}, true, 0.5f, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        float tEnter = 7, tExit = 7;
        EXPECT_EQ(IntersectRayAABB(c.ray, kUnitBox, tEnter, tExit), c.hits);
        EXPECT_FLOAT_EQ(tEnter, c.tEnter);
        EXPECT_FLOAT_EQ(tExit, c.tExit);
    }
}

TEST(Frustum, PlanesPointIntoTheView) {
    Plane planes[kPlaneFrustumNum];
    ExtractProjectionPlanes(Matrix4x4f::identity, planes);
    EXPECT_EQ(planes[kPlaneFrustumLeft].normal, Vector3f::xAxis);
    EXPECT_EQ(planes[kPlaneFrustumLeft].distance, 1);

    Matrix4x4f perspective;
    perspective.SetPerspective(90, 1, 1, 10);
    ExtractProjectionPlanes(perspective, planes);
    const struct {
        Vector3f center;
        int outsideOf;
    } cases[] = {
        {{0, 0, -5}, -1},
        {{-6.2f, 0, -5}, -1},  // straddles the left side
        {{-8, 0, -5}, kPlaneFrustumLeft},
        {{8, 0, -5}, kPlaneFrustumRight},
        {{0, -8, -5}, kPlaneFrustumBottom},
        {{0, 8, -5}, kPlaneFrustumTop},
        {{0, 0, 1}, kPlaneFrustumNear},
        {{0, 0, -12}, kPlaneFrustumFar},
    };
    for (const auto& c : cases) {
        const AABB box{c.center, {1, 1, 1}};
        uint32_t outMask = 1;
        EXPECT_EQ(IntersectAABBPlanes(box, planes, 0x3f, outMask), c.outsideOf < 0);
        EXPECT_EQ(outMask, 0u);
        if (c.outsideOf < 0) continue;
        EXPECT_FALSE(IntersectAABBPlanes(box, planes, 1u << c.outsideOf, outMask));
        if (c.outsideOf == kPlaneFrustumNear) continue;  // behind the eye lies outside the sides too
        EXPECT_TRUE(IntersectAABBPlanes(box, planes, 0x3f & ~(1u << c.outsideOf), outMask));
    }
    uint32_t outMask;
    EXPECT_TRUE(IntersectAABBPlanes(kUnitBox, nullptr, 0, outMask));
}
