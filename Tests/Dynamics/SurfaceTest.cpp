#include "Runtime/Dynamics/Kit/Contacts/TouchReports.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

// How things lie, slide and roll on what has several parts: blocks, slabs and the triangles of meshes.
class SurfaceTest : public KitTest {};

// The far end of the ridge lies deeper below the plane of the plank than what the plank touches.
TEST_F(SurfaceTest, APlankOnALongRidgeTouchesItOnlyWhereItLies) {
    const std::vector<Vector3f> points{{-10, 0, 0}, {10, 0, 0}, {-10, -1, -1}, {10, -1, -1}, {0, -1, 1}};
    AddFixed(MeshGeometry{MakeTriangleMesh(points, {0, 1, 3, 0, 3, 2, 0, 4, 1})});
    Body& plank = AddBody(BoxGeometry{{0.5f, 0.05f, 0.2f}}, {});
    plank.SetPose({{0, 0.04f, 0}, EulerToQuaternion({0, 0, -0.002f})});
    plank.SetContactEvents(kContactStarted);
    scene.Simulate(0.02f);
    ASSERT_FALSE(scene.GetReports().GetContactReports().empty());
    for (const ContactPoint& contact : scene.GetReports().GetContactReports()[0].points)
        EXPECT_LT(std::abs(contact.point.x), 0.6f);
}

// A square at y = 0, centred on the origin. Every third corner of every third row is the tip of a spike.
static Geometry MakeGrid(uint32_t cells, float spacing, float spikeHeight = 0) {
    std::vector<Vector3f> points;
    std::vector<uint32_t> triangles;
    const uint32_t side = cells + 1;
    const auto getCoordinate = [&](uint32_t i) {
        return (static_cast<float>(i) - static_cast<float>(cells) / 2) * spacing;
    };
    for (uint32_t i = 0; i < side * side; ++i) {
        const float height = i % side % 3 == 0 && i / side % 3 == 0 ? spikeHeight : 0;
        points.push_back({getCoordinate(i % side), height, getCoordinate(i / side)});
        if (i % side < cells && i / side < cells)
            triangles.insert(triangles.end(), {i, i + side, i + side + 1, i, i + side + 1, i + 1});
    }
    return MeshGeometry{MakeTriangleMesh(points, triangles)};
}

TEST_F(SurfaceTest, BallsRollOntoARampWithoutAJump) {
    AddFixed(BoxGeometry{{1, 0.1f, 5}}, {{0, -0.1f, -5}});
    constexpr float kSlope = 0.2f, kSpeed = 4;
    const Vector3f up{0, std::cos(kSlope), -std::sin(kSlope)}, along{0, std::sin(kSlope), std::cos(kSlope)};
    AddFixed(BoxGeometry{{1, 0.1f, 5}},
             {along * 5 - up * 0.1f, QuaternionFromAxisAngle(Vector3f::xAxis, -kSlope)});
    // The steps meet the ramp's foot at different places.
    for (int i = 0; i < 8; ++i) {
        Body& ball = AddBody(SphereGeometry{0.1f}, {0, 0.1f, -0.5f - 0.01f * static_cast<float>(i)});
        ball.SetContactEvents(kContactPersists);
        ball.SetMaxAngularVelocity(100);
        ball.SetVelocity({0, 0, kSpeed});
        ball.SetAngularVelocity({kSpeed / 0.1f, 0, 0});
        for (int step = 0; step < 15; ++step) {
            scene.Simulate(0.02f);
            EXPECT_LT(Dot(ball.GetVelocity(), up), 0.1f) << i;
            for (const ContactReport& report : scene.GetReports().GetContactReports())
                for (const ContactPoint& contact : report.points)
                    EXPECT_LT(Magnitude(contact.point - ball.GetPose().position), 0.18f) << i;
        }
        EXPECT_GT(Dot(ball.GetVelocity(), along), 0.85f * kSpeed) << i;
        ball.LeaveScene();
    }
}

// A strip of a mesh: each pair of points is joined to the next one.
static Geometry MakeStrip(const std::vector<Vector3f>& points) {
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i + 2 < points.size(); i += 2)
        triangles.insert(triangles.end(), {i, i + 2, i + 3, i, i + 3, i + 1});
    return MeshGeometry{MakeTriangleMesh(points, triangles)};
}

TEST_F(SurfaceTest, FacetsOfAPipeStopNothing) {
    scene.defaultSurface = {};
    constexpr float kRadius = 4, kFacet = kPI / 48, kSize = 0.2f;
    std::vector<Vector3f> points{{-3, 0, -20}, {3, 0, -20}};
    for (int i = 0; i <= 24; ++i) {
        const float angle = static_cast<float>(i) * kFacet;
        for (const float x : {-3.0f, 3.0f})
            points.push_back({x, kRadius * (1 - std::cos(angle)), kRadius * std::sin(angle)});
    }
    AddFixed(MakeStrip(points));
    for (const Geometry& geometry :
         {Geometry(BoxGeometry{{kSize, kSize, kSize}}), Geometry(SphereGeometry{kSize})}) {
        for (float speed = 4; speed < 12; speed += 0.2f) {
            Body& body = AddBody(geometry, {0, kSize, -3});
            Vector3f last{0, 0, speed};
            body.SetVelocity(last);
            // A facet turns it aside by less than 4 degrees.
            for (int step = 0; step < 50 && body.GetPose().position.y < 3; ++step) {
                scene.Simulate(0.02f);
                EXPECT_LT(Magnitude(body.GetVelocity() - last), 0.25f * speed)
                    << geometry.index() << ": " << speed;
                last = body.GetVelocity();
            }
            body.LeaveScene();
        }
    }
}

TEST_F(SurfaceTest, BoardsSlideAlongTheEdgeOfARail) {
    scene.defaultSurface = {};
    // The two sides of a roof.
    for (const float side : {-1.0f, 1.0f}) {
        std::vector<Vector3f> points;
        for (int i = 0; i < 20; ++i) {
            const float z = 0.75f * static_cast<float>(i);
            points.insert(points.end(), {{0, 0, z}, {side, -1, z}});
        }
        AddFixed(MakeStrip(points));
    }
    for (const float speed : {3.0f, 8.0f}) {
        Body& board = AddBody(BoxGeometry{{0.1f, 0.01f, 0.4f}}, {0, 0.01f, 0.6f});
        board.SetRotationFrozen(true);
        board.SetVelocity({0, 0, speed});
        Simulate(1);
        EXPECT_NEAR(board.GetPose().position.z, 0.6f + speed, 0.1f);
        board.LeaveScene();
    }
}

TEST_F(SurfaceTest, BallsRollStraightOverASmoothMesh) {
    for (const uint32_t cells : {60u, 400u}) {
        Actor& ground = AddFixed(MakeGrid(cells, 30 / static_cast<float>(cells)));
        Body& ball = AddBody(SphereGeometry{0.5f}, {-14, 0.5f, 0.1f});
        ball.SetVelocity({4, 0, 0});
        ball.SetMaxAngularVelocity(8);
        ball.SetAngularVelocity({0, 0, -8});
        Simulate(5);
        EXPECT_TRUE(IsNear(ball.GetPose().position, {6, 0.5f, 0.1f}, 0.15f)) << cells;
        ball.LeaveScene();
        ground.LeaveScene();
    }
}

// They touch edges from which the ground goes on, and are deep in both sides of a ridge.
TEST_F(SurfaceTest, WhatFallsOnASpikeStaysAboveTheGround) {
    AddFixed(MakeGrid(60, 0.5f, 1.2f));
    for (const Geometry& geometry : {Geometry(SphereGeometry{0.125f}), Geometry(SphereGeometry{0.35f}),
                                     Geometry(BoxGeometry{{0.125f, 0.125f, 0.125f}})}) {
        for (const float aside : {0.0f, 0.01f, 0.05f}) {
            Body& body = AddBody(geometry, {aside, 2, aside / 2});
            Simulate(3);
            EXPECT_GT(body.GetPose().position.y, 0) << geometry.index() << ": " << aside;
            body.LeaveScene();
        }
    }
    for (int i = 0; i < 100; ++i) {
        const float turn = static_cast<float>(i), x = 0.06f * static_cast<float>(i % 10) - 0.3f,
                    z = 0.06f * static_cast<float>(i / 10) - 0.3f;
        Body& cube = AddBody(BoxGeometry{{0.125f, 0.125f, 0.125f}}, {});
        cube.SetPose({{x, 2, z}, EulerToQuaternion({turn, 2 * turn, 3 * turn})});
        Simulate(2);
        EXPECT_GT(cube.GetPose().position.y, 0) << x << ", " << z;
        cube.LeaveScene();
    }
}

TEST_F(SurfaceTest, AFlatMeshActsAsOneSurface) {
    AddFixed(MakeGrid(60, 0.3f));
    const Geometry cube = BoxGeometry{{0.5f, 0.5f, 0.5f}}, capsule = CapsuleGeometry{0.5f, 1};
    Body& slider = AddBody(cube, {-4, 0.5f, 0.1f});
    slider.SetVelocity({9, 0, 0});
    Simulate(2);
    EXPECT_TRUE(IsNear(slider.GetPose().position, {-4 + 9 * 9 / (2 * 0.6f * 9.81f), 0.5f, 0.1f}, 0.15f));
    slider.LeaveScene();

    for (const float overhang : {0.3f, 0.4f, 0.6f}) {
        Body& crate = AddBody(cube, {8.5f + overhang, 1.3f, 0.1f});
        Simulate(3);
        EXPECT_EQ(crate.GetPose().position.y > 0.45f, overhang < 0.5f) << overhang;
        crate.LeaveScene();
    }

    scene.SetGravity({});
    scene.defaultSurface.bounciness = 0.8f;
    const Quaternionf lying = QuaternionFromAxisAngle({0.6f, 0, 0.8f}, kPI / 2);
    for (const auto& [geometry, rotation] : {std::pair{cube, Quaternionf::identity}, {capsule, lying}}) {
        for (const float speed : {3.0f, 7.0f, 12.0f, 18.0f}) {
            Body& body = AddBody(geometry, {});
            body.SetPose({{0.13f, 1.57f, 0.21f}, rotation});
            body.SetVelocity({0, -speed, 0});
            Simulate(0.6f);
            EXPECT_TRUE(IsNear(body.GetVelocity(), {0, 0.8f * speed, 0}, 0.02f * speed)) << speed;
            body.LeaveScene();
        }
    }
}

TEST_F(SurfaceTest, WhatLandsFastOnAMeshMeetsNoSeam) {
    scene.defaultSurface = {};
    scene.SetGravity({});
    AddFixed(MakeGrid(60, 1.33f));
    std::vector<Body*> crates;
    for (int i = 0; i < 40; ++i) {
        const float place = static_cast<float>(i);
        crates.push_back(&AddBody(BoxGeometry{{0.25f, 0.25f, 0.25f}},
                                  {1.83f * place - 36, 9 + 0.18f * place, 0.37f * place - 20}));
        crates.back()->SetVelocity({0, -30, 15});
    }
    Simulate(0.8f);
    for (Body* crate : crates)
        EXPECT_TRUE(IsNear(crate->GetVelocity(), {0, 0, 15}, 0.3f)) << crate->GetPose().position.x;
}

// One or more boxes, with all their sides.
static Geometry MakeMeshBox(const Vector3f& halfExtents, const std::vector<Vector3f>& centers = {{}}) {
    std::vector<Vector3f> corners;
    std::vector<uint32_t> triangles;
    for (const Vector3f& center : centers) {
        const auto first = static_cast<uint32_t>(corners.size());
        for (const uint32_t corner : {0, 1, 5, 0, 5, 4, 2, 6, 7, 2, 7, 3, 0, 2, 3, 0, 3, 1,
                                      4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5})
            triangles.push_back(first + corner);
        for (int i = 0; i < 8; ++i)
            corners.push_back(center + Scale(halfExtents, {i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f,
                                                           i & 4 ? 1.0f : -1.0f}));
    }
    return MeshGeometry{MakeTriangleMesh(corners, triangles)};
}

TEST_F(SurfaceTest, FlushSlabsActAsOneSurface) {
    scene.defaultSurface = {};
    constexpr int kSlabs = 20;
    constexpr Vector3f kHalfSlab{1, 0.5f, 4};
    constexpr float kBoxes = 0, kMeshes = 20;
    for (int i = 0; i < kSlabs; ++i) {
        AddFixed(BoxGeometry{kHalfSlab}, {{2 * static_cast<float>(i), -0.5f, kBoxes}});
        AddFixed(MakeMeshBox(kHalfSlab), {{2 * static_cast<float>(i), -0.5f, kMeshes}});
    }
    const auto slide = [&](const Geometry& geometry, float speed, float lane) {
        SCOPED_TRACE(testing::Message() << geometry.index() << " at " << speed << " m/s in lane " << lane);
        Body& body = AddBody(geometry, {0, 0.5f, lane + 0.1f});
        body.SetContactEvents(kContactStarted);
        body.SetVelocity({speed, 0, 0});
        size_t touched = 0;
        for (float x = 0; x < 29.99f; x += speed * 0.02f) {
            scene.Simulate(0.02f);
            touched += scene.GetReports().GetContactReports().size();
        }
        EXPECT_TRUE(IsNear(body.GetPose().position, {30, 0.49f, lane + 0.1f}, 0.1f));
        EXPECT_EQ(touched, 16u);
        body.LeaveScene();
    };
    const Geometry cube = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    for (const float speed : {1.0f, 3.0f, 12.0f}) {
        for (const Geometry& geometry : {cube, Geometry(SphereGeometry{0.5f}),
                                         Geometry(CapsuleGeometry{0.5f, 0}), MakeMeshBox({0.5f, 0.5f, 0.5f})})
            slide(geometry, speed, kBoxes);
        slide(cube, speed, kMeshes);
    }
    // Nothing catches the corners of an opening that it fits.
    AddFixed(cube, {{10, 0.5f, 1}});
    AddFixed(MakeMeshBox({0.5f, 0.5f, 0.5f}), {{10, 0.5f, -1}});
    for (const float speed : {1.0f, 3.0f, 12.0f}) {
        Body& body = AddBody(cube, {8, 0.5f, 0});
        body.SetVelocity({speed, 0, 0});
        Simulate(4 / speed);
        EXPECT_TRUE(IsNear(body.GetPose().position, {12, 0.49f, 0}, 0.1f)) << speed;
        body.LeaveScene();
    }
    // Nor does the tip of a rock that ends right below the floor.
    const auto rock = MakeTriangleMesh(
        {{-0.5f, -1, -0.5f}, {0.5f, -1, -0.5f}, {0.5f, -1, 0.5f}, {-0.5f, -1, 0.5f}, {0, -0.005f, 0}},
        {0, 4, 1, 1, 4, 2, 2, 4, 3, 3, 4, 0});
    AddFixed(MeshGeometry{rock}, {{16, 0, 0}});
    Body& slider = AddBody(cube, {14, 0.5f, 0});
    slider.SetVelocity({3, 0, 0});
    Simulate(2);
    EXPECT_TRUE(IsNear(slider.GetPose().position, {20, 0.49f, 0}, 0.1f));
    slider.LeaveScene();
    // Nor does the far edge of a gap that a loose slab fills.
    AddFixed(BoxGeometry{{10, 0.5f, 4}}, {{0, -1, -20}});
    for (const float x : {-5.5f, 5.5f}) AddFixed(BoxGeometry{{4.5f, 0.25f, 4}}, {{x, -0.25f, -20}});
    AddBody(BoxGeometry{{1, 0.25f, 4}}, {0, -0.25f, -20}, 1000);
    for (const Geometry& geometry : {cube, MakeMeshBox({0.5f, 0.5f, 0.5f})}) {
        Body& passing = AddBody(geometry, {-3, 0.5f, -20});
        Simulate(1);
        passing.SetVelocity({2, 0, 0});
        Simulate(3);
        EXPECT_TRUE(IsNear(passing.GetPose().position, {3, 0.49f, -20}, 0.1f)) << geometry.index();
        passing.LeaveScene();
    }
    // Nor do narrow gaps between slabs throw what is round.
    constexpr float kGaps = 40;
    for (int i = 0; i < 10; ++i)
        AddFixed(MakeMeshBox(kHalfSlab), {{2.05f * static_cast<float>(i), -0.5f, kGaps}});
    for (float start = 0; start < 0.2f; start += 0.03f) {
        Body& ball = AddBody(SphereGeometry{0.3f}, {start, 0.29f, kGaps});
        ball.SetVelocity({10, 0, 0});
        for (int step = 0; step < 80; ++step) {
            scene.Simulate(0.02f);
            EXPECT_LT(ball.GetPose().position.y, 0.33f) << start;
        }
        ball.LeaveScene();
    }
    // A kerb of a few millimetres still stops what has corners.
    AddFixed(BoxGeometry{{1, 0.5f, 4}}, {{10, -0.47f, 0}});
    Body& crate = AddBody(cube, {5, 0.5f, 0});
    crate.SetVelocity({2, 0, 0});
    Simulate(3);
    EXPECT_LT(crate.GetPose().position.x, 8.6f);
    AddFixed(BoxGeometry{{0.1f, 0.0025f, 0.5f}}, {{7.1f, 0.0025f, 3}});
    for (const float speed : {0.5f, 1.0f, 2.0f}) {
        Body& card = AddBody(BoxGeometry{{0.045f, 0.001f, 0.03f}}, {6.5f, 0.001f, 3});
        card.SetVelocity({speed, 0, 0});
        Simulate(2);
        EXPECT_LT(card.GetPose().position.x, 7) << speed;
        card.LeaveScene();
    }

    scene.SetGravity({});
    for (int i = 0; i < 20; ++i) {
        Body& body = AddBody(cube, {});
        body.SetPose({{20 + 0.1f * static_cast<float>(i), 1.5f, 0},
                      QuaternionFromAxisAngle(Vector3f::zAxis, -kPI / 18)});
        body.SetVelocity({10, -1.8f, 0});
        Simulate(1);
        EXPECT_GT(body.GetVelocity().x, 8) << i;
        body.LeaveScene();
    }
    scene.defaultSurface.bounciness = 1;
    for (int i = 0; i < 10; ++i) {
        Body& ball = AddBody(SphereGeometry{0.3f}, {20 + 0.21f * static_cast<float>(i), 3, 0});
        ball.SetVelocity({2, -10, 1});
        Simulate(0.5f);
        EXPECT_TRUE(IsNear(ball.GetVelocity(), {2, 10, 1}, 0.01f)) << i;
        ball.LeaveScene();
    }
}

// Kerbs in pieces, lower than the middle of what leans on them.
TEST_F(SurfaceTest, WhatLeansOnAKerbKeepsItsSpeed) {
    scene.defaultSurface = {};
    AddFloor();
    constexpr Vector3f kHalfPiece{0.25f, 0.05f, 0.1f};
    constexpr float kBoxes = 0, kMeshes = 10, kOneMesh = 20;
    std::vector<Vector3f> pieces;
    for (int i = 0; i < 24; ++i) {
        const float x = 0.5f * static_cast<float>(i);
        AddFixed(BoxGeometry{kHalfPiece}, {{x, 0.05f, kBoxes}});
        AddFixed(MakeMeshBox(kHalfPiece), {{x, 0.05f, kMeshes}});
        pieces.push_back({x, 0.05f, kOneMesh});
    }
    AddFixed(MakeMeshBox(kHalfPiece, pieces));
    for (const float lane : {kBoxes, kMeshes, kOneMesh}) {
        for (const auto& [geometry, height] : {std::pair{Geometry(SphereGeometry{0.25f}), 0.25f},
                                               {Geometry(CapsuleGeometry{0.25f, 0.5f}), 0.5f}}) {
            for (const float speed : {2.0f, 8.0f}) {
                Body& body = AddBody(geometry, {0, height, lane - 0.35f});
                body.SetRotationFrozen(true);
                body.SetVelocity({speed, 0, 0});
                for (float x = 0; x < 10; x += speed * 0.02f) {
                    body.AddForce({0, 0, 2}, kForce);
                    scene.Simulate(0.02f);
                }
                EXPECT_TRUE(IsNear(body.GetVelocity(), {speed, 0, 0}, 0.01f * speed))
                    << geometry.index() << " at " << speed << " m/s in lane " << lane;
                body.LeaveScene();
            }
        }
    }
}

TEST_F(SurfaceTest, LowKerbsLeadRoundBendsLikeWalls) {
    scene.defaultSurface = {};
    AddFloor();
    constexpr float kRadius = 3, kFacet = kPI / 24, kSize = 0.25f, kSpeed = 5;
    for (const float height : {1.0f, 0.2f}) {
        std::vector<Vector3f> points;
        for (int i = 0; i <= 48; ++i) {
            const float angle = static_cast<float>(i) * kFacet;
            for (const float y : {0.0f, height})
                points.push_back({kRadius * std::cos(angle), y, kRadius * std::sin(angle)});
        }
        Actor& bend = AddFixed(MakeStrip(points));
        Body& ball = AddBody(SphereGeometry{kSize}, {kRadius - kSize - 0.05f, kSize, 0});
        ball.SetVelocity({0, 0, kSpeed});
        Simulate(2);
        // Each facet takes what is against it.
        EXPECT_GT(Magnitude(ball.GetVelocity()), 0.8f * kSpeed) << height;
        EXPECT_NEAR(ball.GetPose().position.y, kSize, 0.02f) << height;
        bend.LeaveScene();
        ball.LeaveScene();
    }
}

// What they touch there has many normals, of which none hides another.
TEST_F(SurfaceTest, LogsLieOnRoundGround) {
    scene.defaultSurface = {};
    constexpr float kSlot = 0, kGutter = 10, kRadius = 0.35f, kFacet = kPI / 48;
    const Quaternionf lying = QuaternionFromAxisAngle(Vector3f::xAxis, kPI / 2);
    AddFixed(CapsuleGeometry{0.2f, 2}, {{kSlot, -0.2f, 0}, lying});
    for (const float side : {-0.32f, 0.32f}) AddFixed(BoxGeometry{{0.1f, 1, 2}}, {{kSlot + side, 0, 0}});
    std::vector<Vector3f> points;
    for (int i = -24; i <= 24; ++i) {
        const float angle = static_cast<float>(i) * kFacet;
        for (const float z : {-2.0f, 2.0f})
            points.push_back({kGutter + kRadius * std::sin(angle), kRadius * (1 - std::cos(angle)), z});
    }
    AddFixed(MakeStrip(points));
    for (const float x : {kSlot, kGutter}) {
        Body& log = AddBody(CapsuleGeometry{0.2f, 1}, {});
        log.SetPose({{x, 0.2f, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, 0.05f) * lying});
        Simulate(2);
        EXPECT_NEAR(log.GetPose().position.y, 0.2f, 0.02f) << x;
    }
}

// For a moment they are deep in the floor, and tilted by its uneven push.
TEST_F(SurfaceTest, CratesThatGrowOnTilesDoNotTurnOver) {
    for (int i = 0; i < 48; ++i)
        AddFixed(BoxGeometry{{0.5f, 0.5f, 0.5f}},
                 {{static_cast<float>(i / 3) - 0.5f, -0.5f, static_cast<float>(i % 3 - 1) + 0.5f}});
    for (float start = 0; start < 0.99f; start += 0.05f) {
        Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {start, 0.5f, 0.1f}, 20);
        for (int step = 0; step < 200; ++step) {
            if (step == 60) crate.GetShapes()[0]->SetGeometry(BoxGeometry{{0.6f, 0.6f, 0.6f}});
            crate.AddForce((Vector3f{3, 0, 0} - crate.GetVelocity()) * 400, kForce);
            scene.Simulate(0.02f);
            EXPECT_GT(QuaternionRotateVector(crate.GetPose().rotation, Vector3f::yAxis).y, 0.9f) << start;
        }
        crate.LeaveScene();
    }
}

// They lie a little deep in the ramp, and meet the floor's top, not its side.
TEST_F(SurfaceTest, CratesSlideOffARampWithoutBeingThrown) {
    const Quaternionf tilt = QuaternionFromAxisAngle(Vector3f::xAxis, kPI / 9);
    const Vector3f along = QuaternionRotateVector(tilt, Vector3f::zAxis),
                   up = QuaternionRotateVector(tilt, Vector3f::yAxis);
    AddFixed(BoxGeometry{{4, 0.5f, 3}}, {along * -3 - up * 0.5f, tilt});
    AddFixed(BoxGeometry{{4, 0.5f, 10}}, {{0, -0.5f, 10}});
    for (float way = 2; way < 2.2f; way += 0.02f) {
        Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {});
        crate.SetPose({along * -way + up * 0.495f, tilt});
        crate.SetVelocity(along * 7.85f);
        // A dull impact of its front edge takes most of the 2.7 m/s at which it sinks.
        for (int step = 0; step < 20; ++step) {
            scene.Simulate(0.02f);
            EXPECT_LT(crate.GetVelocity().y, 0.8f) << way;
        }
        crate.LeaveScene();
    }
}

// The foot of the ramp lies flush with a floor of tiles, which goes on below the ramp.
TEST_F(SurfaceTest, CratesSlideOntoRampsFromEverySide) {
    scene.defaultSurface = {};
    constexpr float kSpeed = 4;
    for (float x = -5; x < 6; x += 2)
        for (float z = -5; z < 6; z += 2) AddFixed(BoxGeometry{{1, 0.5f, 1}}, {{x, -0.5f, z}});
    for (const float slope : {0.1f, 0.35f, 0.6f}) {
        const Quaternionf tilt = QuaternionFromAxisAngle(Vector3f::xAxis, -slope);
        const Vector3f middle = QuaternionRotateVector(tilt, {0, -0.5f, 5});
        Actor& ramp = AddFixed(BoxGeometry{{9, 0.5f, 5}}, {middle, tilt});
        for (const float turn : {0.0f, 0.9f}) {
            const Quaternionf heading = QuaternionFromAxisAngle(Vector3f::yAxis, turn);
            const Vector3f way = QuaternionRotateVector(heading, Vector3f::zAxis);
            Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {});
            crate.SetPose({way * -1.5f + Vector3f::yAxis * 0.495f, heading});
            crate.SetVelocity(way * kSpeed);
            Simulate(0.5f);
            // A dull impact takes what points into the ramp. The rest lifts it.
            const float rise = crate.GetPose().position.y - 0.5f, speed = Magnitude(crate.GetVelocity());
            EXPECT_GT(std::sqrt(speed * speed + 2 * 9.81f * rise), 0.9f * kSpeed * std::cos(slope))
                << slope << ", " << turn;
            crate.LeaveScene();
        }
        ramp.LeaveScene();
    }
}

// The slabs lie in two rows, and each begins where the last one ends.
TEST_F(SurfaceTest, CratesAndPlanksSlideOverSlabsThatRiseAndFall) {
    scene.defaultSurface = {};
    constexpr float kSlope = 0.05f, kSpeed = 8;
    Vector3f start{0, 0, -2};
    for (int i = 0; i < 14; ++i) {
        const float slope = i < 2 ? 0 : i % 2 ? kSlope : -kSlope;
        const Quaternionf tilt = QuaternionFromAxisAngle(Vector3f::xAxis, slope);
        for (const float x : {-2.0f, 2.0f})
            AddFixed(BoxGeometry{{2, 0.5f, 1}}, {start + QuaternionRotateVector(tilt, {x, -0.5f, 1}), tilt});
        start += QuaternionRotateVector(tilt, {0, 0, 2});
    }
    for (const Vector3f& halfExtents : {Vector3f{0.5f, 0.5f, 0.5f}, {0.15f, 0.05f, 1}, {0.2f, 0.01f, 0.2f}}) {
        for (const float turn : {0.0f, 0.1f, 0.2f, 0.3f}) {
            Body& body = AddBody(BoxGeometry{halfExtents}, {});
            body.SetPose({{0.13f, halfExtents.y, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, turn)});
            body.SetVelocity({0, 0, kSpeed});
            Simulate(2);
            EXPECT_GT(body.GetPose().position.z, 12) << halfExtents.x << ", " << turn;
            body.LeaveScene();
        }
    }
}

// In a mesh of blocks, the ends of walls and the floor meet at right angles.
TEST_F(SurfaceTest, CratesPassThroughAMeshThatTheyFit) {
    scene.defaultSurface = {};
    std::vector<Vector3f> blocks;
    for (int i = 0; i < 8; ++i) {
        const float x = static_cast<float>(i);
        for (const float z : {-1.0f, 0.0f, 1.0f}) blocks.push_back({x, -0.5f, z});
        if (i > 2 && i < 6) blocks.insert(blocks.end(), {{x, 0.5f, -1}, {x, 0.5f, 1}});
    }
    const Geometry cube = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    for (const float turn : {0.0f, 0.6458f, 2.0f}) {
        const Quaternionf rotation = QuaternionFromAxisAngle(Vector3f::yAxis, turn);
        const auto place = [&](float x) { return QuaternionRotateVector(rotation, {x, 0.5f, 0}); };
        Actor& level = AddFixed(MakeMeshBox({0.5f, 0.5f, 0.5f}, blocks), {{}, rotation});
        Body& crate = AddBody(cube, {});
        crate.SetPose({place(0), rotation});
        crate.SetRotationFrozen(true);
        for (int step = 0; step < 100; ++step) {
            crate.SetVelocity(QuaternionRotateVector(rotation, {3.2f, 0, 0}));
            scene.Simulate(0.02f);
        }
        EXPECT_TRUE(IsNear(crate.GetPose().position, place(6.4f), 0.1f)) << turn;
        crate.LeaveScene();
        level.LeaveScene();
    }
}

// The floor of a mesh, on which one part stands, does not hide its wall from another part.
TEST_F(SurfaceTest, MeshesStopWhatHasSeveralPartsAtTheirWalls) {
    std::vector<Vector3f> blocks{{-3, 0.5f, 0}, {3, 0.5f, 0}};
    for (int i = -3; i <= 3; ++i) blocks.push_back({static_cast<float>(i), -0.5f, 0});
    const Geometry trough = MakeMeshBox({0.5f, 0.5f, 0.5f}, blocks), cube = BoxGeometry{{0.2f, 0.2f, 0.2f}};
    AddFixed(trough);
    Body& tool = AddBody(cube, {0, 0.2f, 0});
    ShapeDescription arm;
    arm.geometry = BoxGeometry{{0.2f, 0.1f, 0.2f}};
    arm.pose.position = {0.4f, -0.1f, 0};
    tool.AddShape(arm);
    AddFixed(BoxGeometry{{9, 0.5f, 9}}, {{0, -1.5f, 10}});
    const Body& cart = AddBody(trough, {0, 0, 10}, 1000);
    Body &rear = AddBody(cube, {0, 0.2f, 10}), &front = AddBody(cube, {0.4f, 0.2f, 10});
    const Joint joint(nullptr, {&rear, {}}, {&front, {}}, {});
    for (int step = 0; step < 200; ++step) {
        for (Body* pushed : {&tool, &front}) pushed->SetVelocity({3, pushed->GetVelocity().y, 0});
        scene.Simulate(0.02f);
        EXPECT_LT(tool.GetPose().position.x, 1.95f);
        EXPECT_LT(front.GetPose().position.x - cart.GetPose().position.x, 2.35f);
    }
}

TEST_F(SurfaceTest, CratesOnTilesKeepToTheirRow) {
    scene.defaultSurface = {};
    for (int i = 0; i < 16; ++i)
        AddFixed(BoxGeometry{{1, 0.5f, 1}}, {{static_cast<float>(i / 2 * 2 - 2), -0.5f, i % 2 * 2.0f - 1}});
    // They catch the corners of blocks beside their way if they drift aside, be it by a tenth of a
    // millimetre.
    const Geometry block = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    for (const Vector3f& place :
         {Vector3f{0.5f, 0.5f, -0.5f}, {4.5f, 0.5f, 1.5f}, {8.5f, 0.5f, -0.5f}, {8.5f, 0.5f, 1.5f}})
        AddFixed(block, {place});
    for (const float speed : {1.0f, 3.0f, 10.0f}) {
        Body& crate = AddBody(block, {-2, 0.5f, 0.5f}, 10);
        crate.SetVelocity({speed, 0, 0});
        Simulate(13 / speed);
        EXPECT_TRUE(IsNear(crate.GetPose().position, {11, 0.49f, 0.5f}, 0.02f)) << speed;
        crate.LeaveScene();
    }
}

TEST_F(SurfaceTest, CratesArePushedPastTheCornersBeforeWhichTheyStand) {
    AddFloor();
    scene.defaultSurface = {};
    const Geometry cube = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    AddFixed(cube, {{1, 0.5f, 1}});
    const Body& neighbor = AddBody(cube, {1, 0.5f, -1});
    Body& crate = AddBody(cube, {0, 0.5f, 0});
    crate.SetRotationFrozen(true);
    // It overlaps the way by rounding.
    AddFixed(MakeMeshBox({0.5f, 0.5f, 0.5f}), {{3, 0.5f, 0.9995f}});
    Simulate(1);
    crate.SetVelocity({2, 0, 0});
    Simulate(2);
    EXPECT_TRUE(IsNear(crate.GetPose().position, {4, 0.49f, 0}, 0.02f));
    EXPECT_TRUE(IsNear(neighbor.GetPose().position, {1, 0.49f, -1}, 0.02f));

    // A row of loose containers is one wall for what slides along it.
    for (int i = 0; i < 7; ++i) AddBody(BoxGeometry{{1, 1, 1}}, {2 * static_cast<float>(i), 1, 18.5f}, 10000);
    Body& slider = AddBody(cube, {0, 0.5f, 20.01f}, 10);
    Simulate(1);
    slider.SetVelocity({5, 0, -0.25f});
    Simulate(2);
    EXPECT_TRUE(IsNear(slider.GetPose().position, {10, 0.49f, 20}, 0.1f));
}

// One end on a low step, the other on the floor, or tilted a little on several tiles.
TEST_F(SurfaceTest, PlanksThatLieOnSeveralBlocksSinkIntoNone) {
    for (int i = -3; i < 3; ++i)
        AddFixed(BoxGeometry{{0.5f, 0.5f, 2}}, {{static_cast<float>(i) + 0.5f, -0.5f, 0}});
    AddFixed(BoxGeometry{{1, 0.015f, 2}}, {{1, 0.015f, 10}});
    AddFixed(BoxGeometry{{5, 0.5f, 2}}, {{0, -0.5f, 10}});
    for (const float lane : {0.0f, 10.0f}) {
        Body& plank = AddBody(BoxGeometry{{1, 0.03f, 0.1f}}, {});
        plank.SetPose({{-0.3f, 0.3f, lane}, QuaternionFromAxisAngle(Vector3f::zAxis, 0.05f)});
        plank.SetVelocity({0, lane == 0 ? -8.0f : 0, 0});
        for (int step = 0; step < 150; ++step) {
            scene.Simulate(0.02f);
            for (const float end : {-1.0f, 1.0f})
                ASSERT_GT(plank.GetPose().TransformPoint({end, -0.03f, 0}).y, -0.04f) << lane;
        }
    }
    Body& log = AddBody(CapsuleGeometry{0.05f, 1.6f}, {});
    log.SetPose({{-0.3f, 0.3f, 11}, QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2 + 0.05f)});
    Simulate(3);
    for (const float end : {-0.8f, 0.8f}) EXPECT_GT(log.GetPose().TransformPoint({0, end, 0}).y, 0.035f);
}

// Its arms are beside the wall, far below the top on which it hangs.
TEST_F(SurfaceTest, AHookOfOneMeshStaysOnAWallOfSeveralBlocks) {
    for (const float z : {-0.5f, 0.5f}) AddFixed(BoxGeometry{{0.1f, 0.5f, 0.5f}}, {{0, 0.5f, z}});
    std::vector<Vector3f> parts;
    for (const float x : {-0.2f, -0.1f, 0.0f, 0.1f, 0.2f}) parts.push_back({x, 0, 0});
    for (const float x : {-0.2f, 0.2f}) parts.insert(parts.end(), {{x, -0.1f, 0}, {x, -0.2f, 0}});
    for (const float speed : {1.0f, 3.0f}) {
        Body& hook = AddBody(MakeMeshBox({0.05f, 0.05f, 0.1f}, parts), {0, 1.06f, 0});
        hook.SetVelocity({speed, 0, 0});
        Simulate(2);
        EXPECT_TRUE(IsNear(hook.GetPose().position, {0.06f, 1.04f, 0}, 0.02f)) << speed;
        hook.LeaveScene();
    }
}

TEST_F(SurfaceTest, CratesRestOnBlocksOfDifferentHeight) {
    constexpr float kBoxes = 0, kMeshes = 10;
    for (int x = -2; x < 3; ++x) {
        for (int z = -2; z < 3; ++z) {
            const Vector3f place{static_cast<float>(x),
                                 0.02f * static_cast<float>((7 * x + 5 * z + 40) % 6) - 0.5f,
                                 static_cast<float>(z)};
            AddFixed(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {place + Vector3f::zAxis * kBoxes});
            AddFixed(MakeMeshBox({0.5f, 0.5f, 0.5f}), {place + Vector3f::zAxis * kMeshes});
        }
    }
    for (const float lane : {kBoxes, kMeshes}) {
        for (const Vector3f& halfExtents :
             {Vector3f{0.4f, 0.3f, 0.4f}, {1.2f, 0.05f, 0.15f}, {0.8f, 0.15f, 0.8f}}) {
            for (float turn = 0; turn < 1.5f; turn += 0.1f) {
                Body& crate = AddBody(BoxGeometry{halfExtents}, {}, 5);
                crate.SetPose({{0.3f, 0.5f, lane + 0.4f}, QuaternionFromAxisAngle(Vector3f::yAxis, turn)});
                Simulate(5);
                EXPECT_TRUE(crate.IsSleeping()) << halfExtents.x << ", " << turn << " in lane " << lane;
                crate.LeaveScene();
            }
        }
    }
}

TEST_F(SurfaceTest, BallsFlyStraightAlongARowOfBlocks) {
    scene.SetGravity({});
    for (int i = 0; i < 5; ++i) AddFixed(BoxGeometry{{1, 1, 1}}, {{3 + 4 * static_cast<float>(i), 0, 1.5f}});
    for (const float speed : {3.0f, 15.0f, 30.0f}) {
        for (float start = 0; start < 0.6f; start += 0.077f) {
            Body& ball = AddBody(SphereGeometry{0.5f}, {start, 0, 0});
            ball.SetVelocity({speed, 0, 0});
            Simulate(15 / speed);
            EXPECT_NEAR(ball.GetPose().position.z, 0, 0.01f) << speed << " m/s from " << start;
            ball.LeaveScene();
        }
    }
}

TEST_F(SurfaceTest, LongBeamsCarryBallsAndCapsules) {
    AddFixed(BoxGeometry{{1, 1, 500}}, {{0, -1, 0}});
    for (const Geometry& geometry : {Geometry(SphereGeometry{0.3f}), Geometry(CapsuleGeometry{0.3f, 0})}) {
        Body& body = AddBody(geometry, {0.1f, 0.5f, -8});
        body.SetVelocity({0, 0, 5});
        Simulate(2);
        EXPECT_NEAR(body.GetPose().position.y, 0.3f, 0.02f) << geometry.index();
        body.LeaveScene();
    }
    // A seam of less than a millimetre does not set a log rolling that lies along it.
    for (const float side : {-1.0f, 1.0f})
        AddFixed(BoxGeometry{{0.5f, 0.5f, 2}}, {{10 + side * 0.5004f, -0.5f, 0}});
    Body& log = AddBody(CapsuleGeometry{0.2f, 1}, {});
    log.SetPose({{10, 0.2f, 0}, EulerToQuaternion({kPI / 2, 0, 0})});
    for (int step = 0; step < 100; ++step) {
        scene.Simulate(0.02f);
        EXPECT_LT(Magnitude(log.GetAngularVelocity()), 0.01f) << step;
    }
}

TEST_F(SurfaceTest, NothingFallsThroughThinGround) {
    const auto terrain = HeightField::Create(61, 61, {1, 1, 1}, std::vector<float>(61 * 61));
    const Quaternionf upsideDown = QuaternionFromAxisAngle(Vector3f::xAxis, kPI);
    const std::pair<Geometry, Pose> grounds[] = {{MakeGrid(60, 1), {}},
                                                 {MakeGrid(60, 1), {{0, 0, 0}, upsideDown}},
                                                 {HeightFieldGeometry{terrain}, {{-30, 0, -30}}}};
    std::vector<Vector3f> corners;
    for (int i = 0; i < 12; ++i) {
        const float angle = 2 * kPI * static_cast<float>(i / 2) / 6;
        corners.push_back({0.1f * std::cos(angle), i % 2 == 0 ? 0.01f : -0.01f, 0.1f * std::sin(angle)});
    }
    const Geometry plank = BoxGeometry{{0.75f, 0.05f, 0.2f}}, ball = SphereGeometry{0.1f};
    const Geometry coin = MeshGeometry{MakeHull(corners)}, card = BoxGeometry{{0.5f, 0, 0.3f}};
    for (const auto& [ground, pose] : grounds) {
        Actor& floor = AddFixed(ground, pose);
        for (const Geometry& geometry : {plank, ball, coin, card}) {
            for (float speed = 0; speed < 60; ++speed) {
                Body& body = AddBody(geometry, {});
                body.SetPose({{0.1f, 2, 0.2f}, EulerToQuaternion({speed, 2 * speed, 3 * speed})});
                body.SetVelocity({0, -speed, 0});
                Simulate(1);
                EXPECT_GT(body.GetPose().position.y, -0.001f) << speed;
                // Only friction drives it aside.
                const float impact = std::hypot(speed, std::sqrt(2 * 9.81f * 2));
                const Vector3f velocity = body.GetVelocity();
                EXPECT_LT(std::hypot(velocity.x, velocity.z), 0.6f * impact) << speed;
                body.LeaveScene();
            }
        }
        // Neither does what a lift takes down.
        Actor& lift = AddFixed(BoxGeometry{{1, 0.1f, 1}}, {{0, 2, 0}});
        Body& load = AddBody(BoxGeometry{{0.05f, 0.05f, 0.05f}}, {0.1f, 2.15f, 0.2f});
        Simulate(0.1f);
        for (float height = 1.8f; height > -2; height -= 0.2f) {
            lift.SetPose({{0, height, 0}});
            Simulate(0.02f);
        }
        EXPECT_NEAR(load.GetPose().position.y, 0.05f, 0.02f);
        // What a press leaves no room gives way to the press, and does not sink into the ground.
        Body& press = AddBody(BoxGeometry{{1, 0.5f, 1}}, {5, 1.5f, 0});
        press.SetKinematic(true);
        Body& crate = AddBody(BoxGeometry{{0.25f, 0.25f, 0.25f}}, {5, 0.25f, 0});
        for (float height = 1.5f; height > 0.5f; height -= 0.02f) {
            press.MoveTo({{5, height, 0}});
            Simulate(0.02f);
        }
        Simulate(1);
        EXPECT_NEAR(crate.GetPose().position.y, 0.25f, 0.03f);
        for (Body* body : {&press, &crate}) body->LeaveScene();
        floor.LeaveScene();
    }
}

// Scripts make things where a ray has hit, and rounding decides on which side of the surface their middle is.
TEST_F(SurfaceTest, WhatIsMadeOnASurfaceLeavesItByTheFront) {
    AddFixed(MakeGrid(60, 1));
    // Right beside the seams of slabs, some in one mesh.
    constexpr Vector3f kHalfSlab{1, 0.5f, 1};
    AddFixed(MakeMeshBox(kHalfSlab, {{99, -0.5f, 0}, {101, -0.5f, 0}}));
    for (const float x : {-1.0f, 1.0f}) {
        AddFixed(MakeMeshBox(kHalfSlab), {{200 + x, -0.5f, 0}});
        AddFixed(BoxGeometry{kHalfSlab}, {{300 + x, -0.5f, 0}});
    }
    const std::pair<Geometry, float> things[] = {{BoxGeometry{{0.5f, 0.5f, 0.5f}}, 0.5f},
                                                 {BoxGeometry{{0.5f, 0.03f, 0.2f}}, 0.03f},
                                                 {SphereGeometry{0.5f}, 0.5f},
                                                 {CapsuleGeometry{0.5f, 1}, 1}};
    for (const Vector3f& place : {Vector3f{0.3f, -1e-4f, 0.1f},
                                  {0.3f, 0, 0.1f},
                                  {0.3f, 1e-4f, 0.1f},
                                  {100.0005f, -9e-4f, 0.1f},
                                  {100.0001f, 0, 0.1f},
                                  {200.0001f, 0, 0.1f},
                                  {300, 0, 0.1f},
                                  {300.03f, -0.01f, 0.1f}}) {
        for (const auto& [geometry, halfHeight] : things) {
            Body& body = AddBody(geometry, place);
            Simulate(1);
            EXPECT_GT(body.GetPose().position.y, 0.6f * halfHeight)
                << geometry.index() << " from " << place.x << ", " << place.y;
            body.LeaveScene();
        }
    }
    // A wall of blocks lets go of what is pressed into it by its side, and not by its top.
    for (const float z : {-1.0f, 1.0f}) AddFixed(BoxGeometry{{1, 3, 1}}, {{400, 3, z}});
    for (const float x : {398.55f, 399.6f}) {
        Body& ball = AddBody(SphereGeometry{0.5f}, {x, 2, 0.01f});
        Simulate(0.2f);
        EXPECT_LT(ball.GetPose().position.y, 2.01f) << x;
        ball.LeaveScene();
    }
}

TEST_F(SurfaceTest, ASheetUnderAPileStaysOnItsMesh) {
    AddFixed(MakeGrid(4, 1));
    for (float fall = 0; fall < 2; fall += 0.1f) {
        std::vector<Body*> things{&AddBody(BoxGeometry{{0.4f, 0.005f, 0.4f}}, {0.1f, 0.005f, 0.2f})};
        for (int i = 0; i < 10; ++i) {
            const float height = fall + 0.11f + 0.2f * static_cast<float>(i);
            things.push_back(&AddBody(BoxGeometry{{0.1f, 0.1f, 0.3f}}, {0.35f, height, 0.2f}, 2));
        }
        Simulate(3);
        EXPECT_NEAR(things[0]->GetPose().position.y, 0, 0.01f) << "under what fell by " << fall << " m";
        for (Body* thing : things) thing->LeaveScene();
    }
}

TEST_F(SurfaceTest, CardsArePressedThroughNeitherSideOfAMesh) {
    for (const float turn : {0.0f, kPI}) {
        Actor& ground = AddFixed(MakeGrid(8, 1), {{}, QuaternionFromAxisAngle(Vector3f::xAxis, turn)});
        for (const float halfThickness : {0.002f, 0.005f, 0.02f, 0.05f}) {
            for (const float fall : {0.0f, 0.2f, 0.5f, 1.0f}) {
                Body& card =
                    AddBody(BoxGeometry{{0.4f, halfThickness, 0.3f}}, {0.1f, halfThickness + fall, 0.2f});
                for (int step = 0; step < 50; ++step) {
                    card.AddForce({0, -2000, 0}, kForce);
                    scene.Simulate(0.02f);
                }
                EXPECT_GT(card.GetPose().position.y, -0.05f)
                    << halfThickness << " from " << fall << " m, turned by " << turn;
                card.LeaveScene();
            }
        }
        ground.LeaveScene();
    }
}
