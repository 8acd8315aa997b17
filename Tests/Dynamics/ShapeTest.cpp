#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Random.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

class ShapeTest : public KitTest {};

static constexpr float kFar = std::numeric_limits<float>::infinity();

static std::vector<Vector3f> GetCorners(const Vector3f& halfExtents) {
    std::vector<Vector3f> corners;
    for (int i = 0; i < 8; ++i)
        corners.push_back(
            Scale(halfExtents, {i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f}));
    return corners;
}

// The bottom and the four sides of a box.
static Geometry MakeCup(const Vector3f& halfExtents) {
    const std::vector<uint32_t> faces = {0, 1, 5, 0, 5, 4, 0, 2, 3, 0, 3, 1, 4, 5, 7,
                                         4, 7, 6, 0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5};
    return MeshGeometry{MakeTriangleMesh(GetCorners(halfExtents), faces)};
}

// Two triangles that face up.
static auto MakeSquare(bool isMirrored = false) {
    return MakeTriangleMesh({{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}}, {0, 1, 2, 0, 2, 3}, isMirrored);
}

TEST_F(ShapeTest, RaysHitShapesAtTheirSurface) {
    const Quaternionf turned = QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 4);
    const Geometry hull = MeshGeometry{MakeHull(GetCorners({1, 1, 1}))};
    const struct {
        const char* name;
        Geometry geometry;
        Quaternionf rotation;
        Vector3f origin;
        // 0 for rays that miss.
        float distance;
        Vector3f normal;
    } cases[] = {
        {"box", BoxGeometry{{1, 1, 1}}, Quaternionf::identity, {0.9f, 5, 0}, 4, {0, 1, 0}},
        {"past a box", BoxGeometry{{1, 1, 1}}, Quaternionf::identity, {1.1f, 5, 0}, 0, {}},
        {"box on its edge",
         BoxGeometry{{1, 1, 1}},
         turned,
         {0.5f, 5, 0},
         4.0857864f,
         {0.70710678f, 0.70710678f, 0}},
        {"from far away", BoxGeometry{{1, 1, 1}}, Quaternionf::identity, {0, 5000, 0}, 4999, {0, 1, 0}},
        {"from inside", BoxGeometry{{1, 1, 1}}, Quaternionf::identity, {0, 0.5f, 0}, 0, {}},
        {"sphere", SphereGeometry{1}, Quaternionf::identity, {0.6f, 5, 0}, 4.2f, {0.6f, 0.8f, 0}},
        {"inside a sphere", SphereGeometry{1}, Quaternionf::identity, {0, 0.5f, 0}, 0, {}},
        {"top of a capsule",
         CapsuleGeometry{0.5f, 2},
         Quaternionf::identity,
         {0.3f, 5, 0},
         3.6f,
         {0.6f, 0.8f, 0}},
        {"side of a capsule",
         CapsuleGeometry{0.5f, 2},
         QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2),
         {0.9f, 5, 0},
         4.5f,
         {0, 1, 0}},
        {"hull", hull, Quaternionf::identity, {0.9f, 5, 0.9f}, 4, {0, 1, 0}},
        {"mesh", MeshGeometry{MakeSquare()}, Quaternionf::identity, {0.5f, 5, 0}, 5, {0, 1, 0}},
        {"back of a mesh", MeshGeometry{MakeSquare(true)}, Quaternionf::identity, {0.5f, 5, 0}, 0, {}},
    };
    for (const auto& c : cases) {
        Actor actor(Pose{{0, 0, 0}, c.rotation});
        ShapeDescription description;
        description.geometry = c.geometry;
        const Shape* shape = actor.AddShape(description);
        RayHit hit;
        const bool isHit = scene.RaycastShape(*shape, {c.origin, {0, -1, 0}}, kFar, hit);
        EXPECT_EQ(isHit, c.distance != 0) << c.name;
        if (!isHit) continue;
        EXPECT_NEAR(hit.distance, c.distance, c.distance * 1e-5f) << c.name;
        EXPECT_TRUE(IsNear(hit.normal, c.normal)) << c.name;
        EXPECT_FALSE(scene.RaycastShape(*shape, {c.origin, {0, -1, 0}}, c.distance * 0.99f, hit)) << c.name;
    }
    const auto field = HeightField::Create(3, 3, {1, 1, 1}, std::vector<float>(9));
    for (const Actor* ground :
         {&AddFixed(MeshGeometry{MakeSquare()}), &AddFixed(HeightFieldGeometry{field}, {{-1, 0, -1}})}) {
        for (const float height : {0.0f, 1.0f}) {
            RayHit hit;
            ASSERT_TRUE(scene.RaycastShape(*ground->GetShapes()[0], {{0.5f, height, 0}, {0, -1, 0}}, 1, hit));
            EXPECT_FLOAT_EQ(hit.distance, height) << "it begins or ends on the ground";
        }
    }
}

TEST_F(ShapeTest, MeshHitsHaveTriangleAndBarycentricCoordinates) {
    for (const bool isMirrored : {false, true}) {
        Actor& actor = AddFixed(MeshGeometry{MakeSquare(isMirrored)});
        const float side = isMirrored ? -1 : 1;
        RayHit hit;
        ASSERT_TRUE(
            scene.RaycastShape(*actor.GetShapes()[0], {{-0.5f, side, 0.8f}, {0, -side, 0}}, kFar, hit));
        EXPECT_EQ(hit.triangle, 0u);
        // The second corner is at (-1, 1), the third at (1, 1), as the mesh has them.
        EXPECT_NEAR(hit.u, 0.65f, 1e-5f);
        EXPECT_NEAR(hit.v, 0.25f, 1e-5f);
    }
}

// Height fields have their own ray cast; a mesh of the same triangles gives the expected hits.
TEST_F(ShapeTest, HeightFieldsAreHitLikeTheirTriangles) {
    constexpr int32_t kColumns = 9, kRows = 6;
    Rand random{1};
    std::vector<float> samples;
    for (int32_t i = 0; i < kColumns * kRows; ++i) samples.push_back(random.GetFloat());
    const auto field = HeightField::Create(kColumns, kRows, {2, 3, 1.5f}, samples);
    std::vector<Vector3f> points;
    std::vector<uint32_t> triangles;
    for (int32_t row = 0; row < kRows; ++row) {
        for (int32_t column = 0; column < kColumns; ++column) {
            const uint32_t i = static_cast<uint32_t>(points.size());
            points.push_back(field->GetPoint(column, row));
            if (column + 1 < kColumns && row + 1 < kRows)
                triangles.insert(triangles.end(),
                                 {i, i + kColumns + 1, i + 1, i, i + kColumns, i + kColumns + 1});
        }
    }
    const Shape& ground = *AddFixed(HeightFieldGeometry{field}).GetShapes()[0];
    const Shape& mesh = *AddFixed(MeshGeometry{MakeTriangleMesh(points, triangles, false)}).GetShapes()[0];

    int hitCount = 0;
    for (int i = 0; i < 2000; ++i) {
        const Vector3f from{random.GetFloat() * 24 - 4, random.GetFloat() * 6, random.GetFloat() * 15 - 4};
        const Vector3f to{random.GetFloat() * 16, random.GetFloat() * 3, random.GetFloat() * 7.5f};
        // Every fourth falls straight down.
        const Vector3f direction = i % 4 == 0 ? -Vector3f::yAxis : NormalizeVector3f(to - from);
        RayHit hit, expected;
        const bool isHit = scene.RaycastShape(ground, {from, direction}, kFar, hit);
        ASSERT_EQ(isHit, scene.RaycastShape(mesh, {from, direction}, kFar, expected)) << "ray " << i;
        if (!isHit) continue;
        ++hitCount;
        EXPECT_NEAR(hit.distance, expected.distance, 0.001f) << "ray " << i;
        // At an edge both triangles are right.
        if (std::min({expected.u, expected.v, 1 - expected.u - expected.v}) < 0.01f) continue;
        EXPECT_GT(Dot(hit.normal, expected.normal), 0.999f) << "ray " << i;
        EXPECT_EQ(hit.triangle, expected.triangle) << "ray " << i;
    }
    EXPECT_GT(hitCount, 500);
}

// The slab covers eight million triangles and overhangs on all sides.
TEST_F(ShapeTest, AVastSlabRestsOnAFineHeightField) {
    constexpr int32_t kSide = 2000;
    AddFixed(HeightFieldGeometry{
        HeightField::Create(kSide, kSide, {0.01f, 1, 0.01f}, std::vector<float>(kSide * kSide, 1))});
    Body& slab = AddBody(BoxGeometry{{11, 0.5f, 11}}, {10, 1.5f, 10});
    Simulate(0.6f);
    EXPECT_NEAR(slab.GetPose().position.y, 1.5f, 0.03f);
}

TEST_F(ShapeTest, BoardsLieStillOnSeparatePartsOfAMesh) {
    struct Rail {
        float left, right;
    };
    const struct {
        const char* name;
        Vector3f halfExtents;
        std::vector<Rail> rails;
        float weightX = 0;
    } cases[] = {
        {"short, on one end and a pier", {2, 0.5f, 0.4f}, {{-4, -1.4f}, {0.6f, 1}}},
        {"long, on one end and a pier", {10, 0.5f, 2}, {{-20, -7}, {3, 5}}},
        {"on neither end, with its weight over a gap", {10, 0.5f, 10}, {{-7, -5}, {-1, 1}, {5, 7}}, 4},
        {"long and narrow", {10, 0.05f, 0.1f}, {{-20, 20}}}};
    for (const auto& c : cases) {
        std::vector<Vector3f> points;
        std::vector<uint32_t> faces;
        for (const auto [left, right] : c.rails) {
            for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
                faces.push_back(static_cast<uint32_t>(points.size()) + corner);
            points.insert(points.end(), {{left, 0, -7}, {left, 0, 7}, {right, 0, 7}, {right, 0, -7}});
        }
        Actor& ground = AddFixed(MeshGeometry{MakeTriangleMesh(points, faces)});
        Body& board = AddBody(BoxGeometry{c.halfExtents}, {0, c.halfExtents.y + 0.1f, 0});
        board.SetCenterOfMass({c.weightX, 0, 0});
        Simulate(4);
        EXPECT_NEAR(board.GetPose().position.y, c.halfExtents.y, 0.03f) << c.name;
        EXPECT_GT(std::abs(board.GetPose().rotation.w), 0.9999f) << c.name;
        ground.LeaveScene();
        board.LeaveScene();
    }
}

// Some triangles between the points along its edges have no area, and so no normal.
TEST_F(ShapeTest, APyramidOfManyPointsHasAFlatBase) {
    std::vector<Vector3f> points;
    for (const Vector3f& corner : GetCorners({0.5f, 0.5f, 0.5f}))
        for (int i = 0; corner.x > 0 && i < 8; ++i)
            points.push_back(Vector3f::Lerp(corner, {-0.5f, 0.1f, 0.2f}, static_cast<float>(i) / 7));
    // What the two have in common is cut out by the face of the one that is made last.
    Body& crate = AddBody(BoxGeometry{{0.4f, 0.4f, 0.4f}}, {0.3f, 0.9f, 0});
    AddFixed(MeshGeometry{MakeHull(points)}, {{}, QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2)});
    Simulate(3);
    EXPECT_TRUE(IsNear(crate.GetPose().position, {0.3f, 0.9f, 0}, 0.02f));
}

// Four contacts carry it, whatever triangles it touches.
TEST_F(ShapeTest, APlankLandsOnAHeightFieldWithBothEnds) {
    constexpr int32_t kSide = 33;
    AddFixed(HeightFieldGeometry{
        HeightField::Create(kSide, kSide, {0.3f, 1, 0.3f}, std::vector<float>(kSide * kSide))});
    const Vector3f halfExtents{0.9f, 0.025f, 0.2f};
    for (const float speed : {0.0f, 3.0f, 6.0f}) {
        Body& plank = AddBody(BoxGeometry{halfExtents}, {});
        plank.SetPose({{5, 0.3f, 5}, EulerToQuaternion({0, 0.4f, 0.03f})});
        plank.SetVelocity({0, -speed, 0});
        float lowest = 0;
        for (int step = 0; step < 100; ++step) {
            Simulate(0.02f);
            for (const Vector3f& corner : GetCorners(halfExtents))
                lowest = std::min(lowest, plank.GetPose().TransformPoint(corner).y);
        }
        EXPECT_GT(lowest, -0.015f) << speed;
        EXPECT_TRUE(plank.IsSleeping()) << speed;
        plank.LeaveScene();
    }
}

TEST_F(ShapeTest, BallsRollSmoothlyOverHeightFields) {
    AddFixed(HeightFieldGeometry{HeightField::Create(33, 33, {1, 1, 1}, std::vector<float>(33 * 33))});
    Body& ball = AddBody(SphereGeometry{0.5f}, {2, 0.5f, 3.3f});
    Simulate(0.5f);
    ball.SetVelocity({6, 0, 2});
    for (int step = 0; step < 150; ++step) {
        Simulate(0.02f);
        EXPECT_NEAR(ball.GetPose().position.y, 0.5f, 0.02f) << "step " << step;
    }
    EXPECT_GT(ball.GetPose().position.x, 10);
}

TEST_F(ShapeTest, WavesThrowNoBoards) {
    scene.defaultSurface = {};
    constexpr int32_t kSide = 51;
    constexpr float kCell = 0.4f;
    std::vector<float> heights;
    for (int32_t i = 0; i < kSide * kSide; ++i)
        heights.push_back(0.3f * std::sin(kCell * static_cast<float>(i % kSide)));
    AddFixed(HeightFieldGeometry{HeightField::Create(kSide, kSide, {kCell, 1, kCell}, heights)});
    for (const float speed : {6.0f, 8.0f, 10.0f}) {
        for (float x = 4; x < 9.99f; x += 0.2f) {
            Body& board = AddBody(BoxGeometry{{0.6f, 0.03f, 0.2f}}, {x, 1, 10});
            board.SetVelocity({speed, -2, 0});
            float least = kFar;
            for (int step = 0; step < 60 && board.GetPose().position.x < 19; ++step) {
                scene.Simulate(0.02f);
                const float energy =
                    SqrMagnitude(board.GetVelocity()) / 2 + 9.81f * board.GetPose().position.y;
                least = std::min(least, energy);
                // Some comes back from its spin.
                EXPECT_LT(energy, least + 2.5f) << speed << " m/s from " << x;
            }
            board.LeaveScene();
        }
    }
}

TEST_F(ShapeTest, TriangleBodiesRestOnTrianglesAndStayHollow) {
    const Geometry cup = MakeCup({0.5f, 0.5f, 0.5f});
    const Geometry grounds[] = {
        MeshGeometry{MakeTriangleMesh({{0, 0, 0}, {0, 0, 4}, {4, 0, 4}, {4, 0, 0}}, {0, 1, 2, 0, 2, 3})},
        HeightFieldGeometry{HeightField::Create(5, 5, {1, 1, 1}, std::vector<float>(5 * 5))}};
    for (const Geometry& geometry : grounds) {
        Actor& ground = AddFixed(geometry);
        Body& body = AddBody(cup, {2, 0.7f, 2});
        Body& ball = AddBody(SphereGeometry{0.2f}, {2, 1.2f, 2}, 0.1f);
        Simulate(3);
        EXPECT_NEAR(body.GetPose().position.y, 0.5f, 0.02f) << geometry.index();
        EXPECT_NEAR(ball.GetPose().position.y, 0.2f, 0.03f) << geometry.index();
        for (Actor* actor : std::initializer_list<Actor*>{&ground, &body, &ball}) actor->LeaveScene();
    }
}

TEST_F(ShapeTest, TriangleBodiesTumbleToRestOnABox) {
    AddFloor();
    Rand random{1};
    const auto getTurn = [&] {
        return Vector3f{random.GetFloat(), random.GetFloat(), random.GetFloat()} * 5;
    };
    for (int i = 0; i < 20; ++i) {
        Body& gutter = AddBody(MakeCup({1, 0.05f, 0.05f}), {});
        gutter.SetPose({{0, 1, 0}, EulerToQuaternion(getTurn())});
        gutter.SetAngularVelocity(getTurn());
        for (int step = 0; step < 150; ++step) {
            Simulate(0.02f);
            // It falls by a metre.
            ASSERT_LT(Magnitude(gutter.GetVelocity()), 5) << "gutter " << i << ", step " << step;
        }
        EXPECT_NEAR(gutter.GetPose().position.y, 0.05f, 0.02f) << "gutter " << i;
        EXPECT_LT(Magnitude(gutter.GetVelocity()), 0.01f) << "gutter " << i;
        gutter.LeaveScene();
    }
}

TEST_F(ShapeTest, PlanksTumbleDownStairsWithoutJumps) {
    AddFloor();
    // Each step is a box, whose sides go down to the floor.
    const std::vector<uint32_t> faces = {1, 3, 5, 5, 3, 7, 0, 4, 2, 2, 4, 6, 2, 6, 3, 3, 6, 7,
                                         0, 1, 4, 4, 1, 5, 4, 5, 6, 6, 5, 7, 0, 2, 1, 1, 2, 3};
    std::vector<Vector3f> points;
    std::vector<uint32_t> triangles;
    for (int i = 1; i <= 5; ++i) {
        for (const uint32_t corner : faces)
            triangles.push_back(static_cast<uint32_t>(points.size()) + corner);
        const Vector3f center = Vector3f{0, 0.02f, 0.08f} * static_cast<float>(i);
        for (const Vector3f& corner : GetCorners({0.2f, center.y, 0.04f})) points.push_back(center + corner);
    }
    AddFixed(MeshGeometry{MakeTriangleMesh(points, triangles)});
    Rand random{1};
    constexpr int kPlanks = 100;
    float jumps = 0;
    for (int i = 0; i < kPlanks; ++i) {
        Body& plank = AddBody(BoxGeometry{{0.15f, 0.0125f, 0.04f}}, {});
        const Vector3f turn{random.GetFloat(), random.GetFloat(), random.GetFloat()};
        const Vector3f start{0.4f * random.GetFloat() - 0.2f, 1, 0.4f * random.GetFloat()};
        plank.SetPose({start, EulerToQuaternion(turn * 5)});
        Vector3f way;
        for (int step = 0; step < 100; ++step) {
            Simulate(0.02f);
            way += plank.GetVelocity() * 0.02f;
        }
        jumps += Magnitude(plank.GetPose().position - start - way);
        plank.LeaveScene();
    }
    // Those that slow down within a step are always off by a little.
    EXPECT_LT(jumps / kPlanks, 0.05f);
}

// The middle of the plank is lower than the edge on which it rests.
TEST_F(ShapeTest, APlankLeansOnTheEdgeOfAMesh) {
    AddFloor();
    AddFixed(MakeCup({1, 0.05f, 1}), {{1, 0.05f, 0}, QuaternionFromAxisAngle(Vector3f::xAxis, kPI)});
    constexpr float kAngle = 5 * kRadiansPerDegree;
    const Vector3f along{std::cos(kAngle), std::sin(kAngle), 0}, up{-std::sin(kAngle), std::cos(kAngle), 0};
    Body& plank = AddBody(BoxGeometry{{1, 0.02f, 0.2f}}, {});
    const Vector3f place = Vector3f{0, 0.1f, 0} - along * 0.15f + up * 0.02f;
    plank.SetPose({place, QuaternionFromAxisAngle(Vector3f::zAxis, kAngle)});
    Simulate(3);
    EXPECT_TRUE(IsNear(plank.GetPose().position, place, 0.02f));
    EXPECT_TRUE(plank.IsSleeping());
}

// A game that is loaded makes them inside each other, as deep as they rest.
TEST_F(ShapeTest, BeamsRestAcrossEachOthersEdges) {
    const Geometry beam = BoxGeometry{{0.1f, 0.1f, 1}};
    const Quaternionf onEdge = QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 4);
    const Vector3f place{0, 0.28f, 0};
    AddFixed(beam, {{}, onEdge});
    Body& body = AddBody(beam, {});
    body.SetRotationFrozen(true);
    body.SetPose({place, QuaternionFromAxisAngle(Vector3f::yAxis, 1) * onEdge});
    Simulate(2);
    EXPECT_TRUE(IsNear(body.GetPose().position, place, 0.01f));
}

// Its parts touch the top and both sides of the beam at the same edges.
TEST_F(ShapeTest, AClampStaysOnANarrowBeam) {
    AddFixed(BoxGeometry{{0.01f, 0.1f, 1}});
    Body& clamp = AddBody(BoxGeometry{{0.1f, 0.02f, 0.1f}}, {0, 0.12f, 0});
    ShapeDescription arm;
    for (const float side : {-1.0f, 1.0f}) {
        arm.geometry = BoxGeometry{{0.045f, 0.05f, 0.1f}};
        arm.pose.position = {side * 0.055f, -0.07f, 0};
        clamp.AddShape(arm);
    }
    Simulate(2);
    EXPECT_NEAR(clamp.GetPose().position.y, 0.12f, 0.02f);
    // Also while one arm is pressed against it.
    scene.defaultSurface = {};
    for (int step = 0; step < 50; ++step) {
        clamp.AddForce({20, 0, 0}, kForce);
        scene.Simulate(0.02f);
    }
    EXPECT_TRUE(IsNear(clamp.GetPose().position, {0, 0.12f, 0}, 0.02f));
}

TEST_F(ShapeTest, QueriesFindActorsAfterRandomMovesAndRemovals) {
    Rand random{1};
    const auto getPosition = [&] { return Vector3f{random.GetFloat(), 0, random.GetFloat()} * 20; };
    std::vector<Actor*> actors;
    for (int i = 0; i < 100; ++i) {
        actors.push_back(&AddFixed(SphereGeometry{0.5f}));
        actors.push_back(&AddBody(SphereGeometry{0.5f}, getPosition()));
    }
    scene.SetGravity({0, 0, 0});
    for (int round = 0; round < 10; ++round) {
        for (Actor* actor : actors) {
            if (random.GetFloat() < 0.5f) actor->SetPose({getPosition()});
            random.GetFloat() < 0.2f ? actor->LeaveScene() : actor->EnterScene(scene);
        }
        if (round % 2) Simulate(0.02f);
        const Vector3f center = getPosition();
        std::vector<Shape*> found;
        scene.FindOverlaps(center, center, 5, kAllLayers, found);
        EXPECT_EQ(std::ssize(found),
                  std::ranges::count_if(actors,
                                        [&](const Actor* actor) {
                                            return actor->GetScene() &&
                                                   Magnitude(actor->GetPose().position - center) < 5.5f;
                                        }))
            << round;
    }
}

TEST_F(ShapeTest, QueriesKeepToLayersAndDistance) {
    const auto addBall = [&](float x, uint32_t layer, bool isTrigger) {
        Actor& actor = AddFixed(SphereGeometry{0.5f}, {{x, 0, 0}});
        actor.GetShapes()[0]->SetLayer(layer);
        actor.GetShapes()[0]->SetTrigger(isTrigger);
    };
    addBall(2, 1, false);
    addBall(4, 2, true);
    addBall(6, 1, false);
    const Ray ray{{0, 0, 0}, {1, 0, 0}};
    std::vector<RayHit> hits;
    const auto count = [&](float distance, uint32_t mask) {
        scene.RaycastAll({ray, distance, mask}, hits);
        return hits.size();
    };
    EXPECT_EQ(count(kFar, kAllLayers), 3u);
    EXPECT_EQ(count(kFar, 1 << 1), 2u);
    EXPECT_EQ(count(kFar, 0), 0u);
    EXPECT_EQ(count(4, kAllLayers), 2u);
    RayHit nearest;
    ASSERT_TRUE(scene.Raycast({ray, kFar, 1 << 2}, nearest));
    EXPECT_FLOAT_EQ(nearest.distance, 3.5f);
    EXPECT_FALSE(scene.Raycast({ray, 1, kAllLayers}, nearest));

    // Of cards in one place, a ray always meets the same one.
    std::vector<Actor*> cards;
    for (int i = 0; i < 5; ++i) cards.push_back(&AddFixed(BoxGeometry{{1, 0.1f, 1}}, {{0, -5, 0}}));
    for (Actor* card : cards) {
        card->SetPose({{50, 0, 0}});
        card->SetPose({{0, -5, 0}});
        ASSERT_TRUE(scene.Raycast({{{0, 0, 0}, {0, -1, 0}}, kFar, kAllLayers}, nearest));
        EXPECT_EQ(&nearest.shape->GetActor(), cards.back());
    }

    EXPECT_TRUE(scene.OverlapsAny({2, 1, 0}, {2, 1, 0}, 0.51f, 1 << 1));
    EXPECT_FALSE(scene.OverlapsAny({2, 1, 0}, {2, 1, 0}, 0.49f, 1 << 1));
    std::vector<Shape*> shapes;
    scene.FindOverlaps({0, 0.6f, 0}, {10, 0.6f, 0}, 0.2f, kAllLayers, shapes);
    EXPECT_EQ(shapes.size(), 3u);
}

TEST_F(ShapeTest, MassFollowsTheVolume) {
    const VolumeMoments box = GetBoxMoments({1, 0.5f, 2});
    // Two halves, and the hull around the corners, weigh and turn like the whole.
    VolumeMoments halves = GetBoxMoments({0.5f, 0.5f, 2}).TransformedBy({{0.5f, 0, 0}});
    halves.Add(GetBoxMoments({0.5f, 0.5f, 2}).TransformedBy({{-0.5f, 0, 0}}));
    const VolumeMoments hull = MakeHull(GetCorners({1, 0.5f, 2}))->GetMoments();
    for (const VolumeMoments& moments : {halves, hull}) {
        EXPECT_NEAR(moments.volume, 8, 1e-4f);
        EXPECT_TRUE(IsNear(moments.center, {0, 0, 0}, 1e-5f));
        EXPECT_TRUE(IsNear(moments.spread, box.spread, 1e-4f));
    }

    // The volume of a sheet is 0, but for rounding.
    for (int i = 0; i < 20; ++i) {
        const Quaternionf turn = EulerToQuaternion({static_cast<float>(i), 2.0f * static_cast<float>(i), 1});
        std::vector<Vector3f> sheet;
        for (int j = 0; j < 121; ++j)
            sheet.push_back(QuaternionRotateVector(
                turn, {0.2f * static_cast<float>(j % 11) - 0.7f, 0, 0.2f * static_cast<float>(j / 11) - 1}));
        const Vector3f center = MakeHull(sheet)->GetMoments().center;
        EXPECT_TRUE(IsNear(center, QuaternionRotateVector(turn, {0.3f, 0, 0}), 1e-4f)) << i;
    }

    Body& body = AddBody(BoxGeometry{{1, 0.5f, 2}}, {0, 0, 0}, 12);
    EXPECT_TRUE(IsNear(body.GetInertia(), {17, 20, 5}, 1e-4f));
    ShapeDescription second;
    second.geometry = BoxGeometry{{1, 0.5f, 2}};
    second.pose.position = {4, 0, 0};
    body.AddShape(second);
    body.UpdateMassFromShapes(2, 0);
    EXPECT_NEAR(body.GetMass(), 32, 1e-3f);
    EXPECT_TRUE(IsNear(body.GetCenterOfMass(), {2, 0, 0}));
    EXPECT_TRUE(IsNear(body.GetPose().position, {0, 0, 0}));
}

TEST_F(ShapeTest, InvalidGeometryIsRejected) {
    EXPECT_EQ(MakeTriangleMesh({{0, 0, 0}}, {0, 1, 2}, false), nullptr);
    EXPECT_EQ(MakeTriangleMesh({{0, 0, 0}}, {}, false), nullptr);
    EXPECT_EQ(MakeHull(std::vector<Vector3f>(2)), nullptr);
    EXPECT_EQ(MakeHull({{0, 0, 0}, {0.1f, 0.3f, 0.7f}, {0.3f, 0.9f, 2.1f}, {0.7f, 2.1f, 4.9f}}), nullptr);
    EXPECT_EQ(HeightField::Create(1, 4, {1, 1, 1}, std::vector<float>(4)), nullptr);
    EXPECT_EQ(HeightField::Create(2, 2, {1, 1, 1}, std::vector<float>(5)), nullptr);
    EXPECT_EQ(HeightField::Create(2, 2, {1, kFar, 1}, std::vector<float>(4)), nullptr);
    const float none = std::numeric_limits<float>::quiet_NaN();
    Actor actor{Pose{}};
    for (const Geometry& geometry : {Geometry(SphereGeometry{none}), Geometry(BoxGeometry{{1, kFar, 1}}),
                                     Geometry(MeshGeometry{nullptr})}) {
        ShapeDescription description;
        description.geometry = geometry;
        EXPECT_EQ(actor.AddShape(description), nullptr);
    }
    // Flat hulls and single triangles are real.
    EXPECT_NE(MakeHull(std::vector<Vector3f>{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, 1}}), nullptr);
    const auto triangle = MakeTriangleMesh({{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}}, {0, 1, 2}, false);
    AddFixed(MeshGeometry{triangle});
    Body& ball = AddBody(SphereGeometry{0.1f}, {-0.5f, 1, 0.5f});
    Simulate(2);
    EXPECT_NEAR(ball.GetPose().position.y, 0.1f, 0.02f);
}
