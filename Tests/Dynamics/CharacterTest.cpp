#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

class CharacterTest : public KitTest {
 protected:
    static constexpr float kFeet = 1;
    static constexpr float kFrame = 1.0f / 30;

    CharacterTest() { AddFloor(); }

    // A capsule 2 metres high that stands at a place.
    void Make(const Vector3f& feet, float slopeLimit = 0.7071f, float stepOffset = 0.3f) {
        ControllerSettings settings;
        settings.radius = 0.3f;
        settings.height = 1.4f;
        settings.slopeLimit = slopeLimit;
        settings.stepOffset = stepOffset;
        m_Controller =
            std::make_unique<CapsuleController>(feet + Vector3f{0, kFeet, 0}, settings, nullptr, 0);
        m_Controller->EnterScene(scene);
    }
    // Walks with gravity, as games do. Gives the sides that were met in the last frame.
    uint32_t Walk(const Vector3f& velocity, float seconds) {
        uint32_t sides = 0;
        for (int frame = 0; frame < seconds * 30 - 0.5f; ++frame) {
            m_Fall = sides & kBelow ? 0 : m_Fall - 9.81f * kFrame;
            sides = m_Controller->Move((velocity + Vector3f{0, m_Fall - 1, 0}) * kFrame, 0, hits);
        }
        return sides;
    }
    uint32_t Move(const Vector3f& displacement) { return m_Controller->Move(displacement, 0, hits); }
    Vector3f GetFeet() const { return m_Controller->GetPosition() - Vector3f{0, kFeet, 0}; }

    std::vector<ControllerHit> hits;

 private:
    std::unique_ptr<CapsuleController> m_Controller;
    float m_Fall = 0;
};

TEST_F(CharacterTest, ClimbsStepsUpToItsLimit) {
    for (const float height : {0.1f, 0.2f, 0.28f, 0.35f, 0.6f}) {
        Actor& step = AddFixed(BoxGeometry{{1, height / 2, 5}}, {{3, height / 2, 0}});
        Make({0, 0.01f, 0});
        const uint32_t sides = Walk({3, 0, 0}, 1);
        if (height < 0.3f) {
            EXPECT_NEAR(GetFeet().y, height, 0.02f) << height;
            EXPECT_EQ(sides, kBelow) << height;
        } else {
            EXPECT_TRUE(IsNear(GetFeet(), {1.7f, 0, 0}, 0.02f)) << height;
            EXPECT_EQ(sides, kBelow | kSides) << height;
        }
        step.LeaveScene();
    }
}

TEST_F(CharacterTest, WalksUpSlopesUpToItsLimitAndStaysThere) {
    for (const float degrees : {20.0f, 40.0f, 50.0f, 70.0f}) {
        // A ramp that begins near x = 2 and rises.
        const float angle = degrees * kPI / 180;
        const Vector3f along{std::cos(angle), std::sin(angle), 0}, up{-std::sin(angle), std::cos(angle), 0};
        const Vector3f center = Vector3f{2, 0, 0} + along * 5 - up * 0.1f;
        Actor& ramp =
            AddFixed(BoxGeometry{{5, 0.1f, 5}}, {center, QuaternionFromAxisAngle(Vector3f::zAxis, angle)});
        Make({0, 0.01f, 0});
        Walk({2, 0, 0}, 2);
        const Vector3f feet = GetFeet();
        if (degrees < 45) {
            EXPECT_GT(feet.y, 0.5f) << degrees;
            EXPECT_EQ(Walk({0, 0, 0}, 1), kBelow) << degrees;
            EXPECT_TRUE(IsNear(GetFeet(), feet, 0.01f)) << degrees;
            // Down again it never loses the ground.
            for (int i = 0; i < 10; ++i) EXPECT_EQ(Walk({-2, 0, 0}, kFrame) & kBelow, kBelow) << degrees;
        } else {
            EXPECT_LT(feet.y, 0.1f) << degrees;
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

TEST_F(CharacterTest, BumpsItsHeadAndIsLiftedByWhatRises) {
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
}
