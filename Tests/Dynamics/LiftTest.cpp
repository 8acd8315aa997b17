#include <random>

#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

// Things beside what nothing stops: kinematic bodies, and colliders that scripts move.
class LiftTest : public KitTest {};

TEST_F(LiftTest, KinematicBodiesPushWhatIsInTheirWay) {
    scene.SetGravity({0, 0, 0});
    Body& pusher = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0, 0});
    pusher.SetKinematic(true);
    Body& pushed = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {1.5f, 0, 0});
    pusher.AddForce({1000, 0, 0}, kImpulse);
    for (int i = 1; i <= 50; ++i) {
        pusher.MoveTo({{static_cast<float>(i) * 0.02f, 0, 0}});
        scene.Simulate(0.02f);
        EXPECT_NEAR(pusher.GetVelocity().x, 1, 1e-3f);
    }
    EXPECT_NEAR(pushed.GetVelocity().x, 1, 0.1f);
    EXPECT_GT(pushed.GetPose().position.x, 1.9f);
    Simulate(0.1f);
    EXPECT_FLOAT_EQ(pusher.GetVelocity().x, 0);
    EXPECT_TRUE(pusher.IsSleeping());

    // What an animation takes back to its start does not bat away what stands there.
    Body& bystander = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {-10.95f, 0, 0});
    pusher.MoveTo({{-10, 0, 0}});
    Simulate(0.1f);
    EXPECT_FLOAT_EQ(pusher.GetPose().position.x, -10);
    EXPECT_LT(Magnitude(bystander.GetVelocity()), 1);
}

// In slow motion, steps are short.
TEST_F(LiftTest, LiftsThatStartAgainElsewhereThrowNothing) {
    AddFloor();
    for (const float step : {0.002f, 0.01f}) {
        Body &lift = AddBody(BoxGeometry{{1, 0.2f, 1}}, {0, 0.2f, 0}),
             &crate = AddBody(BoxGeometry{{0.3f, 0.3f, 0.3f}}, {0, 0.7f, 0});
        lift.SetKinematic(true);
        scene.Simulate(step);
        lift.MoveTo({{0, 1.6f, 0}});
        for (float time = 0; time < 0.5f; time += step) {
            scene.Simulate(step);
            ASSERT_LT(crate.GetVelocity().y, 5) << step;
        }
        for (Body* body : {&lift, &crate}) body->LeaveScene();
    }
}

TEST_F(LiftTest, KinematicLiftsCarryTheirLoad) {
    constexpr float kSpeed = 3;
    constexpr float kAllowedOffset = 0.02f;
    for (const float direction : {1.0f, -1.0f}) {
        Body& lift = AddBody(BoxGeometry{{1, 0.5f, 1}}, {0, -0.5f, 0});
        lift.SetKinematic(true);
        Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
        float top = 0;
        for (int step = 0; step < 100; ++step) {
            top += direction * kSpeed * 0.02f;
            lift.MoveTo({{0, top - 0.5f, 0}});
            scene.Simulate(0.02f);
        }
        EXPECT_NEAR(crate.GetPose().position.y - top, 0.5f, kAllowedOffset);
        EXPECT_NEAR(crate.GetVelocity().y, direction * kSpeed, 0.1f);
        lift.LeaveScene();
        crate.LeaveScene();
    }

    // Nothing stays in the air when its support is gone within one step.
    Body& trapdoor = AddBody(BoxGeometry{{1, 0.5f, 1}}, {0, -0.5f, 0});
    trapdoor.SetKinematic(true);
    const Body& sleeper = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    Simulate(1);
    ASSERT_TRUE(sleeper.IsSleeping());
    trapdoor.MoveTo({{0, -3, 0}});
    Simulate(2);
    EXPECT_NEAR(sleeper.GetPose().position.y, -2, kAllowedOffset);
}

// Scripts that move a transform in Update place its colliders before some steps only.
TEST_F(LiftTest, PlacedActorsTakeAlongWhatTheyTouch) {
    const auto isNewFrame = [](int step) { return step % 5 % 2 == 0; };
    for (const float way : {0.15f, -0.15f}) {
        Actor& lift = AddFixed(BoxGeometry{{2, 0.25f, 2}}, {{0, -0.25f, 0}});
        Body& plank = AddBody(BoxGeometry{{0.25f, 0.02f, 0.25f}}, {1.5f, 0.02f, 0});
        std::vector<Body*> loads{&plank};
        for (int i = 0; i < 5; ++i)
            loads.push_back(&AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f + static_cast<float>(i), 0}));
        Simulate(1);
        for (int step = 0; step < 50; ++step) {
            const Vector3f rise{0, isNewFrame(step) ? way : 0, 0};
            std::vector<Vector3f> expected;
            for (const Body* load : loads) expected.push_back(load->GetPose().position + rise);
            lift.SetPose({lift.GetPose().position + rise});
            scene.Simulate(0.02f);
            for (size_t i = 0; i < loads.size(); ++i)
                EXPECT_LT(Magnitude(loads[i]->GetPose().position - expected[i]), 0.005f);
        }
        // A lift that disappears leaves its load behind.
        const float height = plank.GetPose().position.y;
        lift.SetPose({{0, 100, 0}});
        scene.Simulate(0.02f);
        EXPECT_NEAR(plank.GetPose().position.y, height, 0.01f);
        for (Body* load : loads) load->LeaveScene();
    }

    AddFloor();
    Actor& door = AddFixed(BoxGeometry{{0.1f, 1, 1}}, {{-1, 1.1f, 0}});
    // The order in which they were made plays no part.
    Body& far = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {1.5f, 0.5f, 0});
    Body& near = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    Body& farthest = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {2.6f, 0.5f, 0});
    for (int step = 0; step < 50; ++step) {
        if (isNewFrame(step)) door.SetPose({door.GetPose().position + Vector3f{0.1f, 0, 0}});
        scene.Simulate(0.02f);
        EXPECT_GT(near.GetPose().position.x - door.GetPose().position.x, 0.5f);
        EXPECT_GT(far.GetPose().position.x - near.GetPose().position.x, 0.95f);
        EXPECT_GT(farthest.GetPose().position.x - far.GetPose().position.x, 0.95f);
    }
    Simulate(1);
    EXPECT_NEAR(near.GetPose().position.x - door.GetPose().position.x, 0.6f, 0.02f);

    // A body that is placed with the door, as children of one transform are, is not pushed as well.
    for (Body* body : {&far, &farthest}) body->LeaveScene();
    const Vector3f way{0.3f, 0, 0};
    const Vector3f expected = near.GetPose().position + way;
    for (Actor* actor : {&door, static_cast<Actor*>(&near)})
        actor->SetPose({actor->GetPose().position + way, actor->GetPose().rotation});
    scene.Simulate(0.02f);
    EXPECT_TRUE(IsNear(near.GetPose().position, expected, 0.01f));
}

TEST_F(LiftTest, ThingsByAPlacedWallAreLiftedAndPushed) {
    Actor& deck = AddFixed(BoxGeometry{{3, 0.25f, 3}}, {{0, -0.25f, 0}});
    Actor& wall = AddFixed(BoxGeometry{{0.05f, 1, 3}}, {{-0.25f, 1, 0}});
    const Body& plate = AddBody(BoxGeometry{{0.2f, 0.02f, 0.2f}}, {0, 0.02f, 0});
    const Body& ball = AddBody(SphereGeometry{0.2f}, {0.39f, 0.2f, 0}, 10);
    Simulate(0.5f);
    for (int step = 0; step < 30; ++step) {
        for (Actor* actor : {&wall, &deck})
            actor->SetPose({actor->GetPose().position + Vector3f{0.05f, 0.05f, 0}});
        scene.Simulate(0.02f);
        EXPECT_GT(plate.GetPose().position.x - wall.GetPose().position.x, 0.2f) << step;
        EXPECT_GT(plate.GetPose().position.y - deck.GetPose().position.y, 0.25f) << step;
        EXPECT_GT(ball.GetPose().position.x - plate.GetPose().position.x, 0.2f) << step;
    }
}

// A heap of crates, since a single one hardly ever gets into the wall.
TEST_F(LiftTest, APlacedWallPressesNothingIntoAnother) {
    AddFloor();
    AddFixed(BoxGeometry{{0.25f, 2, 6}}, {{0, 2, 0}});
    std::mt19937 random;
    const auto any = [&](float from, float to) {
        return std::uniform_real_distribution<float>(from, to)(random);
    };
    for (int round = 0; round < 100; ++round) {
        Actor& press = AddFixed(BoxGeometry{{0.5f, 2, 2}}, {{-4, 2, 0}});
        std::vector<Body*> crates;
        for (int i = 0; i < 8; ++i) {
            const Vector3f place{any(-3, -0.6f), 0.5f + 0.4f * static_cast<float>(i), any(-1, 1)};
            crates.push_back(&AddBody(BoxGeometry{{0.25f, 0.25f, 0.25f}}, place));
            crates.back()->SetPose({place, EulerToQuaternion({any(0, 3), any(0, 3), any(0, 3)})});
        }
        Simulate(1);
        for (float x = -4; x < -0.85f; x += 0.06f) {
            press.SetPose({{x, 2, 0}});
            scene.Simulate(0.02f);
        }
        Simulate(0.5f);
        for (Body* crate : crates) {
            const Vector3f place = crate->GetPose().position;
            EXPECT_TRUE(place.x < -0.25f || place.y > 4) << "in round " << round << ", at " << place.x;
            crate->LeaveScene();
        }
        press.LeaveScene();
    }
}

TEST_F(LiftTest, PlacedBodiesDoNotClimbSteepSlopes) {
    AddFloor();
    AddFixed(BoxGeometry{{9, 9, 9}}, {{9, 0, 0}, QuaternionFromAxisAngle(Vector3f::zAxis, -0.35f)});
    Body& player = AddBody(CapsuleGeometry{0.5f, 1}, {-5, 1, 0});
    player.SetRotationFrozen(true);
    for (int step = 0; step < 200; ++step) {
        player.SetPose({player.GetPose().position + Vector3f{0.07f, 0, 0}});
        scene.Simulate(0.02f);
        EXPECT_LT(player.GetPose().position.y, 2);
    }
}

TEST_F(LiftTest, WallsStopWhoIsMovedByHisTransform) {
    AddFloor();
    AddFixed(BoxGeometry{{0.5f, 2, 4}}, {{3, 2, 0}});
    // A ball has a single contact.
    for (const Geometry& geometry : {Geometry(CapsuleGeometry{0.5f, 1}), Geometry(SphereGeometry{0.5f})}) {
        for (const float speed : {2.0f, 5.0f, 20.0f}) {
            Body& hero = AddBody(geometry, {0, 1, 0});
            hero.SetRotationFrozen(true);
            for (int step = 0; step < 100; ++step) {
                hero.SetPose({hero.GetPose().position + Vector3f{speed * 0.02f, 0, 0}});
                scene.Simulate(0.02f);
            }
            EXPECT_NEAR(hero.GetPose().position.x, 2, 0.1f) << geometry.index() << " at " << speed;
            hero.LeaveScene();
        }
    }
}

TEST_F(LiftTest, WhoIsMovedByHisTransformPushesWhatIsLoose) {
    AddFloor();
    for (const Geometry& geometry :
         {Geometry(BoxGeometry{{0.5f, 0.5f, 0.5f}}), Geometry(SphereGeometry{0.5f})}) {
        for (const float speed : {2.0f, 5.0f, 10.0f}) {
            Body& hero = AddBody(CapsuleGeometry{0.5f, 1}, {-15, 1, 0});
            hero.SetRotationFrozen(true);
            Body& load = AddBody(geometry, {-12, 0.5f, 0});
            load.SetRotationFrozen(true);
            for (float way = 0; way < 20; way += speed * 0.02f) {
                hero.SetPose({hero.GetPose().position + Vector3f{speed * 0.02f, 0, 0}});
                scene.Simulate(0.02f);
            }
            EXPECT_GT(load.GetPose().position.x, hero.GetPose().position.x + 0.9f)
                << geometry.index() << " at " << speed;
            for (Body* body : {&hero, &load}) body->LeaveScene();
        }
    }
}

TEST_F(LiftTest, WallsDoNotFlingATrainOfCarts) {
    AddFloor();
    scene.defaultSurface.dynamicFriction = scene.defaultSurface.staticFriction = 0.05f;
    Actor& wall = AddFixed(BoxGeometry{{2, 2, 0.5f}}, {{0, 2, 1.1f}});
    JointDescription hinge = JointDescription::AllLocked();
    hinge.angular[0].freedom = kFree;
    const Quaternionf upright = QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2);
    std::vector<std::unique_ptr<Joint>> joints;
    Body& first = AddBody(BoxGeometry{{0.4f, 0.3f, 0.5f}}, {0, 0.3f, 0}, 40);
    Body* last = &first;
    for (int i = 1; i < 4; ++i) {
        Body& cart = AddBody(BoxGeometry{{0.4f, 0.3f, 0.5f}}, {0, 0.3f, -1.4f * static_cast<float>(i)}, 10);
        joints.push_back(std::make_unique<Joint>(nullptr, JointEnd{last, {{0, 0, -0.7f}, upright}},
                                                 JointEnd{&cart, {{0, 0, 0.7f}, upright}}, hinge));
        last = &cart;
    }
    for (int step = 0; step < 100; ++step) {
        // Scripts move it once a frame.
        if (step % 5 % 2 == 0) wall.SetPose({wall.GetPose().position - Vector3f{0, 0, 0.05f}});
        scene.Simulate(0.02f);
        EXPECT_GT(first.GetVelocity().z, -2) << step;
    }
}

// Games in a large world set it back to the origin, with all that is in it.
TEST_F(LiftTest, ThingsStayOnSlopesThatMoveWithThem) {
    const Quaternionf tilt = QuaternionFromAxisAngle(Vector3f::zAxis, 0.1f);
    Actor& ramp = AddFixed(BoxGeometry{{5, 0.5f, 5}}, {{}, tilt});
    Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {});
    crate.SetPose({QuaternionRotateVector(tilt, {0, 1, 0}), tilt});
    Simulate(1);
    for (const float way : {-1000.0f, 0.2f}) {
        const Vector3f expected = crate.GetPose().position + Vector3f{way, 0, 0};
        for (Actor* actor : {&ramp, static_cast<Actor*>(&crate)})
            actor->SetPose({actor->GetPose().position + Vector3f{way, 0, 0}, actor->GetPose().rotation});
        Simulate(0.1f);
        EXPECT_TRUE(IsNear(crate.GetPose().position, expected, 0.01f)) << way;
    }
    // One that moves alone sinks below its load.
    const float height = crate.GetPose().position.y;
    ramp.SetPose({ramp.GetPose().position + Vector3f{0.5f, 0, 0}, tilt});
    scene.Simulate(0.02f);
    EXPECT_NEAR(crate.GetPose().position.y, height - 0.05f, 0.005f);
}

TEST_F(LiftTest, SlowTurntablesTurnTheirLoad) {
    constexpr float kDegreesPerStep = 0.02f;
    Body& table = AddBody(BoxGeometry{{2, 0.5f, 2}}, {0, -0.5f, 0});
    table.SetKinematic(true);
    const Body& load = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    for (int step = 1; step <= 500; ++step) {
        const float angle = kRadiansPerDegree * kDegreesPerStep * static_cast<float>(step);
        table.MoveTo({{0, -0.5f, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, angle)});
        scene.Simulate(0.02f);
    }
    EXPECT_NEAR(2 * load.GetPose().rotation.y, 10 * kRadiansPerDegree, kRadiansPerDegree);
}

TEST_F(LiftTest, WhatAFastDrumTakesRoundStaysOnItsWall) {
    constexpr int kSides = 24;
    constexpr float kInnerRadius = 3, kSpeed = 16, kHalfSize = 0.3f, kGap = 0.3f;
    ShapeDescription side;
    side.geometry = BoxGeometry{{0.25f, 0.5f, 1}};
    const auto getTurn = [](float angle) { return QuaternionFromAxisAngle(Vector3f::zAxis, angle); };
    Body& drum = AddBody(BoxGeometry{{0.1f, 0.1f, 0.1f}}, {0, 0, 0});
    for (int i = 0; i < kSides; ++i) {
        side.pose.rotation = getTurn(2 * kPI * static_cast<float>(i) / kSides);
        side.pose.position = QuaternionRotateVector(side.pose.rotation, {kInnerRadius + 0.25f, 0, 0});
        drum.AddShape(side);
    }
    drum.SetKinematic(true);
    Body& crate =
        AddBody(BoxGeometry{{kHalfSize, kHalfSize, kHalfSize}}, {kInnerRadius - kHalfSize - kGap, 0, 0});
    Body& ball = AddBody(SphereGeometry{kHalfSize}, {kHalfSize + kGap - kInnerRadius, 0, 0});
    for (Body* load : {&crate, &ball}) {
        load->SetMaxAngularVelocity(kSpeed);
        load->SetAngularVelocity({0, 0, kSpeed});
        load->SetVelocity(Vector3f::Cross({0, 0, kSpeed}, load->GetPose().position));
    }
    for (int step = 1; step <= 100; ++step) {
        drum.MoveTo({{}, getTurn(kSpeed * 0.02f * static_cast<float>(step))});
        scene.Simulate(0.02f);
        for (const Body* load : {&crate, &ball})
            EXPECT_LT(Magnitude(load->GetPose().position), kInnerRadius - kHalfSize + 0.04f) << step;
    }
    for (const Body* load : {&crate, &ball})
        EXPECT_NEAR(Magnitude(load->GetPose().position), kInnerRadius - kHalfSize, 0.04f);
}

TEST_F(LiftTest, FastLiftsKeepSmallLoads) {
    Actor& lift = AddFixed(BoxGeometry{{1, 0.1f, 1}});
    Body& kinematicLift = AddBody(BoxGeometry{{1, 0.1f, 1}}, {5, 0, 0});
    kinematicLift.SetKinematic(true);
    const Body& load = AddBody(BoxGeometry{{0.05f, 0.05f, 0.05f}}, {0, 0.15f, 0});
    const Body& kinematicLoad = AddBody(BoxGeometry{{0.05f, 0.05f, 0.05f}}, {5, 0.15f, 0});
    Simulate(0.5f);
    for (int step = 1; step < 10; ++step) {
        const float height = 0.5f * static_cast<float>(step);
        lift.SetPose({{0, height, 0}});
        kinematicLift.SetPose({{5, height, 0}});
        scene.Simulate(0.02f);
        EXPECT_NEAR(load.GetPose().position.y - height, 0.15f, 0.02f);
        EXPECT_NEAR(kinematicLoad.GetPose().position.y - height, 0.15f, 0.02f);
    }
    // A long frame takes the lift further.
    scene.BeginFrame(0.2f);
    lift.SetPose({{0, 8, 0}});
    scene.Simulate(0.02f);
    EXPECT_NEAR(load.GetPose().position.y, 8.15f, 0.02f);
}

// The doors are not quite parallel.
TEST_F(LiftTest, ClosingDoorsDoNotShootOutWhatTheyMeet) {
    constexpr float kWay = 0.1f, kAngle = 0.05f;
    AddFloor();
    Actor& left = AddFixed(BoxGeometry{{0.1f, 1, 3}});
    Actor& right = AddFixed(BoxGeometry{{0.1f, 1, 3}});
    const Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    for (float distance = 1; distance > 0.4f; distance -= kWay) {
        left.SetPose({{-distance, 1.1f, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, kAngle)});
        right.SetPose({{distance, 1.1f, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, -kAngle)});
        const Vector3f before = crate.GetPose().position;
        scene.Simulate(0.02f);
        EXPECT_LT(Magnitude(crate.GetPose().position - before), 1.5f * kWay);
    }
}
