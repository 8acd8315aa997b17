#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

// A car of a ton on four wheels; the front ones steer, the rear ones drive.
class VehicleTest : public KitTest {
 protected:
    VehicleTest() : car(AddBody(BoxGeometry{{0.8f, 0.3f, 2}}, {0, 1, 0}, 1000)) {
        AddFloor();
        for (const Vector3f& place : {Vector3f{-0.8f, -0.3f, 1.5f}, Vector3f{0.8f, -0.3f, 1.5f},
                                      Vector3f{-0.8f, -0.3f, -1.5f}, Vector3f{0.8f, -0.3f, -1.5f}}) {
            ShapeDescription description;
            description.geometry = WheelGeometry{0.3f};
            description.pose.position = place;
            Wheel* wheel = wheels.emplace_back(car.AddShape(description)->GetWheel());
            wheel->settings.radius = 0.3f;
            wheel->settings.suspensionTravel = 0.2f;
            wheel->settings.spring = 30000;
            wheel->settings.damper = 3000;
            wheel->settings.mass = 10;
            wheel->settings.forwardTire = wheel->settings.sidewaysTire = {1, 8000, 2, 6000, 1};
        }
        Simulate(2);
    }

    Body& car;
    std::vector<Wheel*> wheels;
};

TEST_F(VehicleTest, StandsOnItsSprings) {
    // Each spring gives way by 2452 N / 30000.
    EXPECT_TRUE(IsNear(car.GetPose().position, {0, 0.3f + 0.5f - 0.0818f, 0}, 0.01f));
    for (const Wheel* wheel : wheels) {
        ASSERT_NE(wheel->GetContact().shape, nullptr);
        EXPECT_NEAR(wheel->GetContact().force, 2452, 50);
    }
    car.SetPose({{0, 5, 0}});
    scene.Simulate(0.02f);
    EXPECT_EQ(wheels[0]->GetContact().shape, nullptr);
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
