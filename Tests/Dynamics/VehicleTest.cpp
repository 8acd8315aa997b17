#include "Runtime/Dynamics/Kit/Wheel.h"

#include <limits>

#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

// A car of a ton on four wheels; the front ones steer, the rear ones drive.
class VehicleTest : public KitTest {
 protected:
    VehicleTest() : car(AddBody(BoxGeometry{{0.8f, 0.3f, 2}}, {0, 1, 0}, 1000)) {
        AddFloor();
        for (const Vector3f& place : {Vector3f{-0.8f, -0.3f, 1.5f}, Vector3f{0.8f, -0.3f, 1.5f},
                                      Vector3f{-0.8f, -0.3f, -1.5f}, Vector3f{0.8f, -0.3f, -1.5f}})
            wheels.push_back(AddWheel(car, place));
        Simulate(2);
    }
    static Wheel* AddWheel(Body& vehicle, const Vector3f& place) {
        ShapeDescription description;
        description.geometry = WheelGeometry{0.3f};
        description.pose.position = place;
        Wheel* wheel = vehicle.AddShape(description)->GetWheel();
        wheel->settings.radius = 0.3f;
        wheel->settings.suspensionTravel = 0.2f;
        wheel->settings.spring = 30000;
        wheel->settings.damper = 3000;
        wheel->settings.mass = 10;
        wheel->settings.forwardTire = wheel->settings.sidewaysTire = {1, 8000, 2, 6000, 1};
        return wheel;
    }

    Body& car;
    std::vector<Wheel*> wheels;
};

TEST_F(VehicleTest, StandsOnItsSprings) {
    // It fell asleep before it had quite stopped bouncing.
    car.WakeUp();
    Simulate(1);
    // Each spring gives way by 2452 N / 30000.
    EXPECT_TRUE(IsNear(car.GetPose().position, {0, 0.3f + 0.5f - 0.0818f, 0}, 0.01f));
    for (const Wheel* wheel : wheels) {
        ASSERT_NE(wheel->GetContact().shape, nullptr);
        EXPECT_NEAR(wheel->GetContact().force, 2452, 50);
    }
    for (const bool isKinematic : {true, false}) {
        car.SetKinematic(isKinematic);
        scene.Simulate(0.02f);
        EXPECT_NE(wheels[0]->GetContact().shape, nullptr) << isKinematic;
        const Pose pose = car.GetPose();
        car.SetPose({{0, 5, 0}});
        scene.Simulate(0.02f);
        EXPECT_EQ(wheels[0]->GetContact().shape, nullptr) << isKinematic;
        car.SetPose(pose);
    }
}

TEST_F(VehicleTest, DrivesBrakesAndSteers) {
    const auto setAll = [&](float Wheel::*setting, float value, size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i) wheels[i]->*setting = value;
        car.WakeUp();
    };
    setAll(&Wheel::motorTorque, 300, 2, 4);
    Simulate(3);
    // Two wheels push with 300 / 0.3 newtons each.
    EXPECT_NEAR(car.GetVelocity().z, 6, 0.5f);
    EXPECT_NEAR(wheels[0]->GetAxleSpeed() * 0.3f, car.GetVelocity().z, 0.1f) << "the front wheels roll along";

    setAll(&Wheel::motorTorque, 0, 2, 4);
    setAll(&Wheel::steerAngle, 0.2f, 0, 2);
    Simulate(1);
    EXPECT_GT(car.GetVelocity().x, 0.5f) << "to the right";
    EXPECT_GT(car.GetAngularVelocity().y, 0.2f);

    setAll(&Wheel::steerAngle, 0, 0, 2);
    setAll(&Wheel::brakeTorque, 1000, 0, 4);
    Simulate(3);
    EXPECT_LT(Magnitude(car.GetVelocity()), 0.05f);
    EXPECT_GT(QuaternionRotateVector(car.GetPose().rotation, Vector3f::yAxis).y, 0.99f);
}

// Both front wheels are turned by the same angle, so that the four axles have no common centre.
TEST_F(VehicleTest, StartsWithItsFrontWheelsTurned) {
    constexpr float kForce = 600;
    const Pose start = car.GetPose();
    for (const bool isDownhill : {false, true}) {
        for (const float angle : {0.0f, 0.15f, -0.3f, 0.5f}) {
            car.SetPose(start);
            car.SetVelocity({});
            car.SetAngularVelocity({});
            for (Wheel* wheel : wheels) wheel->brakeTorque = 100;
            scene.SetGravity({0, -9.81f, 0});
            Simulate(1);
            for (Wheel* wheel : wheels) wheel->brakeTorque = 0;
            wheels[0]->steerAngle = wheels[1]->steerAngle = angle;
            wheels[2]->motorTorque = wheels[3]->motorTorque = isDownhill ? 0 : kForce / 2 * 0.3f;
            scene.SetGravity({0, -9.81f, isDownhill ? kForce / 1000 : 0});
            Simulate(2);
            EXPECT_GT(Magnitude(car.GetVelocity()), 0.5f) << angle << (isDownhill ? " downhill" : "");
            EXPECT_GE(car.GetAngularVelocity().y * angle, 0);
        }
    }
}

// The wheels' rays may graze the upright face.
TEST_F(VehicleTest, RollsOverAKerb) {
    const Vector3f start = car.GetPose().position;
    AddFixed(BoxGeometry{{3, 0.1f, 2}}, {{0, 0.1f, 8}});
    for (const float speed : {2.0f, 4.0f, 10.0f}) {
        for (const float offset : {0.0f, 0.03f, 0.06f, 0.09f}) {
            car.SetPose({start + Vector3f::zAxis * offset});
            car.SetVelocity({0, 0, speed});
            Simulate(15 / speed);
            EXPECT_GT(car.GetVelocity().z, 0.9f * speed) << speed << " m/s, offset " << offset;
        }
    }
}

TEST_F(VehicleTest, ScrapesAlongAWallOnAllWheels) {
    AddFixed(BoxGeometry{{0.5f, 1, 40}}, {{3, 1, 30}});
    const float height = car.GetPose().position.y;
    car.SetPose({car.GetPose().position, QuaternionFromAxisAngle(Vector3f::yAxis, 0.17f)});
    car.SetVelocity({3.4f, 0, 19.7f});
    for (int step = 0; step < 150; ++step) {
        scene.Simulate(0.02f);
        ASSERT_LT(car.GetPose().position.y, height + 0.2f) << "in step " << step;
    }
}

TEST_F(VehicleTest, IsLiftedByALooseSlabAsGentlyAsByAFixedOne) {
    const Pose start = car.GetPose(), place{{0, 0.11f, 8}};
    Body& slab = AddBody(BoxGeometry{{2, 0.11f, 3}}, place.position);
    const auto getRise = [&] {
        slab.SetPose(place);
        car.SetPose(start);
        car.SetVelocity({0, 0, 3.5f});
        float rise = 0;
        for (int step = 0; step < 200; ++step) {
            scene.Simulate(0.02f);
            rise = std::max(rise, car.GetVelocity().y);
        }
        return rise;
    };
    slab.SetKinematic(true);
    const float fixedRise = getRise();
    slab.SetKinematic(false);
    for (const float mass : {200.0f, 3200.0f}) {
        slab.UpdateMassFromShapes(0, mass);
        EXPECT_LT(getRise(), 1.3f * fixedRise) << mass << " kg";
    }
}

TEST_F(VehicleTest, TurnsOnTheSpotLikeATank) {
    for (const size_t left : {0, 2}) wheels[left]->motorTorque = 1500;
    for (const size_t right : {1, 3}) wheels[right]->motorTorque = -1500;
    Simulate(1);
    EXPECT_GT(car.GetAngularVelocity().y, 0.05f);
    EXPECT_LT(Magnitude(car.GetVelocity()), 0.01f);
}

// A script sets its pose and velocity, but not those of the wheels.
TEST_F(VehicleTest, StandsStillWhereItIsPutBack) {
    const Pose start = car.GetPose();
    // It falls, or lies on its roof and is righted about the line between two of its wheels.
    const Vector3f diagonal = NormalizeVector3f({0.8f, 0, -1.5f});
    const Pose places[] = {{{0, 50, 0}}, {{0, 0.3f, 0}, QuaternionFromAxisAngle(diagonal, kPI)}};
    for (const Pose& place : places) {
        for (const bool isKinematic : {false, true}) {
            car.SetPose(place);
            wheels[2]->motorTorque = wheels[3]->motorTorque = 300;
            Simulate(2);
            wheels[2]->motorTorque = wheels[3]->motorTorque = 0;
            car.SetPose(start);
            car.SetVelocity({});
            car.SetKinematic(isKinematic);
            Simulate(1);
            car.SetKinematic(false);
            Simulate(1);
            EXPECT_TRUE(IsNear(car.GetPose().position, start.position, 0.01f))
                << isKinematic << " from y = " << place.position.y;
        }
    }
}

TEST_F(VehicleTest, DrivesWhileAScriptPlacesItInEachStep) {
    wheels[2]->motorTorque = wheels[3]->motorTorque = 300;
    for (int step = 0; step < 150; ++step) {
        car.SetPose(car.GetPose());
        scene.Simulate(0.02f);
    }
    EXPECT_NEAR(car.GetVelocity().z, 6, 0.5f);
    // Too much power spins the wheels.
    wheels[2]->motorTorque = wheels[3]->motorTorque = 5000;
    for (int step = 0; step < 25; ++step) {
        car.SetPose(car.GetPose());
        scene.Simulate(0.02f);
    }
    EXPECT_GT(wheels[2]->GetContact().forwardSlip, 100);
}

TEST_F(VehicleTest, DrivesOnAfterAWheelHadNoDirection) {
    wheels[0]->steerAngle = std::numeric_limits<float>::quiet_NaN();
    for (Wheel* wheel : wheels) wheel->brakeTorque = 10;
    car.WakeUp();
    Simulate(0.1f);
    wheels[0]->steerAngle = 0;
    for (Wheel* wheel : wheels) wheel->brakeTorque = 0;
    wheels[2]->motorTorque = wheels[3]->motorTorque = 300;
    Simulate(2);
    EXPECT_GT(car.GetVelocity().z, 3);
}

TEST_F(VehicleTest, StandsOnItsBumpStopsWhenTheSpringsAreTooWeak) {
    for (Wheel* wheel : wheels) wheel->settings.spring = wheel->settings.damper = 1;
    for (const float height : {0.8f, 0.4f, 10.0f}) {
        car.SetPose({{0, height, 0}});
        float lowest = height;
        for (int step = 0; step < 100; ++step) {
            scene.Simulate(0.02f);
            lowest = std::min(lowest, car.GetPose().position.y);
        }
        EXPECT_GT(lowest, std::min(height, 0.6f) - 0.005f) << height;
        EXPECT_NEAR(car.GetPose().position.y, 0.6f, 0.005f) << height;
        EXPECT_NEAR(wheels[0]->GetContact().force, 2452, 50) << height;
    }
}

TEST_F(VehicleTest, BrakesHoldOnASlopeAsFarAsTheirTorqueReaches) {
    // Tilting gravity makes the slope: 2500 N downhill, or 187.5 N m at each wheel.
    const auto roll = [&](const Vector3f& downhill, float brakeTorque) {
        scene.SetGravity(downhill * 2.5f + Vector3f{0, -9.5f, 0});
        for (Wheel* wheel : wheels) wheel->brakeTorque = brakeTorque;
        car.SetSleepVelocities(0, 0);
        Simulate(2);
        const Vector3f position = car.GetPose().position, velocity = car.GetVelocity();
        Simulate(2);
        return std::pair(Magnitude(car.GetPose().position - position),
                         Magnitude(car.GetVelocity() - velocity) / 2);
    };
    EXPECT_LT(roll(Vector3f::xAxis, 0).first, 0.001f);
    EXPECT_LT(roll(Vector3f::zAxis, 200).first, 0.001f);
    // The wheels' inertia adds 20 kg.
    EXPECT_NEAR(roll(Vector3f::zAxis, 150).second, (2500 - 4 * 150 / 0.3f) / 1020, 0.01f);
}

// Its owner has braked, but here its wheels turn freely, or even drive.
TEST_F(VehicleTest, StaysWhereAnotherPlayerHasParkedIt) {
    scene.SetGravity({0, -9.5f, 2.5f});
    const Vector3f position = car.GetPose().position;
    for (const float motorTorque : {0.0f, 300.0f}) {
        for (Wheel* wheel : wheels) wheel->motorTorque = motorTorque;
        car.SetPose({position});
        car.SetVelocity({});
        car.Pin();
        // What drives up wakes it.
        AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {2, 0.5f, -1}).SetVelocity({0, 0, 3});
        Simulate(2);
        EXPECT_EQ(car.GetPose().position, position) << motorTorque;
        car.WakeUp();
        Simulate(1);
        EXPECT_GT(car.GetPose().position.z, position.z + 1) << motorTorque;
    }
}

// On the slope a sled leans on it, whose driver rocks it from side to side.
TEST_F(VehicleTest, StaysParkedWhateverLeansOnIt) {
    scene.SetGravity({0, -9.5f, 2.5f});
    car.Pin();
    const Vector3f position = car.GetPose().position;
    Body& sled = AddBody(BoxGeometry{{0.8f, 0.5f, 1}}, position + Vector3f{0, -0.2f, -3}, 1000);
    const auto ice = std::make_shared<Surface>();
    ice->frictionCombine = kMinimum;
    sled.GetShapes()[0]->SetSurface(ice);
    for (int step = 0; step < 100; ++step) {
        sled.AddForce({step % 2 == 0 ? 1.0f : -1.0f, 0, 0}, kAcceleration);
        scene.Simulate(0.02f);
    }
    EXPECT_EQ(car.GetPose().position, position);
}

// The trailer is held a little higher than the car stands, so that the car also hangs on the hitch.
TEST_F(VehicleTest, TowsWhatAnotherPlayerHasParked) {
    const Vector3f place = car.GetPose().position + Vector3f{0, 0.05f, -4};
    Body& trailer = AddBody(BoxGeometry{{0.8f, 0.3f, 1.5f}}, place, 200);
    for (const float side : {-0.8f, 0.8f}) AddWheel(trailer, {side, -0.3f, 0});
    JointDescription ball = JointDescription::AllLocked();
    for (JointAxis& axis : ball.angular) axis.freedom = kFree;
    const Joint hitch(nullptr, {&car, {{0, 0, -2.5f}}}, {&trailer, {{0, 0, 1.5f}}}, ball);
    trailer.Pin();
    for (Wheel* wheel : wheels) wheel->motorTorque = 130;
    Simulate(4);
    EXPECT_GT(trailer.GetPose().position.z, place.z + 5);
}

TEST_F(VehicleTest, ParksAcrossASlope) {
    car.SetSleepVelocities(0, 0);
    car.SetCenterOfMass({0, -0.5f, 0});
    for (const float degrees : {20.0f, 60.0f}) {
        const float angle = degrees * kRadiansPerDegree;
        scene.SetGravity(Vector3f{std::sin(angle), -std::cos(angle), 0} * 9.81f);
        for (const float motorTorque : {0.0f, 0.001f}) {
            for (Wheel* wheel : wheels) wheel->motorTorque = motorTorque;
            car.SetVelocity({});
            Simulate(2);
            const Vector3f position = car.GetPose().position;
            Simulate(4);
            EXPECT_LT(Magnitude(car.GetPose().position - position), 0.005f) << degrees << ", " << motorTorque;
        }
    }
}

TEST_F(VehicleTest, PushesBackOnTheBodyBelow) {
    Body& raft = AddBody(BoxGeometry{{20, 0.5f, 20}}, {0, 99.5f, 0}, 3000);
    raft.SetUsesGravity(false);
    car.SetPose({{0, 100.72f, 0}});
    for (Wheel* wheel : wheels) wheel->motorTorque = 150;
    Simulate(1);
    const Vector3f momentum = car.GetVelocity() * 1000 + raft.GetVelocity() * 3000;
    EXPECT_TRUE(IsNear(momentum, {0, -9810, 0}, 5));
    EXPECT_NEAR(raft.GetVelocity().y, -9.81f / 4, 0.05f);
    EXPECT_NEAR(car.GetVelocity().z, 2, 0.1f);
}

TEST_F(VehicleTest, WakesUpWhenItsGroundChanges) {
    Actor& ground = wheels[0]->GetContact().shape->GetActor();
    ASSERT_TRUE(car.IsSleeping());
    const float height = car.GetPose().position.y;
    ground.SetPose({{0, -1.5f, 0}});
    Simulate(4);
    EXPECT_NEAR(car.GetPose().position.y, height - 1, 0.01f);

    ASSERT_TRUE(car.IsSleeping());
    Actor& plate = AddFixed(BoxGeometry{{5, 0.5f, 5}}, {{0, -1.35f, 0}});
    Simulate(4);
    EXPECT_NEAR(car.GetPose().position.y, height - 0.85f, 0.01f) << "on a plate that was made there";
    plate.GetShapes()[0]->SetGeometry(BoxGeometry{{5, 0.1f, 5}});
    Simulate(4);
    EXPECT_NEAR(car.GetPose().position.y, height - 1, 0.01f) << "on the ground again";
    plate.LeaveScene();
    Simulate(1);

    ASSERT_TRUE(car.IsSleeping());
    Body& lift = AddBody(BoxGeometry{{5, 0.5f, 5}}, {0, -2, 0});
    lift.SetKinematic(true);
    for (int step = 1; step <= 50; ++step) {
        lift.MoveTo({{0, -2 + 0.016f * static_cast<float>(step), 0}});
        scene.Simulate(0.02f);
    }
    EXPECT_NEAR(car.GetPose().position.y, height - 0.7f, 0.03f)
        << "on a lift that came up through the ground";
    lift.LeaveScene();
    Simulate(4);

    // Also if it was just about to fall asleep.
    const Pose pose = car.GetPose(), groundPose = ground.GetPose();
    for (int steps = 1; steps < 40; ++steps) {
        car.SetPose(pose);
        Simulate(0.02f * static_cast<float>(steps));
        ground.SetPose({{0, -50, 0}});
        Simulate(1);
        EXPECT_LT(car.GetPose().position.y, pose.position.y - 4) << "after " << steps << " steps";
        ground.SetPose(groundPose);
        car.SetVelocity({});
    }
    car.SetPose(pose);
    Simulate(4);

    ASSERT_TRUE(car.IsSleeping());
    for (const auto& shape : car.GetShapes())
        if (shape->GetWheel()) Shape::SetIgnoresCollision(*shape, *ground.GetShapes()[0], true);
    Simulate(2);
    EXPECT_NEAR(car.GetPose().position.y, 0.3f - 1, 0.02f) << "on its chassis";
}
