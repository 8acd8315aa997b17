#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

class CharacterTest : public KitTest {
 protected:
    static constexpr float kFeet = 1;
    static constexpr float kFrame = 1.0f / 30;

    CharacterTest() { AddFloor(); }

    // A capsule that is 2 metres high.
    void Make(const Vector3f& feet, float slopeLimitDegrees = 45, float stepOffset = 0.3f,
              float radius = 0.3f) {
        ControllerSettings settings;
        settings.radius = radius;
        settings.height = 2 * (kFeet - radius);
        settings.slopeLimit = std::cos(slopeLimitDegrees * kRadiansPerDegree);
        settings.stepOffset = stepOffset;
        m_Controller =
            std::make_unique<CapsuleController>(feet + Vector3f{0, kFeet, 0}, settings, nullptr, 0);
        m_Controller->EnterScene(scene);
        m_Fall = 0;
    }
    // Walks with gravity, as games do. Returns the sides that collided in the last frame.
    CollisionSide Walk(const Vector3f& velocity, float seconds, float frameTime = kFrame) {
        CollisionSide sides = {};
        for (int frame = 0; frame < seconds / frameTime - 0.5f; ++frame) {
            scene.BeginFrame(frameTime);
            m_Fall = sides & kBelow ? 0 : m_Fall - 9.81f * frameTime;
            sides = m_Controller->Move((velocity + Vector3f{0, m_Fall - 1, 0}) * frameTime, 0, hits);
        }
        return sides;
    }
    CollisionSide Move(const Vector3f& displacement) { return m_Controller->Move(displacement, 0, hits); }
    void Place(const Vector3f& feet) { m_Controller->SetPose({feet + Vector3f{0, kFeet, 0}}); }
    Vector3f GetFeet() const { return m_Controller->GetPosition() - Vector3f{0, kFeet, 0}; }
    const Actor* GetCharacter() const { return m_Controller.get(); }

    std::vector<ControllerHit> hits;

 private:
    std::unique_ptr<CapsuleController> m_Controller;
    float m_Fall = 0;
};

// A block whose top is at a height, from x = 0 to 10.
static Geometry MakeMeshBlock(float height) {
    const std::vector<Vector3f> points = {{0, 0, -9},     {0, 0, 9},        {0, height, -9},
                                          {0, height, 9}, {10, height, -9}, {10, height, 9}};
    return MeshGeometry{MakeTriangleMesh(points, {0, 1, 3, 0, 3, 2, 2, 3, 5, 2, 5, 4})};
}

// Neither the speed, the frame rate, the radius nor the slope limit has a say in which steps are climbed.
TEST_F(CharacterTest, ClimbsStepsUpToItsLimit) {
    const struct {
        float speed, frameTime, radius, slopeLimit, sideways;
    } walkers[] = {{3, kFrame, 0.3f, 45, 0},
                   {0.5f, kFrame, 0.3f, 45, 0},
                   {0.5f, kFrame / 4, 0.3f, 45, 0},
                   {1.5f, kFrame, 0.15f, 45, 0},
                   {1, kFrame, 0.8f, 10, 0},
                   {1, kFrame, 0.5f, 90, 0},
                   {9, kFrame, 0.5f, 90, 0},
                   {1, kFrame, 0.4f, 45, 2},
                   // These two end a move exactly in touch with the step.
                   {6, kFrame / 8, 0.3f, 90, 0},
                   {6, kFrame / 2, 0.1f, 45, 0}};
    for (const bool isMesh : {false, true}) {
        for (const float height : {0.1f, 0.2f, 0.29f, 0.32f, 0.6f}) {
            Actor& step = isMesh ? AddFixed(MakeMeshBlock(height))
                                 : AddFixed(BoxGeometry{{5, height / 2, 9}}, {{5, height / 2, 0}});
            for (const auto& w : walkers) {
                SCOPED_TRACE(testing::Message()
                             << "mesh " << isMesh << ", height " << height << ", walker " << &w - walkers);
                Make({-w.radius - 0.1f, 0.01f, 0}, w.slopeLimit, 0.3f, w.radius);
                const CollisionSide sides =
                    Walk(Vector3f{1, 0, w.sideways} * w.speed, (w.radius + 0.6f) / w.speed, w.frameTime);
                EXPECT_NEAR(GetFeet().y, height < 0.3f ? height : 0, 0.02f);
                EXPECT_EQ(sides, height < 0.3f ? kBelow : kBelow | kSides);
            }
            // The step may also come towards the character.
            const Vector3f start = step.GetPose().position;
            for (const float speed : {0.5f, 8.0f}) {
                Make({-1, 0.01f, 0});
                for (float way = 0; way < 1.5f; way += speed * kFrame) {
                    scene.Simulate(kFrame);
                    step.SetPose({start - Vector3f{way, 0, 0}});
                    Walk({0, 0, 0}, kFrame);
                }
                EXPECT_NEAR(GetFeet().y, height < 0.3f ? height : 0, 0.02f) << height << ", " << speed;
                EXPECT_EQ(GetFeet().x > -1.01f, height < 0.3f) << height << ", " << speed;
            }
            step.LeaveScene();
        }
    }
}

TEST_F(CharacterTest, ClimbsStairsAndRoundLogs) {
    // Each step is two tiles wide. The character walks along their seam, at a place that rounding moves.
    constexpr float kTileWidth = 1.3f, kSeam = 3.3f;
    for (const auto& [rise, tread] : {std::pair{0.25f, 0.2f}, {0.2f, 0.3f}}) {
        std::vector<Actor*> tiles;
        for (const float i : {0.0f, 1.0f, 2.0f, 3.0f})
            for (const float side : {-0.5f, 0.5f})
                tiles.push_back(&AddFixed(BoxGeometry{{5, rise / 2, kTileWidth / 2}},
                                          {{6 + i * tread, (i + 0.5f) * rise, kSeam + side * kTileWidth}}));
        for (const float radius : {0.2f, 0.5f}) {
            for (const float speed : {0.5f, 2.0f, 4.0f, 9.0f}) {
                Make({0, 0.01f, kSeam}, 45, 0.3f, radius);
                Walk({speed, 0, 0}, 3 / speed);
                EXPECT_NEAR(GetFeet().y, 4 * rise, 0.02f)
                    << "tread " << tread << ", radius " << radius << ", speed " << speed;
            }
        }
        // Scripts may slide back from what is steep.
        Make({0.5f, 0.01f, kSeam});
        for (int i = 0; i < 60; ++i) {
            Walk({1, 0, 0}, kFrame);
            const auto isGround = [](const ControllerHit& hit) { return hit.direction.y < 0; };
            const auto ground = std::ranges::find_if(hits, isGround);
            ASSERT_NE(ground, hits.end());
            EXPECT_GT(ground->normal.y, 0.9f) << "tread " << tread << " at " << GetFeet().x;
        }
        for (Actor* tile : tiles) tile->LeaveScene();
    }
    AddFixed(CapsuleGeometry{0.12f, 2}, {{1, 0.12f, 5}, QuaternionFromAxisAngle(Vector3f::xAxis, kPI / 2)});
    for (const float speed : {0.5f, 4.0f}) {
        Make({0, 0.01f, 5});
        Walk({speed, 0, 0}, 3 / speed);
        EXPECT_GT(GetFeet().x, 2.5f) << speed;
    }
}

TEST_F(CharacterTest, StaysGroundedDownTheStairs) {
    constexpr float kRise = 0.15f, kTread = 0.5f, kShortFrame = 1.0f / 60;
    for (const float i : {0.0f, 1.0f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f, 7.0f})
        AddFixed(BoxGeometry{{1 + i * kTread, kRise / 2, 2}}, {{0, (7.5f - i) * kRise, 0}});
    Make({0, 8 * kRise + 0.01f, 0}, 45, 0.3f, 0.35f);
    float fall = -1;
    int framesInAir = 0;
    for (int i = 0; i < 140; ++i) {
        const bool isGrounded = (Move({2 * kShortFrame, fall * kShortFrame, 0}) & kBelow) != 0;
        fall = (isGrounded ? 0 : fall) - 9.81f * kShortFrame;
        if (!isGrounded) ++framesInAir;
    }
    EXPECT_LT(GetFeet().y, kRise);
    EXPECT_LT(framesInAir, 10);
}

TEST_F(CharacterTest, WalksUpSlopesUpToItsLimitAndStaysThere) {
    const struct {
        float stepOffset, radius, frameTime;
    } walkers[] = {
        {0.3f, 0.3f, kFrame}, {0, 0.5f, kFrame}, {0.1f, 0.9f, kFrame / 4}, {0.6f, 0.3f, kFrame / 4}};
    for (const float degrees : {3.0f, 10.0f, 20.0f, 44.0f, 47.0f, 70.0f}) {
        // A ramp that rises from x = 2.
        const float angle = degrees * kRadiansPerDegree;
        const Vector3f along{std::cos(angle), std::sin(angle), 0}, up{-std::sin(angle), std::cos(angle), 0};
        const Vector3f center = Vector3f{2, 0, 0} + along * 5 - up * 0.1f;
        Actor& ramp =
            AddFixed(BoxGeometry{{5, 0.1f, 5}}, {center, QuaternionFromAxisAngle(Vector3f::zAxis, angle)});
        for (const auto& w : walkers) {
            SCOPED_TRACE(testing::Message() << degrees << " degrees, walker " << &w - walkers);
            Make({0, 0.01f, 0}, 45, w.stepOffset, w.radius);
            Walk({2, 0, 0}, 2.5f, w.frameTime);
            const Vector3f feet = GetFeet();
            if (degrees > 45) {
                EXPECT_LT(feet.y, 0.05f);
                continue;
            }
            EXPECT_GT(feet.x, 3);
            EXPECT_EQ(Walk({0, 0, 0}, 1), kBelow);
            EXPECT_TRUE(IsNear(GetFeet(), feet, 0.01f));
            // Walking down, it never loses the ground.
            for (int i = 0; i < 10; ++i) EXPECT_EQ(Walk({-2, 0, 0}, kFrame) & kBelow, kBelow);
        }
        // The ramp may also come towards the character, and takes it along only if it is too steep.
        Make({0, 0.01f, 0});
        const Pose pose = ramp.GetPose();
        for (float way = 0; way < 4; way += 0.1f) {
            ramp.SetPose({pose.position - Vector3f{way, 0, 0}, pose.rotation});
            Walk({0, 0, 0}, 0.02f, 0.02f);
        }
        if (degrees < 45) {
            EXPECT_NEAR(GetFeet().x, 0, 0.01f) << degrees;
            EXPECT_GT(GetFeet().y, 1.8f * std::tan(angle)) << degrees;
        } else {
            EXPECT_LT(GetFeet().x, -1) << degrees;
        }
        ramp.LeaveScene();
    }
}

TEST_F(CharacterTest, SlidesAlongWallsAndStopsInCorners) {
    AddFixed(BoxGeometry{{0.5f, 2, 5}}, {{2.5f, 2, 0}});
    Make({0, 0.01f, 0});
    EXPECT_EQ(Walk({2, 0, 1}, 2), kSides | kBelow);
    EXPECT_TRUE(IsNear(GetFeet(), {1.7f, 0, 2}, 0.03f));
    AddFixed(BoxGeometry{{5, 2, 0.5f}}, {{0, 2, 4}});
    Walk({2, 0, 1}, 2);
    EXPECT_TRUE(IsNear(GetFeet(), {1.7f, 0, 3.2f}, 0.03f));
    EXPECT_EQ(hits.size(), 3u) << "two walls and the floor";
}

TEST_F(CharacterTest, GetsOutOfAPostOnTheSameAxis) {
    for (const float offset : {0.0f, 0.4f}) {
        Actor& post = AddFixed(CapsuleGeometry{0.3f, 1.4f}, {{0, 1 + offset, 0}});
        Make({0, 0, 0});
        Walk({0, 0, 2}, 1);
        EXPECT_GT(Magnitude(GetFeet()), 1) << offset;
        post.LeaveScene();
    }
}

TEST_F(CharacterTest, FitsThroughADoorOfItsOwnSize) {
    AddFixed(BoxGeometry{{1, 0.5f, 1}}, {{2, 2.5f, 0}});
    for (const float side : {-1.3f, 1.3f}) AddFixed(BoxGeometry{{1, 1, 1}}, {{2, 1, side}});
    Make({0, 0.01f, 0});
    Walk({2, 0, 0}, 2);
    EXPECT_NEAR(GetFeet().x, 4, 0.01f);
}

TEST_F(CharacterTest, TurnsBackWhereTheRoofMeetsTheFloor) {
    const auto addSlope = [&](float angle, float height) {
        const Quaternionf slope = QuaternionFromAxisAngle(Vector3f::zAxis, angle);
        AddFixed(BoxGeometry{{5, 0.5f, 2}},
                 {QuaternionRotateVector(slope, {5, height > 0 ? 0.5f : -0.5f, 0}) + Vector3f{0, height, 0},
                  slope});
    };
    addSlope(0.4f, 0);
    addSlope(0.2f, 2.8f);
    Make({-1, 0.01f, 0});
    Walk({6, 0, 0}, 2);
    const float end = GetFeet().x;
    Walk({-6, 0, 0}, 0.5f);
    EXPECT_LT(GetFeet().x, end - 2);
}

TEST_F(CharacterTest, StaysAboveTheGroundWhenALiftComesDown) {
    AddFixed(MakeMeshBlock(3));
    Make({5, 3.01f, 0});
    Actor& lift = AddFixed(BoxGeometry{{1, 0.1f, 1}});
    for (float height = 5.2f; height > 3.5f; height -= 0.05f) {
        lift.SetPose({{5.2f, height, 0.1f}});
        Walk({0, 0, 0}, kFrame);
        EXPECT_GT(GetFeet().y, 2.9f) << height;
    }
}

TEST_F(CharacterTest, DoesNotPushBodies) {
    const Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {2, 0.5f, 0});
    Make({0, 0.01f, 0.4f});
    Simulate(0.5f);
    for (int i = 0; i < 150; ++i) {
        Walk({2, 0, i % 20 < 10 ? 1.0f : -1.0f}, 0.02f, 0.02f);
        scene.Simulate(0.02f);
    }
    EXPECT_NEAR(crate.GetPose().position.x, 2, 0.01f);

    // Nor does it hold the one that it stands on.
    Body& raft = AddBody(BoxGeometry{{2, 0.5f, 2}}, {0, 19.5f, 0});
    raft.SetUsesGravity(false);
    Make({0, 20.01f, 0});
    Walk({0, 0, 0}, 0.1f);
    raft.SetVelocity({0, 1, 0});
    for (int i = 0; i < 50; ++i) {
        scene.Simulate(0.02f);
        Walk({0, 0, 0}, 0.02f, 0.02f);
    }
    EXPECT_TRUE(IsNear(raft.GetVelocity(), {0, 1, 0}, 0.001f));
    EXPECT_NEAR(GetFeet().y, 21, 0.03f);
}

TEST_F(CharacterTest, StandsFirmWhenABallRollsAgainstItsFeet) {
    Make({0, 0.01f, 0});
    Walk({0, 0, 0}, 0.1f);
    const Vector3f feet = GetFeet();
    Body& ball = AddBody(SphereGeometry{0.25f}, {0, 0.25f, 1}, 0.5f);
    ball.SetVelocity({0, 0, -2});
    for (int i = 0; i < 50; ++i) {
        scene.Simulate(0.02f);
        Walk({0, 0, 0}, 0.02f, 0.02f);
    }
    EXPECT_TRUE(IsNear(GetFeet(), feet, 0.01f));
    EXPECT_GT(ball.GetPose().position.z, 0.5f);
}

// Scripts take him along with the ground that he reports, and burn him on lava.
TEST_F(CharacterTest, ReportsTheFloorBelowASuitcaseThatItTouchesButNotBelowBoards) {
    const auto isFloor = [](const ControllerHit& hit) { return !hit.shape->GetActor().IsDynamic(); };
    Make({0, 0.01f, 0});
    // Its upper edge is 1 cm within the round end of the capsule.
    AddBody(BoxGeometry{{0.4f, 0.05f, 0.25f}}, {0, 0.05f, 0.46f});
    for (int frame = 0; frame < 10; ++frame) {
        Walk({0, 0, 0}, kFrame);
        EXPECT_TRUE(std::ranges::any_of(hits, isFloor)) << frame;
    }

    for (const float x : {10.0f, 10.8f, 11.6f}) AddBody(BoxGeometry{{0.3f, 0.02f, 1}}, {x, 0.02f, 0}, 30);
    Make({10, 0.05f, 0});
    for (int frame = 0; frame < 20; ++frame) {
        Move(Vector3f{2, -2.5f, 0} * kFrame);
        EXPECT_TRUE(std::ranges::none_of(hits, isFloor)) << "at " << GetFeet().x;
    }
}

// Scripts kick what the character reports on its way, but not what it walks on.
TEST_F(CharacterTest, RunsAgainstFootballsAtAnySlopeLimit) {
    for (const float slopeLimit : {45.0f, 90.0f}) {
        Actor& ball = AddBody(SphereGeometry{0.11f}, {1, 0.11f, 0}, 0.4f);
        Make({0, 0.01f, 0}, slopeLimit);
        CollisionSide sides = {};
        for (int i = 0; i < 30; ++i) sides |= Walk({3, 0, 0}, 0.02f, 0.02f);
        EXPECT_EQ(sides, kSides | kBelow) << slopeLimit;
        ball.LeaveScene();
    }
}

TEST_F(CharacterTest, StopsTheWagonFromWhichItWasSetDown) {
    Body& wagon = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    Make({0, 1.01f, 0});
    Walk({0, 0, 0}, 0.1f);
    Place({0, 0, 2});
    wagon.SetVelocity({0, 0, 6});
    Simulate(1);
    EXPECT_LT(wagon.GetPose().position.z, 1.3f);
}

TEST_F(CharacterTest, IsPushedAlongAndOverAKerbByThinDoors) {
    AddFixed(BoxGeometry{{5, 0.1f, 5}}, {{0, 0.1f, 8}});
    const Geometry panel = BoxGeometry{{2, 1.5f, 0.05f}};
    const auto getPose = [](float way) { return Pose{{0, 1.6f, way - 4}}; };
    for (const auto& [speed, stepsInFrame] :
         {std::pair{1.0f, 2}, {8.0f, 2}, {20.0f, 2}, {30.0f, 2}, {10.0f, 12}}) {
        const float frameTime = 0.02f * static_cast<float>(stepsInFrame);
        Body& door = AddBody(panel, getPose(0).position);
        door.SetKinematic(true);
        Make({0, 0.01f, 0});
        Walk({0, 0, 0}, 0.1f);
        for (int step = 1; door.GetPose().position.z < 10; ++step) {
            door.MoveTo(getPose(speed * 0.02f * static_cast<float>(step)));
            scene.Simulate(0.02f);
            if (step % stepsInFrame == 0) Walk({0, 0, 0}, frameTime, frameTime);
        }
        Walk({0, 0, 0}, 0.1f);
        EXPECT_GT(GetFeet().z, 10) << speed;
        door.LeaveScene();

        // Scripts may move it by its transform, before or after the character.
        for (const bool isFirst : {true, false}) {
            Actor& wall = AddFixed(panel, getPose(0));
            Place({0, 0.01f, 0});
            for (int frame = 1; wall.GetPose().position.z < 10; ++frame) {
                if (!isFirst) Walk({0, 0, 0}, 0.02f, 0.02f);
                wall.SetPose(getPose(speed * 0.02f * static_cast<float>(frame)));
                if (isFirst) Walk({0, 0, 0}, 0.02f, 0.02f);
                scene.Simulate(0.02f);
            }
            Walk({0, 0, 0}, 0.02f, 0.02f);
            EXPECT_GT(GetFeet().z, 10) << speed << ", " << isFirst;
            wall.LeaveScene();
        }
    }
    // A slow one pushes him evenly.
    Body& slow = AddBody(panel, getPose(0).position);
    slow.SetKinematic(true);
    Place({0, 0.01f, -3.6f});
    for (int step = 1; step < 200; ++step) {
        const float start = GetFeet().z;
        slow.MoveTo(getPose(0.002f * static_cast<float>(step)));
        scene.Simulate(0.02f);
        Walk({0, 0, 0}, 0.02f, 0.02f);
        EXPECT_LT(GetFeet().z - start, 0.003f) << step;
    }
    EXPECT_GT(GetFeet().z, -3.4f);
}

// Without a body of its own, it is a shape of the raft that carries the character.
TEST_F(CharacterTest, WalksWithAShieldOnARaft) {
    Body& raft = AddBody(BoxGeometry{{5, 0.1f, 5}}, {0, 0.1f, 0});
    raft.SetKinematic(true);
    ShapeDescription description;
    description.geometry = BoxGeometry{{0.4f, 0.5f, 0.05f}};
    description.pose.position = {0, 1, 0.4f};
    const Shape* shield = raft.AddShape(description);
    scene.findParent = [&](const Actor& actor) { return &actor == GetCharacter() ? &raft : nullptr; };
    scene.findOwner = [&](const Shape& shape) {
        return &shape == shield ? GetCharacter() : &shape.GetActor();
    };
    Make({0, 0.21f, 0});
    Walk({0, 0, 2}, 1);
    EXPECT_TRUE(IsNear(GetFeet(), {0, 0.21f, 2}, 0.1f));
}

TEST_F(CharacterTest, StaysWhereADoorSnapsOpenBesideIt) {
    Actor& door = AddFixed(BoxGeometry{{0.75f, 1.25f, 0.05f}}, {{0.8f, 1.3f, 0}});
    Make({1.2f, 0.01f, 0.5f});
    for (int frame = 0; frame < 6; ++frame) {
        if (frame == 3) door.SetPose({{0, 1.3f, 0.8f}, QuaternionFromAxisAngle(Vector3f::yAxis, -kPI / 2)});
        Walk({0, 0, 0}, kFrame);
        scene.Simulate(0.02f);
    }
    EXPECT_TRUE(IsNear(GetFeet(), {1.2f, 0.01f, 0.5f}, 0.02f));
}

TEST_F(CharacterTest, StandsOnASlopeThatRises) {
    for (const float degrees : {10.0f, 40.0f, 60.0f}) {
        const Quaternionf tilt = QuaternionFromAxisAngle(Vector3f::xAxis, degrees * kRadiansPerDegree);
        const auto getPose = [&](int frame) { return Pose{{0, 0.1f * static_cast<float>(frame), 0}, tilt}; };
        Actor& lift = AddFixed(BoxGeometry{{5, 0.1f, 5}}, getPose(0));
        Make({0, 0.6f, 0}, degrees + 5, 0);
        Walk({0, 0, 0}, 0.5f);
        const Vector3f start = GetFeet();
        for (int frame = 1; frame < 60; ++frame) {
            lift.SetPose(getPose(frame));
            Walk({0, 0, 0}, kFrame);
        }
        EXPECT_NEAR(GetFeet().z, start.z, 0.05f) << degrees;
        lift.LeaveScene();
    }
}

TEST_F(CharacterTest, IsSweptAlongByABarThatTurnsUnlessItWaits) {
    const auto getPose = [](float angle) {
        return Pose{{0, 1.1f, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, angle)};
    };
    const struct {
        const char* name;
        bool isNew;
        int stepsPerMove;
        float turnInStep;
    } cases[] = {{"waits", false, 0, 0.1f},
                 {"has just been made", true, 0, 0.1f},
                 {"is moved after each step", false, 1, 0.1f},
                 {"is moved after each step, by a fast bar", false, 1, 0.3f},
                 {"takes turns with others", false, 3, 0.1f}};
    for (const auto& [name, isNew, stepsPerMove, turnInStep] : cases) {
        Body& bar = AddBody(BoxGeometry{{5, 1, 0.1f}}, {});
        bar.SetKinematic(true);
        bar.SetPose(getPose(1.05f));
        Make({3, 0.01f, 0});
        for (int frame = 0; !isNew && frame < 4; ++frame) {
            scene.Simulate(0.02f);
            scene.BeginFrame(0.02f);
        }
        int step = 0;
        for (float angle = 1.05f; angle > -0.9f; angle -= turnInStep) {
            bar.MoveTo(getPose(angle));
            scene.Simulate(0.02f);
            if (stepsPerMove == 0) continue;
            if (step++ % stepsPerMove == 0) Move({0, 0, 0});
            // In quick frames, no step takes place.
            for (int frame = 0; frame < 4; ++frame) scene.BeginFrame(0.005f);
        }
        Walk({0, 0, 0}, 0.04f, 0.04f);
        EXPECT_EQ(GetFeet().z > 2, isNew || stepsPerMove > 0) << name << ": " << GetFeet().z;
        bar.LeaveScene();
    }
}

TEST_F(CharacterTest, WalksAlongAVeryLongWall) {
    const auto road = MakeTriangleMesh({{-1, 0.5f, -500}, {-1, 0.5f, 500}, {1, 0.5f, -500}, {1, 0.5f, 500}},
                                       {0, 1, 2, 2, 1, 3});
    for (const Geometry& path : {Geometry(BoxGeometry{{1, 0.5f, 250}}), Geometry(MeshGeometry{road})}) {
        Actor& ground = AddFixed(path, {{20, 0.5f, 0}});
        Actor& wall = AddFixed(BoxGeometry{{0.5f, 2, 250}}, {{21, 2, 0}});
        Make({20, 1.01f, -8});
        EXPECT_EQ(Walk({1, 0, 4}, 2), kSides | kBelow);
        EXPECT_TRUE(IsNear(GetFeet(), {20.2f, 1, 0}, 0.03f)) << path.index();
        ground.LeaveScene();
        wall.LeaveScene();
    }
}

TEST_F(CharacterTest, ALongMoveOverAHeightFieldMeetsItsThinnestRidge) {
    constexpr size_t kSide = 513, kRidgeColumn = 257;
    std::vector<float> heights(kSide * kSide);
    for (size_t row = 0; row < kSide; ++row) heights[row * kSide + kRidgeColumn] = 5;
    AddFixed(HeightFieldGeometry{HeightField::Create(kSide, kSide, {0.25f, 1, 0.25f}, heights)},
             {{-64, 0, -64}});
    Make({-30, 0.2f, -30});
    EXPECT_TRUE(Move({60, 0, 60}) & kSides);
    EXPECT_NEAR(GetFeet().x, -0.3f, 0.1f);
    EXPECT_NEAR(GetFeet().z, 30, 0.5f);
}

TEST_F(CharacterTest, StayApartInARowWithoutGravityToo) {
    const Geometry panel = BoxGeometry{{0.5f, 2, 5}};
    AddFixed(panel, {{5, 2, 0}});
    for (const float fall : {0.02f, 0.0f}) {
        std::vector<std::unique_ptr<CapsuleController>> row;
        const auto add = [&](float x) {
            const ControllerSettings settings{.radius = 0.3f, .height = 1.4f};
            row.push_back(
                std::make_unique<CapsuleController>(Vector3f{x, kFeet + 0.01f, 0}, settings, nullptr, 0));
            row.back()->EnterScene(scene);
        };
        for (const float x : {0.0f, 1.0f, 2.0f}) add(x);
        Actor& wall = AddFixed(panel);
        for (float x = -1; x < 2.3f; x += 0.05f) {
            wall.SetPose({{std::min(x, 1.9f), 2, 0}});
            for (const auto& character : row) character->Move({0, -fall, 0}, 0, hits);
            scene.Simulate(kFrame);
        }
        for (const size_t i : {1, 2})
            EXPECT_GT(row[i]->GetPosition().x - row[i - 1]->GetPosition().x, 0.58f) << i << ", " << fall;
        // Whom a new character replaces is still there until the end of the frame.
        const float place = row[2]->GetPosition().x - 0.1f;
        add(place);
        row[3]->Move({0, -fall, 0}, 0, hits);
        EXPECT_NEAR(row[3]->GetPosition().x, place, 0.01f) << fall;
        wall.LeaveScene();
    }
}

TEST_F(CharacterTest, JumpsBesideWallsThatLeanButNotUpThem) {
    for (const float degrees : {-10.0f, -2.0f, 0.0f, 3.0f, 20.0f}) {
        const Quaternionf lean = QuaternionFromAxisAngle(Vector3f::zAxis, -degrees * kRadiansPerDegree);
        Actor& wall =
            AddFixed(BoxGeometry{{0.5f, 20, 5}}, {QuaternionRotateVector(lean, {0.5f, 0, 0}), lean});
        Make({-1, 0.01f, 0});
        Walk({2, 0, 0}, 1);
        EXPECT_EQ(Move({0, 0.5f, 0}) & kAbove, 0u) << degrees;
        EXPECT_NEAR(GetFeet().y, 0.5f, 0.03f) << degrees;
        Place({5 * std::tan(degrees * kRadiansPerDegree) - 0.5f, 5, 0});
        EXPECT_EQ(Walk({2, 0, 0}, 0.6f) & kBelow, 0u) << degrees << ": what it slides down is no ground";
        wall.LeaveScene();
    }
    // In a ditch it is.
    for (const float side : {-1.0f, 1.0f}) {
        const Quaternionf lean = QuaternionFromAxisAngle(Vector3f::zAxis, -side * 20 * kRadiansPerDegree);
        AddFixed(BoxGeometry{{0.5f, 5, 5}}, {QuaternionRotateVector(lean, {side * 0.6f, 0, 0}), lean});
    }
    Make({0, 2, 0});
    EXPECT_EQ(Walk({0, 0, 0}, 1), kBelow);
    EXPECT_GT(GetFeet().y, 0.1f);
}

TEST_F(CharacterTest, IsNotThrownUpAtTheEdgeOfWhatMoves) {
    float fallSpeed = 0;
    const auto move = [&](const Vector3f& velocity) {
        scene.BeginFrame(kFrame);
        fallSpeed += 9.81f * kFrame;
        if (Move((velocity - Vector3f::yAxis * fallSpeed) * kFrame) & kBelow) fallSpeed = 0;
        scene.Simulate(kFrame);
    };
    for (float angle = 0; angle < 2 * kPI; angle += kPI / 16) {
        Actor& raft = AddFixed(BoxGeometry{{1.5f, 0.15f, 1.5f}}, {{0, 0.15f, 0}});
        Make({0, 0.31f, 0}, 90);
        for (float x = 0; x < 0.5f; x += 0.5f * kFrame) {
            raft.SetPose({{x, 0.15f, 0}});
            const float before = GetFeet().y;
            move({3 * std::cos(angle), 0, 3 * std::sin(angle)});
            EXPECT_LT(GetFeet().y, before + 0.02f) << "as it steps off a raft at the angle " << angle;
        }
        raft.LeaveScene();
    }
    for (float beside = 0; beside < 0.45f; beside += 0.02f) {
        Actor& lift = AddFixed(BoxGeometry{{2, 0.1f, 2}}, {{0, -0.1f, 0}});
        Make({2 + beside, 0.01f, 0}, 90, 0.3f, 0.45f);
        for (float height = 0; height < 4; height += 7 * kFrame) {
            lift.SetPose({{0, height - 0.1f, 0}});
            move({});
            EXPECT_LT(GetFeet().y, height + 0.03f) << "with its middle " << beside << " m beside a lift";
        }
        lift.LeaveScene();
    }
}

TEST_F(CharacterTest, BumpsItsHeadAndStaysOnLifts) {
    AddFixed(BoxGeometry{{1, 0.1f, 1}}, {{0, 2.6f, 0}});
    Make({0, 0.01f, 0});
    EXPECT_EQ(Move({0, 1, 0}), kAbove);
    EXPECT_NEAR(GetFeet().y, 0.5f, 0.02f);

    Make({10, 0.01f, 0});
    EXPECT_EQ(Walk({0, 0, 0}, 0.1f), kBelow);
    EXPECT_EQ(Move({0.05f, 0, 0}), kBelow) << "without falling it stays on the ground";
    Body& lift = AddBody(BoxGeometry{{1, 0.1f, 1}}, {10, -0.1f, 0});
    lift.SetKinematic(true);
    for (int i = 1; i <= 60; ++i) {
        lift.MoveTo({{10, -0.1f + 0.02f * static_cast<float>(i), 0}});
        scene.Simulate(kFrame);
        Walk({0, 0, 0}, kFrame);
    }
    EXPECT_NEAR(GetFeet().y, 1.2f, 0.03f);
    for (float height = 1; height > 0; height -= 0.15f) {
        lift.SetPose({{10, height, 0}});
        EXPECT_EQ(Move({0, -0.03f, 0}), kBelow) << "it stays on a lift that sinks fast";
    }

    // In a slow frame, one may rise past its middle.
    for (const float speed : {2.0f, 4.0f, 6.0f}) {
        Body& fast = AddBody(BoxGeometry{{1, 0.1f, 1}}, {20, -0.1f, 0});
        fast.SetKinematic(true);
        Make({20, 0.01f, 0});
        float height = 0;
        for (const int steps : {1, 2, 2, 1, 2, 16}) {
            for (int step = 0; step < steps; ++step) {
                height += speed * 0.02f;
                fast.MoveTo({{20, height - 0.1f, 0}});
                scene.Simulate(0.02f);
            }
            const float frameTime = 0.02f * static_cast<float>(steps);
            Walk({0, 0, 0}, frameTime, frameTime);
            EXPECT_NEAR(GetFeet().y, height, 0.03f) << speed << ", " << steps;
        }
        fast.LeaveScene();
    }
}
