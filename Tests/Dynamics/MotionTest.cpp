#include <algorithm>
#include <numeric>

#include "Runtime/Dynamics/Kit/Contacts/TouchReports.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Utilities/ParallelFor.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

class MotionTest : public KitTest {};

TEST_F(MotionTest, ForceModesScaleByMassAndTime) {
    scene.SetGravity({0, 0, 0});
    const struct {
        ForceMode mode;
        // After one step of 0.02 s with a mass of 2 and an inertia of 4/3.
        float speed;
        float turn;
    } cases[] = {{kForce, 0.01f, 0.015f},
                 {kImpulse, 0.5f, 0.75f},
                 {kVelocityChange, 1, 1},
                 {kAcceleration, 0.02f, 0.02f}};
    for (const auto& c : cases) {
        Body& body = AddBody(BoxGeometry{{1, 1, 1}}, {0, 0, 0}, 2);
        body.AddForce({1, 0, 0}, c.mode);
        body.AddTorque({0, 1, 0}, c.mode);
        scene.Simulate(0.02f);
        EXPECT_TRUE(IsNear(body.GetVelocity(), {c.speed, 0, 0})) << c.mode;
        EXPECT_TRUE(IsNear(body.GetAngularVelocity(), {0, c.turn, 0}, 1e-4f)) << c.mode;
        scene.Simulate(0.02f);
        EXPECT_TRUE(IsNear(body.GetVelocity(), {c.speed, 0, 0})) << "a force lasts one step";
        body.LeaveScene();
    }
}

// Scripts compute such forces once a step, from the place where the body is then.
TEST_F(MotionTest, ForcesTowardsACentreKeepTheOrbit) {
    Body& planet = AddBody(SphereGeometry{0.5f}, {10, 0, 0});
    planet.SetUsesGravity(false);
    planet.SetVelocity({0, 0, 20});
    // Another force undoes its weight.
    Body& satellite = AddBody(SphereGeometry{0.05f}, {1, 0, 0});
    satellite.SetVelocity({0, 2, 0});
    for (int step = 0; step < 3000; ++step) {
        planet.AddForce(planet.GetPose().position * -4.0f, kForce);
        const Vector3f place = satellite.GetPose().position;
        satellite.AddForce(place * (-4 / std::pow(Magnitude(place), 3.0f)) - scene.GetGravity(), kForce);
        scene.Simulate(0.02f);
        ASSERT_NEAR(Magnitude(planet.GetPose().position), 10, 0.5f) << "in step " << step;
        ASSERT_NEAR(Magnitude(satellite.GetPose().position), 1, 0.05f) << "in step " << step;
    }
}

TEST_F(MotionTest, SteadyForcesCarryTheWeight) {
    AddFixed(BoxGeometry{{1, 1, 1}}, {{5, 1.5f, 0}});
    Body& drone = AddBody(SphereGeometry{0.5f}, {});
    Body& balloon = AddBody(SphereGeometry{0.5f}, {5, 0, 0});
    Body& rocket = AddBody(SphereGeometry{0.5f}, {10, 0, 0});
    Body& loaded = AddBody(BoxGeometry{{1, 0.5f, 1}}, {15, 0, 0});
    loaded.SetRotationFrozen(true);
    AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {15, 1, 0});
    Body& kicked = AddBody(SphereGeometry{0.5f}, {20, 0, 0});
    Body& stopped = AddBody(SphereGeometry{0.5f}, {25, 0, 0});
    const auto rubber = std::make_shared<Surface>(scene.defaultSurface);
    rubber->bounciness = 1;
    rubber->bounceCombine = kMaximum;
    Body& raft = AddBody(BoxGeometry{{2, 0.5f, 2}}, {30, 0, 0}, 1000);
    raft.SetRotationFrozen(true);
    Body& ball = AddBody(SphereGeometry{0.5f}, {30, 2, 0});
    ball.GetShapes()[0]->SetSurface(rubber);
    float highest = 0;
    for (int step = 0; step < 500; ++step) {
        rocket.AddForce({0, 9.81f, 0}, kForce);
        raft.AddForce({0, 9810, 0}, kForce);
        if (step > 400) highest = std::max(highest, ball.GetPose().position.y - raft.GetPose().position.y);
        loaded.AddForce({0, 2 * 9.81f, 0}, kForce);
        kicked.AddForce({0, 9.81f * 0.02f, 0}, kImpulse);
        stopped.SetVelocity({0, 0, 0});
        drone.AddForce({0, 9.81f, 0}, kSteadyForce);
        balloon.AddForce({0, 20, 0}, kSteadyForce);
        scene.Simulate(0.02f);
    }
    EXPECT_NEAR(drone.GetPose().position.y, 0, 0.001f);
    EXPECT_NEAR(rocket.GetPose().position.y, 0, 0.001f) << "by a force of each step";
    EXPECT_NEAR(kicked.GetPose().position.y, 0, 0.01f) << "by impulses";
    EXPECT_NEAR(stopped.GetPose().position.y, 0, 0.01f) << "by its velocity";
    EXPECT_NEAR(loaded.GetPose().position.y, 0, 0.01f) << "with a crate on it";
    EXPECT_NEAR(balloon.GetVelocity().y, 0, 0.001f) << "below a roof";
    EXPECT_NEAR(highest, 2, 0.01f) << "a ball that jumps on a raft in the air";
}

// Their weight sets in with the next step, which must not look as if scripts held them all in the air.
TEST_F(MotionTest, WhatWakesManyOthersGoesOnFalling) {
    scene.defaultSurface = {};
    for (int i = 0; i < 15; ++i) AddBody(SphereGeometry{0.5f}, {static_cast<float>(i), 0, 0}).PutToSleep();
    Body& ball = AddBody(SphereGeometry{0.5f}, {-1.05f, 0, 0});
    ball.SetVelocity({5, 0, 0});
    for (int step = 1; step <= 5; ++step) {
        scene.Simulate(0.02f);
        EXPECT_NEAR(ball.GetVelocity().y, -9.81f * 0.02f * static_cast<float>(step), 0.02f) << step;
    }
}

TEST_F(MotionTest, SlowThingsDriftOnInFreeSpace) {
    scene.SetGravity({0, 0, 0});
    Body& ball = AddBody(SphereGeometry{0.5f}, {});
    ball.SetVelocity({0.1f, 0, 0});
    Simulate(10);
    EXPECT_NEAR(ball.GetPose().position.x, 1, 0.001f);
}

// Without the gyroscopic torque it would spin on.
TEST_F(MotionTest, WhatSpinsAboutItsMiddleAxisTurnsOver) {
    scene.SetGravity({0, 0, 0});
    Body& racket = AddBody(BoxGeometry{{0.1f, 0.5f, 1}}, {});
    racket.SetMaxAngularVelocity(100);
    racket.SetAngularVelocity({1, 20, 0});
    const auto getSpin = [&] {
        return QuaternionRotateVector(
            QuaternionInverse(racket.GetPose().rotation * racket.GetInertiaRotation()),
            racket.GetAngularVelocity());
    };
    const auto getMomentum = [&] { return Magnitude(Scale(racket.GetInertia(), getSpin())); };
    const auto getEnergy = [&] { return Dot(Scale(racket.GetInertia(), getSpin()), getSpin()) / 2; };
    const float momentum = getMomentum(), energy = getEnergy();
    float lowest = 1;
    for (int step = 0; step < 500; ++step) {
        scene.Simulate(0.02f);
        lowest = std::min(lowest, QuaternionRotateVector(racket.GetPose().rotation, Vector3f::yAxis).y);
    }
    EXPECT_LT(lowest, -0.9f);
    EXPECT_NEAR(getMomentum(), momentum, 0.01f * momentum);
    EXPECT_NEAR(getEnergy(), energy, 0.01f * energy);
}

TEST_F(MotionTest, NonFiniteValuesAreIgnored) {
    Body& body = AddBody(SphereGeometry{1}, {1, 2, 3});
    const float none = std::numeric_limits<float>::quiet_NaN();
    body.SetPose({{none, 0, 0}});
    body.SetVelocity({0, none, 0});
    body.AddForce({std::numeric_limits<float>::infinity(), 0, 0}, kForce);
    body.AddForceAt({1, 0, 0}, {none, 0, 0}, kImpulse);
    body.SetInertiaRotation({none, 0, 0, 1});
    body.SetCenterOfMass({3e38f, 0, 0});
    EXPECT_EQ(body.GetCenterOfMass(), Vector3f::zero);
    scene.SetGravity({0, none, 0});
    EXPECT_TRUE(IsNear(body.GetPose().position, {1, 2, 3}));
    scene.Simulate(0.02f);
    EXPECT_TRUE(IsNear(body.GetVelocity(), {0, -0.1962f, 0}));

    AddFloor();
    scene.defaultSurface.dynamicFriction = scene.defaultSurface.bounciness = none;
    Simulate(2);
    EXPECT_NEAR(body.GetPose().position.y, 1, 0.02f);
    JointDescription settings;
    settings.linear[0].spring = {.stiffness = none, .damping = 1, .targetPosition = none};
    const Joint joint(nullptr, {}, {&body, {}}, settings);
    Simulate(0.1f);
    EXPECT_TRUE(IsNear(body.GetPose().position, {1, 1, 3}, 0.02f));

    // Contacts and joints work again once the values of a surface are usable.
    JointDescription rail;
    rail.linear[0].freedom = kLocked;
    const Joint guide(nullptr, {nullptr, {{1, 1, 3}}}, {&body, {}}, rail);
    Simulate(0.1f);
    scene.defaultSurface.direction2 = {none, 0, 0};
    Simulate(0.1f);
    scene.defaultSurface.direction2 = {};
    body.SetPose({{1, 1.2f, 3}});
    body.SetVelocity({5, 0, 0});
    Simulate(0.5f);
    EXPECT_TRUE(IsNear(body.GetPose().position, {1, 1, 3}, 0.02f));
}

// A plank that slides over the floor at 3 metres a second.
TEST_F(MotionTest, SurfacesDecideHowFarThingsSlide) {
    AddFloor();
    const auto slide = [&](const Surface& surface, const Vector3f& direction) {
        Body& box = AddBody(BoxGeometry{{1, 0.1f, 0.2f}}, {0, 0.1f, 0});
        box.GetShapes()[0]->SetSurface(std::make_shared<Surface>(surface));
        box.SetVelocity(direction * 3);
        for (int i = 0; i < 200; ++i) {
            scene.Simulate(0.02f);
            EXPECT_NEAR(box.GetPose().position.y, 0.1f, 0.015f) << "it stays on top of the floor";
        }
        const Vector3f way = box.GetPose().position - Vector3f{0, 0.1f, 0};
        const float distance = Dot(way, direction);
        EXPECT_TRUE(IsNear(way, direction * distance, 0.05f)) << "it goes straight";
        box.LeaveScene();
        return distance;
    };
    // v * v / (2 * friction * g)
    const auto expect = [](float friction) { return 9 / (2 * friction * 9.81f); };
    Surface rough;
    rough.dynamicFriction = 0.2f;
    rough.staticFriction = 1;
    EXPECT_NEAR(slide(rough, {1, 0, 0}), expect(0.4f), 0.1f) << "the average with the floor's 0.6";
    rough.frictionCombine = kMinimum;
    EXPECT_NEAR(slide(rough, {1, 0, 0}), expect(0.2f), 0.15f);
    rough.frictionCombine = kMaximum;
    EXPECT_NEAR(slide(rough, {1, 0, 0}), expect(0.6f), 0.1f);
    EXPECT_NEAR(slide(rough, {0.6f, 0, 0.8f}), expect(0.6f), 0.1f);

    Surface ski;
    ski.dynamicFriction = ski.staticFriction = 0.8f;
    ski.direction2 = {0, 0, 1};
    ski.dynamicFriction2 = ski.staticFriction2 = 0.1f;
    ski.frictionCombine = kMinimum;
    scene.defaultSurface.dynamicFriction = scene.defaultSurface.staticFriction = 1;
    EXPECT_NEAR(slide(ski, {1, 0, 0}), expect(0.8f), 0.1f);
    EXPECT_NEAR(slide(ski, {0, 0, 1}), expect(0.1f), 0.6f);
}

TEST_F(MotionTest, WhatSleepsOnASlopeSlidesWhenItTurnsToIce) {
    const Quaternionf slope = QuaternionFromAxisAngle(Vector3f::zAxis, 0.35f);
    Shape& ground = *AddFixed(BoxGeometry{{9, 0.5f, 2}}, {{}, slope}).GetShapes()[0];
    scene.defaultSurface.dynamicFriction = 0.2f;  // only static friction holds the box
    const auto surface = std::make_shared<Surface>(scene.defaultSurface);
    Body& box = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {});
    const std::function<void()> changes[] = {[&] { ground.SetSurface(std::make_shared<Surface>()); },
                                             [&] {
                                                 *surface = {};
                                                 scene.WakeOn(*surface);
                                             }};
    for (const auto& change : changes) {
        ground.SetSurface(surface);
        const Pose start{QuaternionRotateVector(slope, Vector3f::yAxis), slope};
        box.SetVelocity({});
        box.SetPose(start);
        Simulate(2);
        ASSERT_TRUE(box.IsSleeping());
        change();
        Simulate(1);
        EXPECT_GT(Magnitude(box.GetPose().position - start.position), 0.2f) << &change - changes;
    }
}

TEST_F(MotionTest, BouncesNeedSpeedAndTurnAtTheSurface) {
    AddFloor();
    scene.defaultSurface.bounciness = 0.8f;
    const auto getRebound = [&](float height) {
        Body& ball = AddBody(SphereGeometry{0.5f}, {0, height + 0.5f, 0});
        float highest = 0;
        bool hasBounced = false;
        for (int i = 0; i < 100; ++i) {
            scene.Simulate(0.02f);
            hasBounced |= ball.GetVelocity().y > 0.01f;
            if (hasBounced) highest = std::max(highest, ball.GetPose().position.y - 0.5f);
        }
        ball.LeaveScene();
        return highest;
    };
    EXPECT_NEAR(getRebound(2), 2 * 0.64f, 0.2f);
    EXPECT_LT(getRebound(0.15f), 0.02f) << "1.7 metres a second are less than the threshold";

    scene.SetGravity({});
    for (int i = 0; i < 10; ++i) {
        const float height = 1 + 0.02f * static_cast<float>(i);
        Body& ball = AddBody(SphereGeometry{0.5f}, {0, height + 0.5f, 0});
        ball.SetVelocity({0, -10, 0});
        Simulate(0.5f);
        EXPECT_NEAR(ball.GetPose().position.y - 0.5f, 0.8f * (10 * 0.5f - height), 0.03f)
            << "turned early or late";
        ball.LeaveScene();
    }

    // Crates that reach the floor just at the end of a small step, but for rounding.
    constexpr float kSmallStep = 0.005f;
    for (const float speed : {6.5f, 12.5f, 13.5f}) {
        for (int i = 1; i <= 12; ++i) {
            const float height =
                speed * kSmallStep * static_cast<float>(i) - scene.settings.allowedPenetration;
            Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, height + 0.5f, 0});
            crate.SetVelocity({0, -speed, 0});
            Simulate(0.1f);
            EXPECT_NEAR(crate.GetVelocity().y, 0.8f * speed, 0.1f) << "after small step " << i;
            crate.LeaveScene();
        }
    }
}

TEST_F(MotionTest, BodiesThatAreSqueezedPartWithoutAJump) {
    AddFloor();
    const Geometry cube = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    AddBody(cube, {0, 0.5f, 0});
    const Body& heavy = AddBody(cube, {0, 6.5f, 0}, 10);
    std::vector<const Body*> overlapping;
    for (int i = 0; i < 5; ++i) {
        const float step = static_cast<float>(i);
        overlapping.push_back(&AddBody(cube, {10 + 0.1f * step, 0.5f + 0.2f * step, 0.05f * step}));
    }
    const Geometry log = CapsuleGeometry{0.5f, 1};
    const Body &first = AddBody(log, {-10, 1, 0}), &second = AddBody(log, {-10, 1, 0});
    float highestRise = 0, fastest = 0;
    for (int i = 0; i < 100; ++i) {
        scene.Simulate(0.02f);
        highestRise = std::max(highestRise, heavy.GetVelocity().y);
        // Later, they fall off each other.
        if (i >= 50) continue;
        for (const Body* body : overlapping) fastest = std::max(fastest, Magnitude(body->GetVelocity()));
    }
    EXPECT_LT(highestRise, 1.5f) << "after it has fallen on a light one";
    EXPECT_LT(fastest, 6) << "made at one place";
    EXPECT_GT(Magnitude(first.GetPose().position - second.GetPose().position), 0.9f);

    // Thin things part slowly, and must not fall asleep before.
    constexpr float kThickness = 0.0625f;
    std::vector<const Body*> planks;
    for (int i = 0; i < 5; ++i)
        planks.push_back(&AddBody(BoxGeometry{{0.25f, kThickness / 2, 0.0625f}}, {20, kThickness / 2, 0}));
    Simulate(15);
    std::ranges::sort(planks, {}, [](const Body* plank) { return plank->GetPose().position.y; });
    for (size_t i = 1; i < planks.size(); ++i)
        EXPECT_GT((planks[i]->GetPose().position - planks[i - 1]->GetPose().position).y, 0.6f * kThickness);
}

TEST_F(MotionTest, TouchingBallsPassImpactsOnAsInNewtonsCradle) {
    scene.SetGravity({0, 0, 0});
    scene.defaultSurface = {};
    scene.defaultSurface.bounciness = 1;
    std::vector<Body*> row;
    for (const float x : {-2, -1, 1, 2, 3}) row.push_back(&AddBody(SphereGeometry{0.5f}, {x, 0, 0}));
    for (const int i : {0, 1}) row[static_cast<size_t>(i)]->SetVelocity({3, 0, 0});
    Simulate(1);
    for (size_t i = 0; i < row.size(); ++i)
        EXPECT_NEAR(row[i]->GetVelocity().x, i < 3 ? 0 : 3, 0.01f) << "ball " << i;

    // Balls that a script has put to sleep before their first step keep their order, too.
    scene.defaultSurface.bounciness = 0;
    row.clear();
    for (const float x : {17, 20, 21, 22, 23, 24, 25, 26, 27, 28}) {
        row.push_back(&AddBody(SphereGeometry{0.5f}, {x, 0, 0}));
        row.back()->PutToSleep();
    }
    row[0]->WakeUp();
    row[0]->SetVelocity({30, 0, 0});
    Simulate(1);
    EXPECT_TRUE(std::ranges::is_sorted(row, {}, [](const Body* ball) { return ball->GetPose().position.x; }));
}

// The starting distance decides how deep the bodies overlap, or how far apart they are, when they meet.
TEST_F(MotionTest, ImpactsKeepMomentumAndReboundByTheBounciness) {
    scene.SetGravity({0, 0, 0});
    scene.defaultSurface = {};
    const Geometry ball = SphereGeometry{0.5f}, cube = BoxGeometry{{0.5f, 0.5f, 0.5f}};
    const Geometry wall = BoxGeometry{{0.5f, 20, 20}};
    std::vector<Vector3f> corners;
    for (int i = 0; i < 8; ++i)
        corners.push_back({i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f});
    const Geometry hull = MeshGeometry{MakeHull(corners)};
    // The edge between its two triangles runs just beside the path of the ball.
    const Geometry meshWall = MeshGeometry{MakeTriangleMesh(
        {{-0.5f, 0.1f, -20}, {-0.5f, 0.1f, 20}, {-0.5f, -20, 0}, {-0.5f, 20, 0}}, {0, 1, 2, 1, 0, 3})};
    const struct {
        const char* name;
        Geometry thrown, target;
        // 0 for a fixed target. The thrown body has 1 kg.
        float targetMass, targetSpeed, sidewaysSpeed;
    } cases[] = {{"ball at a wall", ball, wall, 0, 0, 0},     {"ball at an angle", ball, wall, 0, 0, 4},
                 {"ball at a mesh", ball, meshWall, 0, 0, 4}, {"cube at a wall", cube, wall, 0, 0, 1},
                 {"equal balls", ball, ball, 1, 0, 0},        {"oncoming heavy ball", ball, ball, 5, -2, 0},
                 {"hull at a wall", hull, wall, 0, 0, 0},     {"cubes", cube, cube, 2, -1, 0}};
    for (const auto& c : cases) {
        for (const float bounciness : {0.0f, 0.5f, 1.0f}) {
            scene.defaultSurface.bounciness = bounciness;
            for (int i = 0; i < 12; ++i) {
                const float speed = 2.5f + 1.1f * static_cast<float>(i);
                SCOPED_TRACE(testing::Message() << c.name << ", " << bounciness << " at " << speed);
                Body& thrown = AddBody(c.thrown, {-1.5f - 0.013f * static_cast<float>(i), 0, 0});
                thrown.SetVelocity({speed, 0, c.sidewaysSpeed});
                Body& target = AddBody(c.target, {}, c.targetMass);
                target.SetKinematic(c.targetMass == 0);
                target.SetVelocity({c.targetSpeed, 0, 0});
                Simulate(0.36f);
                const float share = c.targetMass == 0 ? 1 : c.targetMass / (1 + c.targetMass);
                const float impulse = (1 + bounciness) * (speed - c.targetSpeed) * share;
                EXPECT_TRUE(
                    IsNear(thrown.GetVelocity(), {speed - impulse, 0, c.sidewaysSpeed}, 0.02f * speed));
                EXPECT_LT(Magnitude(thrown.GetAngularVelocity()), 0.01f * speed);
                if (c.targetMass > 0) {
                    EXPECT_NEAR(target.GetVelocity().x, c.targetSpeed + impulse / c.targetMass,
                                0.02f * speed);
                }
                thrown.LeaveScene();
                target.LeaveScene();
            }
        }
    }
}

// The offset is that of the paths, in radii; the balls pass each other at more than 2. They meet at various
// moments of a step.
TEST_F(MotionTest, FastBallsPartAlongTheLineOfTheirCentres) {
    scene.SetGravity({0, 0, 0});
    scene.defaultSurface = {};
    scene.settings.bounceThreshold = 0;
    scene.settings.allowedPenetration = 0.001f;
    scene.defaultSurface.bounciness = 1;
    // That of billiard balls.
    constexpr float kRadius = 0.0285f;
    std::vector<float> errors;
    for (const float speed : {3.0f, 12.0f, 40.0f}) {
        for (const float offset : {0.0f, 0.8f, 1.6f, 2.1f}) {
            for (int moment = 0; moment < 4; ++moment) {
                SCOPED_TRACE(testing::Message() << speed << " m/s, offset by " << offset << ", " << moment);
                Body& target = AddBody(SphereGeometry{kRadius}, {});
                Body& thrown =
                    AddBody(SphereGeometry{kRadius},
                            {-0.5f - 0.005f * speed * static_cast<float>(moment), -offset * kRadius, 0});
                thrown.SetVelocity({speed, 0, 0});
                Simulate(0.1f + 1 / speed);
                const float sine = offset / 2, cosine = std::sqrt(std::max(1 - sine * sine, 0.0f));
                const Vector3f expected = Vector3f{cosine, sine, 0} * (speed * cosine);
                EXPECT_TRUE(IsNear(target.GetVelocity(), expected, 0.012f * speed));
                errors.push_back(Magnitude(target.GetVelocity() - expected) / speed);
                target.LeaveScene();
                thrown.LeaveScene();
            }
        }
    }
    EXPECT_LT(std::accumulate(errors.begin(), errors.end(), 0.0f) / static_cast<float>(errors.size()),
              0.001f);
}

TEST_F(MotionTest, WhatAShotStrikesStopsAtALoosePanel) {
    scene.SetGravity({0, 0, 0});
    for (const float speed : {50.0f, 70.0f, 90.0f, 120.0f}) {
        for (const float gap : {0.05f, 0.15f, 0.25f}) {
            Body& panel = AddBody(BoxGeometry{{0.025f, 1.5f, 1.5f}}, {0.125f + gap, 0, 0}, 5);
            Body& ball = AddBody(SphereGeometry{0.1f}, {0, 0, 0});
            Body& shot = AddBody(SphereGeometry{0.1f}, {-3, 0, 0});
            shot.SetVelocity({speed, 0, 0});
            Simulate(0.2f);
            for (Body* body : {&ball, &shot, &panel}) {
                EXPECT_LE(body->GetPose().position.x, panel.GetPose().position.x) << speed << " m/s, " << gap;
                body->LeaveScene();
            }
        }
    }
}

TEST_F(MotionTest, ContactsAreReportedWhereThingsMeet) {
    scene.SetGravity({0, 0, 0});
    AddFixed(BoxGeometry{{50, 50, 0.5f}}, {{0, 0, 5.5f}});
    for (const float speed : {10.0f, 60.0f}) {
        Body& ball = AddBody(SphereGeometry{0.1f}, {});
        ball.SetContactEvents(kContactStarted);
        ball.SetVelocity({speed, 0, speed});
        while (scene.GetReports().GetContactReports().empty()) scene.Simulate(0.02f);
        const ContactReport& report = scene.GetReports().GetContactReports()[0];
        EXPECT_TRUE(IsNear(report.points.at(0).point, {4.9f, 0, 5}, 0.02f)) << speed;
        ball.LeaveScene();
    }
    // A card that stands 4 mm beside the wall doesn't touch it.
    AddBody(BoxGeometry{{0.1f, 0.1f, 0.001f}}, {0, 0, 4.995f}).SetContactEvents(kContactStarted);
    scene.Simulate(0.02f);
    EXPECT_TRUE(scene.GetReports().GetContactReports().empty());
    // Neither does a slanted capsule touch another that it flies past, with a gap of 2 cm.
    AddFixed(CapsuleGeometry{0.1f, 0.5f});
    Body& capsule = AddBody(CapsuleGeometry{0.1f, 0.5f}, {});
    capsule.SetPose({{0, -1.4f, 0.32f}, EulerToQuaternion({0.4f, 0, 0})});
    capsule.SetVelocity({0, 40, 0});
    Simulate(0.1f);
    EXPECT_TRUE(IsNear(capsule.GetVelocity(), {0, 40, 0}));
}

TEST_F(MotionTest, ACapsuleSlidesOnItsSideWithoutTurning) {
    AddFloor();
    scene.defaultSurface = {};
    Body& capsule = AddBody(CapsuleGeometry{0.2f, 0.6f}, {});
    capsule.SetPose({{0, 0.2f, 0}, QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2)});
    capsule.SetVelocity({3, 0, 1});
    for (int i = 0; i < 200; ++i) {
        scene.Simulate(0.02f);
        EXPECT_GT(capsule.GetPose().position.y, 0.185f) << i;
        EXPECT_LT(Magnitude(capsule.GetAngularVelocity()), 0.05f) << i;
    }
}

TEST_F(MotionTest, FastThingsDoNotArriveInsideTheGround) {
    AddFloor();
    ShapeDescription otherHalf;
    otherHalf.geometry = BoxGeometry{{0.1f, 0.1f, 0.1f}};
    otherHalf.pose.position = {0.2f, 0, 0};
    for (const bool hasParts : {false, true}) {
        for (const float speed : {4.0f, 8.0f, 40.0f}) {
            Body& crate = AddBody(otherHalf.geometry, {0, 1.03f, 0});
            if (hasParts) crate.AddShape(otherHalf);
            crate.SetVelocity({0, -speed, 0});
            float lowest = 1;
            for (int step = 0; step < 30; ++step) {
                Simulate(0.02f);
                lowest = std::min(lowest, crate.GetPose().position.y);
            }
            EXPECT_GT(lowest, 0.08f) << speed << (hasParts ? " m/s, of two parts" : " m/s");
            crate.LeaveScene();
        }
    }
}

TEST_F(MotionTest, QueriesFindABodyInTheStepInWhichItIsHit) {
    scene.SetGravity({});
    AddBody(SphereGeometry{0.2f}, {}, 100).SetVelocity({20, 0, 0});
    Body& ball = AddBody(SphereGeometry{0.1f}, {0.29f, 0, 0});
    Simulate(0.02f);
    const Vector3f position = ball.GetPose().position;
    ASSERT_GT(position.x, 0.6f);
    EXPECT_TRUE(scene.OverlapsAny(position, position, 0.01f, kAllLayers));
}

TEST_F(MotionTest, SleepersKeepTouchingAFloorWhoseFilterChanges) {
    Shape& floor = *AddFloor().GetShapes()[0];
    Shape& wall = *AddFixed(SphereGeometry{1}, {{9, 0, 0}}).GetShapes()[0];
    Body& box = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    box.SetContactEvents(kContactEnded);
    const std::function<void()> changes[] = {[&] { floor.SetLayer(9); },
                                             [&] { floor.SetLayer(kLayerWithoutInnerCollisions); },
                                             [&] { Shape::SetIgnoresCollision(wall, floor, true); }};
    for (const auto& change : changes) {
        Simulate(1);
        ASSERT_TRUE(box.IsSleeping());
        change();
        Simulate(0.02f);
        EXPECT_TRUE(scene.GetReports().GetContactReports().empty());
    }
}

TEST_F(MotionTest, ElasticBallsKeepTheirHeight) {
    AddFloor();
    scene.defaultSurface.bounciness = 1;
    scene.settings.bounceThreshold = 0.2f;
    for (const float height : {0.51f, 1.0f, 2.03f, 4.9f}) {
        Body& ball = AddBody(SphereGeometry{0.5f}, {0, height, 0});
        Simulate(20);
        float highest = 0;
        for (int i = 0; i < 100; ++i) {
            Simulate(0.02f);
            highest = std::max(highest, ball.GetPose().position.y);
        }
        EXPECT_NEAR(highest, height, 0.02f);
        ball.LeaveScene();
    }
}

TEST_F(MotionTest, ABouncyRodThatSpinsFastGainsNoEnergy) {
    scene.SetGravity({});
    scene.settings.bounceThreshold = 0.2f;
    scene.defaultSurface = {};
    scene.defaultSurface.bounciness = 0.9f;
    for (const Vector3f& side : {Vector3f::xAxis, Vector3f::yAxis, Vector3f::zAxis})
        for (const float distance : {-4.0f, 4.0f})
            AddFixed(BoxGeometry{{2.5f, 2.5f, 2.5f}}, {side * distance});
    Body& rod = AddBody(CapsuleGeometry{0.05f, 0.7f}, {});
    rod.SetMaxAngularVelocity(100);
    rod.SetVelocity({-2, 3, -3});
    const float speed = Magnitude(rod.GetVelocity());
    for (int step = 0; step < 1500; ++step) {
        scene.Simulate(0.02f);
        ASSERT_LT(Magnitude(rod.GetVelocity()), speed * 1.01f) << step;
    }
}

TEST_F(MotionTest, ARodThatTurnsFastGivesACrateNoEnergyOfItsOwn) {
    scene.SetGravity({});
    scene.defaultSurface = {};
    const auto addBox = [&](const Vector3f& size, const Vector3f& position, float mass) -> Body& {
        Body& body = AddBody(BoxGeometry{size / 2.0f}, position, mass);
        body.SetMaxAngularVelocity(100);
        return body;
    };
    Body &rod = addBox({0.2f, 3, 0.2f}, {-2.5f, 0, 0}, 1), &crate = addBox({1, 1, 1}, {2.5f, 0.9f, 0.09f}, 3);
    rod.SetVelocity({6, 0, 0});
    rod.SetAngularVelocity({0, 0, 20});
    crate.SetVelocity({-2, 0, 0});
    crate.SetAngularVelocity({0, 6, -10});
    const auto getEnergy = [](const Body& body) {
        const Quaternionf axes = body.GetPose().rotation * body.GetInertiaRotation();
        const Vector3f spin = QuaternionRotateVector(QuaternionInverse(axes), body.GetAngularVelocity());
        return (body.GetMass() * SqrMagnitude(body.GetVelocity()) +
                Dot(body.GetInertia(), Scale(spin, spin))) /
               2;
    };
    const float energy = getEnergy(rod) + getEnergy(crate);
    Simulate(2);
    EXPECT_GT(Magnitude(crate.GetVelocity() + Vector3f{2, 0, 0}), 1) << "they have met";
    EXPECT_LT(getEnergy(rod) + getEnergy(crate), energy * 1.03f);
}

TEST_F(MotionTest, IgnoredPairsPassThroughEachOther) {
    Actor& floor = AddFloor();
    Body& box = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
    Simulate(1);
    Shape::SetIgnoresCollision(*floor.GetShapes()[0], *box.GetShapes()[0], true);
    box.WakeUp();
    Simulate(0.2f);
    EXPECT_LT(box.GetPose().position.y, 0.4f);
    Shape::SetIgnoresCollision(*floor.GetShapes()[0], *box.GetShapes()[0], false);
    Simulate(2);
    EXPECT_GT(box.GetPose().position.y, 0.4f);

    // So do two shapes of the layer that asks for it.
    floor.GetShapes()[0]->SetLayer(kLayerWithoutInnerCollisions);
    box.GetShapes()[0]->SetLayer(kLayerWithoutInnerCollisions);
    box.WakeUp();
    Simulate(1);
    EXPECT_LT(box.GetPose().position.y, -1);
}

TEST_F(MotionTest, TriggersReportEnterStayAndExit) {
    Actor& zone = AddFixed(BoxGeometry{{1, 1, 1}}, {{0, 5, 0}});
    zone.GetShapes()[0]->SetTrigger(true);
    Body& ball = AddBody(SphereGeometry{0.2f}, {0, 8, 0});
    std::vector<TriggerEvent> events;
    for (int i = 0; i < 75; ++i) {
        scene.Simulate(0.02f);
        for (const TriggerReport& report : scene.GetReports().GetTriggerReports()) {
            EXPECT_EQ(&report.trigger->GetActor(), &zone);
            EXPECT_EQ(&report.other->GetActor(), &ball);
            const bool isInside = std::abs(ball.GetPose().position.y - 5) < 1.2f;
            EXPECT_EQ(report.event == TriggerEvent::kLeft, !isInside) << "after step " << i;
            if (events.empty() || events.back() != report.event) events.push_back(report.event);
        }
    }
    EXPECT_EQ(events, (std::vector{TriggerEvent::kEntered, TriggerEvent::kStays, TriggerEvent::kLeft}));

    // What passes a thin zone within one step enters and leaves it once, but not if the zone was placed
    // there afterwards.
    Actor& line = AddFixed(BoxGeometry{{1, 0.05f, 1}}, {{5, 5, 0}});
    line.GetShapes()[0]->SetTrigger(true);
    for (const bool isPlaced : {false, true}) {
        Body& shot = AddBody(SphereGeometry{0.1f}, {5, 5.8f, 0});
        shot.SetVelocity({0, -30, 0});
        events.clear();
        for (int i = 0; i < 5; ++i) {
            if (isPlaced && i == 1) line.SetPose({{5, 5.5f, 0}});
            scene.Simulate(0.02f);
            for (const TriggerReport& report : scene.GetReports().GetTriggerReports())
                events.push_back(report.event);
        }
        using enum TriggerEvent;
        EXPECT_EQ(events, isPlaced ? std::vector<TriggerEvent>() : std::vector({kEntered, kLeft}));
        shot.LeaveScene();
    }

    // So does a zone that passes something thin.
    AddFixed(BoxGeometry{{1, 0.05f, 1}}, {{10, 5, 0}});
    Body& sensor = AddBody(SphereGeometry{0.05f}, {10, 5.4f, 0});
    sensor.GetShapes()[0]->SetTrigger(true);
    sensor.SetVelocity({0, -30, 0});
    scene.Simulate(0.02f);
    ASSERT_EQ(scene.GetReports().GetTriggerReports().size(), 1u);
    EXPECT_EQ(scene.GetReports().GetTriggerReports()[0].event, TriggerEvent::kEntered);
    sensor.LeaveScene();

    // What only slides past a zone does not enter it.
    Body& neighbour = AddBody(BoxGeometry{{1, 1, 1}}, {2, 5, -3});
    neighbour.SetKinematic(true);
    for (float z = -3; z < 3; z += 0.07f) {
        neighbour.MoveTo({{2, 5, z}});
        scene.Simulate(0.02f);
        EXPECT_TRUE(scene.GetReports().GetTriggerReports().empty()) << z;
    }
    neighbour.LeaveScene();

    // What spins past a zone does not touch it.
    AddFixed(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {{20, 0, 0}}).GetShapes()[0]->SetTrigger(true);
    Body& baton = AddBody(BoxGeometry{{0.5f, 0.05f, 0.05f}}, {19, 1.02f, 0});
    scene.SetGravity({});
    baton.SetMaxAngularVelocity(20);
    baton.SetAngularVelocity({0, 0, 20});
    baton.SetVelocity({5, 0, 0});
    for (int i = 0; i < 20; ++i) {
        scene.Simulate(0.02f);
        EXPECT_TRUE(scene.GetReports().GetTriggerReports().empty()) << i;
    }

    // A removed actor causes no exit report.
    ball.SetPose({{0, 5, 0}});
    scene.Simulate(0.02f);
    ASSERT_EQ(scene.GetReports().GetTriggerReports().size(), 1u);
    ball.LeaveScene();
    scene.Simulate(0.02f);
    EXPECT_TRUE(scene.GetReports().GetTriggerReports().empty());
}

// Another player's body is pinned where its last state has put it, and the next state comes a few steps
// later.
TEST_F(MotionTest, TriggersNoticeWhoIsPinnedAtOnePlaceAfterAnother) {
    AddFixed(BoxGeometry{{5, 1, 1}}).GetShapes()[0]->SetTrigger(true);
    Body& hero = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {-20, 0, 0});
    scene.Simulate(0.02f);
    const auto countReports = [&](int states, float way) {
        size_t count = 0;
        for (int step = 0; step < 4 * states; ++step) {
            if (step % 4 == 0) {
                hero.SetPose({hero.GetPose().position + Vector3f::xAxis * way});
                hero.Pin();
            }
            scene.Simulate(0.02f);
            count += scene.GetReports().GetTriggerReports().size();
        }
        return count;
    };
    for (const bool isKinematic : {false, true}) {
        hero.SetKinematic(isKinematic);
        hero.SetPose({{-4.2f, 0, 0}});
        EXPECT_EQ(countReports(40, 0.2f), 160u) << isKinematic << ": one in each step";
        // It stands still, which some views report again and again.
        countReports(10, 0);
        EXPECT_EQ(countReports(10, 0), 0u) << isKinematic;
    }
}

TEST_F(MotionTest, WhatIsPinnedTouchesAndDoesNotFallUnlessItIsWokenOrStruck) {
    AddFloor();
    const Vector3f place{0, 9, 0};
    AddFixed(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {place + Vector3f{0.99f, 0, 0}});
    const auto hold = [&](Body& crate) {
        crate.SetPose({place});
        crate.Pin();
    };
    const struct {
        const char* name;
        std::function<void(Body&)> change;
        bool falls;
    } cases[] = {
        {"left alone", [](Body&) {}, false},
        {"held there again before the next step", hold, false},
        {"put back there after a flight",
         [&](Body& crate) {
             scene.Simulate(0.02f);
             crate.SetVelocity({0, 0, 9});
             Simulate(0.2f);
             hold(crate);
         },
         false},
        {"switched off and on again",
         [&](Body& crate) {
             scene.Simulate(0.02f);
             crate.LeaveScene();
             crate.EnterScene(scene);
             hold(crate);
         },
         false},
        {"after the gravity has changed",
         [&](Body&) {
             scene.SetGravity({0, -9.8f, 0});
         },
         false},
        {"woken", [](Body& crate) { crate.WakeUp(); }, true},
        {"hit",
         [&](Body&) {
             AddBody(SphereGeometry{0.1f}, place + Vector3f{0, 0, 1}).SetVelocity({0, 0, -9});
         },
         true},
    };
    for (const auto& [name, change, falls] : cases) {
        SCOPED_TRACE(name);
        Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {-9, 9, 0});
        crate.SetContactEvents(kContactStarted);
        scene.Simulate(0.02f);
        hold(crate);
        change(crate);
        scene.Simulate(0.02f);
        EXPECT_FALSE(scene.GetReports().GetContactReports().empty());
        Simulate(1);
        EXPECT_NEAR(place.y - crate.GetPose().position.y, falls ? 4.9f : 0, 0.5f);
        crate.LeaveScene();
    }
}

// A crate of this player meets one that another player holds still.
TEST_F(MotionTest, WhatIsPinnedBearsLoadsAndGivesWayToPushes) {
    AddFloor();
    const struct {
        const char* name;
        Vector3f place, velocity;
        float mass, force;
        bool isKinematic, moves;
    } cases[] = {
        {"stands on it", {0, 1.5f, 0}, {}, 50, 0, false, false},
        {"goes past it", {-2, 0.5f, 1.05f}, {3, 0, 0}, 1, 0, false, false},
        {"goes slowly against it", {-1.01f, 0.5f, 0}, {0.4f, 0, 0}, 1, 0, false, true},
        {"is taken slowly against it", {-1.01f, 0.5f, 0}, {0.2f, 0, 0}, 1, 0, true, true},
        {"is pressed steadily against it", {-1, 0.5f, 0}, {}, 1, 30, false, true},
    };
    for (const auto& [name, place, velocity, mass, force, isKinematic, moves] : cases) {
        SCOPED_TRACE(name);
        Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
        crate.Pin();
        Body& other = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, place, mass);
        other.SetKinematic(isKinematic);
        for (int step = 1; step <= 100; ++step) {
            if (isKinematic) other.MoveTo({place + velocity * (0.02f * static_cast<float>(step))});
            if (velocity.x != 0) other.SetVelocity(velocity);
            other.AddForce({force, 0, 0}, kSteadyForce);
            scene.Simulate(0.02f);
        }
        EXPECT_EQ(crate.GetPose().position.x > 0.1f, moves);
        EXPECT_GT(other.GetPose().position.y, place.y - 0.02f);
        crate.LeaveScene();
        other.LeaveScene();
    }
}

// Another player's pool balls lie in a row when this player plays his.
TEST_F(MotionTest, ABlowGoesThroughARowThatIsPinned) {
    AddFloor();
    std::vector<Body*> row;
    for (float x = 0; x < 3; ++x) {
        row.push_back(&AddBody(SphereGeometry{0.5f}, {x, 0.5f, 0}));
        row.back()->Pin();
    }
    Body& ball = AddBody(SphereGeometry{0.5f}, {-1.5f, 0.5f, 0});
    // What leans on them moves none.
    ball.SetVelocity({0.4f, 0, 0});
    Simulate(2);
    EXPECT_EQ(row.back()->GetPose().position.x, 2);
    ball.SetVelocity({5, 0, 0});
    scene.Simulate(0.02f);
    EXPECT_GT(row.back()->GetVelocity().x, 1);
}

TEST_F(MotionTest, ASlowBallMovesWhatWouldStayWithoutItsPin) {
    AddFloor();
    const struct {
        const char* name;
        float height;
        bool moves;
    } cases[] = {{"lies on the floor", 0.5f - scene.settings.allowedPenetration, true},
                 {"is in its owner's hand", 0.7f, false}};
    for (const auto& [name, height, moves] : cases) {
        SCOPED_TRACE(name);
        Body& resting = AddBody(SphereGeometry{0.5f}, {0, height, 0});
        resting.Pin();
        Simulate(1);
        EXPECT_TRUE(resting.IsPinned());
        Body& ball = AddBody(SphereGeometry{0.5f}, {-1.5f, height, 0});
        ball.SetUsesGravity(false);
        ball.SetVelocity({0.8f, 0, 0});
        Simulate(2);
        EXPECT_EQ(resting.GetPose().position.x > 0.1f, moves);
        resting.LeaveScene();
        ball.LeaveScene();
    }
}

// Each pair of boxes that a joint connects is an island, and all stand on the same lift.
struct LoadedLift : KitTest {
    LoadedLift() {
        Body& lift = AddBody(BoxGeometry{{20, 0.1f, 20}}, {});
        lift.SetKinematic(true);
        JointDescription hinge;
        for (JointAxis& axis : hinge.linear) axis.freedom = kLocked;
        for (int i = 0; i < 100; ++i) {
            const Vector3f place(static_cast<float>(i % 10) * 3, 1, static_cast<float>(i / 10) * 3);
            for (const float side : {-0.5f, 0.5f}) {
                boxes.push_back(&AddBody(BoxGeometry{{0.3f, 0.2f, 0.1f}}, place + Vector3f(side, 0, 0)));
                boxes.back()->SetAngularVelocity({side, static_cast<float>(i), 1});
            }
            joints.push_back(std::make_unique<Joint>(nullptr, JointEnd{*(boxes.end() - 2), {{0.5f, 0, 0}}},
                                                     JointEnd{boxes.back(), {{-0.5f, 0, 0}}}, hinge));
        }
        for (int step = 0; step < 50; ++step) {
            lift.MoveTo({{0, static_cast<float>(step) * 0.02f, 0}});
            scene.Simulate(0.02f);
        }
    }
    void TestBody() override {}

    std::vector<Body*> boxes;
    std::vector<std::unique_ptr<Joint>> joints;
};

TEST(IslandTest, BodiesMoveAlikeOnOneThreadAndOnSeveral) {
    const float usual = gShortestSharedTime;
    gShortestSharedTime = kUnlimited;
    const LoadedLift expected;
    gShortestSharedTime = 0;
    for (int run = 0; run < 3; ++run) {
        const LoadedLift lift;
        for (size_t i = 0; i < lift.boxes.size(); ++i)
            ASSERT_EQ(lift.boxes[i]->GetPose(), expected.boxes[i]->GetPose()) << "box " << i;
    }
    gShortestSharedTime = usual;
}
