#include <algorithm>
#include <random>

#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

// What lies on other things, and has to come to rest.
class StackTest : public KitTest {};

TEST_F(StackTest, StacksStandAndFallWhenTheirFloorGoes) {
    auto floor = std::make_unique<Actor>(Pose{{0, -0.5f, 0}});
    ShapeDescription description;
    description.geometry = BoxGeometry{{5, 0.5f, 5}};
    floor->AddShape(description);
    floor->EnterScene(scene);
    constexpr int kBoxCount = 10;
    std::vector<Body*> boxes;
    for (int i = 0; i < kBoxCount; ++i)
        boxes.push_back(&AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f + static_cast<float>(i), 0}));
    const Body& sheet = AddBody(BoxGeometry{{0.2f, 0.002f, 0.2f}}, {0, 10.002f, 0});
    Simulate(10);
    EXPECT_GT(sheet.GetPose().position.y, boxes.back()->GetPose().position.y + 0.5f) << "it can be seen";
    for (int i = 0; i < kBoxCount; ++i) {
        EXPECT_TRUE(boxes[i]->IsSleeping()) << i;
        EXPECT_TRUE(IsNear(boxes[i]->GetPose().position, {0, 0.5f + static_cast<float>(i), 0}, 0.2f)) << i;
    }
    floor.reset();
    Simulate(1);
    EXPECT_LT(boxes.back()->GetPose().position.y, 7);
}

// Each side bears more than ten times the weight.
TEST_F(StackTest, ABallRestsBetweenSteepWalls) {
    scene.defaultSurface = {};
    constexpr float kSlope = 0.03f;
    for (const float side : {-1.0f, 1.0f})
        AddFixed(BoxGeometry{{0.5f, 5, 5}}, {{side, 0, 0}, EulerToQuaternion({0, 0, -side * kSlope})});
    const Body& ball = AddBody(SphereGeometry{0.5f}, {});
    Simulate(4);
    EXPECT_TRUE(ball.IsSleeping());
    EXPECT_NEAR(ball.GetPose().position.y, -scene.settings.allowedPenetration / kSlope, 0.1f);
}

// Many stacks, since the order in which contacts are solved differs between them.
TEST_F(StackTest, StacksThatAreKeptAwakeStopRocking) {
    AddFloor();
    std::vector<Body*> crates;
    for (int i = 0; i < 180; ++i) {
        const int stack = i / 3, layer = i % 3;
        const Vector3f place{static_cast<float>(stack % 8) * 2.0f - 8, 0.5f + static_cast<float>(layer),
                             static_cast<float>(stack / 8) * 2.0f - 8};
        crates.push_back(&AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, place));
        crates.back()->SetVelocity(Vector3f::xAxis * (0.1f * static_cast<float>(layer)));
    }
    for (int step = 0; step < 300; ++step) {
        for (Body* crate : crates) crate->WakeUp();
        scene.Simulate(0.02f);
    }
    for (size_t i = 0; i < crates.size(); ++i) EXPECT_LT(Magnitude(crates[i]->GetVelocity()), 0.01f) << i;
}

TEST_F(StackTest, AWallThatWasHitComesToRestInLongSteps) {
    AddFloor();
    std::vector<Body*> bricks;
    for (int i = 0; i < 20; ++i) {
        const int layer = i / 4;
        const float place = static_cast<float>(i % 4) + 0.5f * static_cast<float>(layer % 2);
        bricks.push_back(&AddBody(BoxGeometry{{0.5f, 0.25f, 0.25f}},
                                  {place, 0.25f + 0.5f * static_cast<float>(layer), 0}));
    }
    bricks[9]->SetVelocity({0, 0, 1});
    for (int step = 0; step < 600; ++step) scene.Simulate(1.0f / 30);
    EXPECT_TRUE(std::ranges::all_of(bricks, &Body::IsSleeping));
}

TEST_F(StackTest, StacksFallAsleepInVeryLongSteps) {
    AddFloor();
    std::vector<Body*> crates;
    for (int i = 0; i < 160; ++i) {
        const auto stack = static_cast<float>(i / 4), height = static_cast<float>(i % 4);
        const float gap = 0.005f * stack;
        crates.push_back(&AddBody(BoxGeometry{{0.25f, 0.25f, 0.25f}},
                                  {stack - 20, 0.25f + (0.5f + gap) * height + gap, 0.02f * height}));
    }
    for (int step = 0; step < 100; ++step) scene.Simulate(0.1f);
    EXPECT_TRUE(std::ranges::all_of(crates, &Body::IsSleeping));
}

TEST_F(StackTest, SlimTowersStandInLongSteps) {
    AddFloor();
    std::minstd_rand random;
    std::uniform_real_distribution<float> offset(-0.03f, 0.03f);
    std::vector<Body*> tops;
    for (int tower = 0; tower < 40; ++tower) {
        const float place = static_cast<float>(tower - 20);
        for (int i = 0; i < 14; ++i) {
            const Vector3f position{offset(random), 0.2f + 0.4f * static_cast<float>(i), place};
            Body& box = AddBody(BoxGeometry{{0.2f, 0.2f, 0.2f}}, position);
            if (i == 13) tops.push_back(&box);
        }
    }
    for (int step = 0; step < 100; ++step) scene.Simulate(0.1f);
    for (const Body* top : tops) EXPECT_GT(top->GetPose().position.y, 5);
}

// Coins touch with many corners. They rest if the same ones carry them in each step.
TEST_F(StackTest, HeapsOfCoinsFallAsleep) {
    AddFloor();
    for (const float side : {-1.0f, 1.0f}) {
        AddFixed(BoxGeometry{{0.5f, 5, 1}}, {{side, 5, 0}});
        AddFixed(BoxGeometry{{1, 5, 0.5f}}, {{0, 5, side}});
    }
    for (const int cornerCount : {16, 18, 20}) {
        std::vector<Vector3f> corners;
        for (int i = 0; i < 2 * cornerCount; ++i) {
            const float angle = 2 * kPI * static_cast<float>(i) / static_cast<float>(cornerCount);
            const float height = i < cornerCount ? 0.02f : -0.02f;
            corners.push_back({0.1f * std::cos(angle), height, 0.1f * std::sin(angle)});
        }
        const Geometry coin = MeshGeometry{MakeHull(corners)};
        std::vector<Body*> coins;
        for (int i = 0; i < 30; ++i) {
            const auto number = static_cast<float>(i);
            coins.push_back(&AddBody(coin, {}));
            coins.back()->SetPose(
                {{0.3f * std::sin(number), 0.2f + 0.1f * number, 0.3f * std::cos(2 * number)},
                 EulerToQuaternion({number, 2 * number, 3 * number})});
        }
        Simulate(8);
        EXPECT_TRUE(std::ranges::all_of(coins, &Body::IsSleeping)) << cornerCount;
        for (Body* body : coins) body->LeaveScene();
    }
}

TEST_F(StackTest, CoinsInAStackNeitherHoverNorSinkIn) {
    AddFloor();
    constexpr int kCount = 10;
    for (const float thickness : {0.002f, 0.005f, 0.02f}) {
        std::vector<Body*> coins;
        for (int i = 0; i < kCount; ++i)
            coins.push_back(&AddBody(BoxGeometry{{0.1f, thickness / 2, 0.1f}},
                                     {0, thickness * (static_cast<float>(i) + 0.5f), 0}));
        Simulate(4);
        const float height = coins.back()->GetPose().position.y / thickness;
        EXPECT_LT(height, kCount - 0.5f) << thickness;
        EXPECT_GT(height, 0.6f * kCount) << thickness;
        EXPECT_TRUE(coins.back()->IsSleeping()) << thickness;
        for (Body* coin : coins) coin->LeaveScene();
    }
}

TEST_F(StackTest, LogsOnEachOtherComeToRest) {
    AddFloor();
    for (const float radius : {0.1f, 0.15f, 0.3f}) {
        std::vector<Actor*> posts;
        for (const float side : {-1.0f, 1.0f})
            posts.push_back(
                &AddFixed(BoxGeometry{{0.1f, radius, 2}}, {{side * (2 * radius + 0.11f), radius, 0}}));
        std::vector<Body*> logs;
        for (const Vector3f& place : {Vector3f{-1, 1, 0}, {1, 1, 0}, {0, 2.74f, 0}}) {
            logs.push_back(&AddBody(CapsuleGeometry{radius, 5 * radius}, {}, 20));
            logs.back()->SetPose({place * radius, EulerToQuaternion({kPI / 2, 0, 0})});
        }
        Simulate(5);
        EXPECT_TRUE(logs.back()->IsSleeping()) << radius;
        for (Body* log : logs) log->LeaveScene();
        for (Actor* post : posts) post->LeaveScene();
    }
}
