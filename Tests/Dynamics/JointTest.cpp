#include "Runtime/Dynamics/Kit/Joint.h"

#include <deque>

#include "Runtime/Math/FloatConversion.h"
#include "Tests/Dynamics/KitFixture.h"

using namespace PhysicsKit;

constexpr float kGravity = 9.81f;
constexpr float kStep = 0.02f;
// Of a cube of 1 m and 1 kg.
constexpr float kCubeInertia = 1.0f / 6;

// Compares joints with closed-form mechanics. Hinges turn about x.
class JointTest : public KitTest {
 protected:
    static JointDescription Hinge() {
        auto description = JointDescription::AllLocked();
        description.angular[0].freedom = kFree;
        return description;
    }
    static JointDescription Ball() {
        auto description = JointDescription::AllLocked();
        for (JointAxis& axis : description.angular) axis.freedom = kFree;
        return description;
    }

    // A body that never sleeps.
    Body& AddLink(const Geometry& geometry, const Vector3f& position, float mass = 1) {
        Body& body = AddBody(geometry, position, mass);
        body.SetSleepVelocities(0, 0);
        body.SetDetectsCollisions(false);
        return body;
    }
    Body& AddCube(const Vector3f& position = {}, float mass = 1) {
        return AddLink(BoxGeometry{{0.5f, 0.5f, 0.5f}}, position, mass);
    }
    // At a point in the world; a null parent is the world.
    Joint& Connect(Body* parent, Body& child, const Vector3f& anchor, const JointDescription& description) {
        const auto getEnd = [&](Body* body) {
            return JointEnd{body, body ? Inverse(body->GetPose()) * Pose{anchor} : Pose{anchor}};
        };
        return joints.emplace_back(nullptr, getEnd(parent), getEnd(&child), description);
    }
    // A rag doll of ten parts, 1.8 metres high.
    std::vector<Body*> AddFigure(const Vector3f& feet) {
        JointDescription limited = Ball();
        for (JointAxis& axis : limited.angular) axis.freedom = kLimited;
        for (const int axis : {0, 1})
            limited.angular[axis] = {.freedom = kLimited, .low = {-0.5f}, .high = {0.5f}};
        std::vector<Body*> parts{&AddBody(BoxGeometry{{0.15f, 0.1f, 0.1f}}, feet + Vector3f{0, 0.95f, 0}, 3)};
        const auto add = [&](size_t parent, const Geometry& geometry, float x, float y, float mass,
                             float joint) {
            parts.push_back(&AddBody(geometry, feet + Vector3f{x, y, 0}, mass));
            Connect(parts[parent], *parts.back(), feet + Vector3f{x, joint, 0}, limited);
            return parts.size() - 1;
        };
        const size_t chest = add(0, BoxGeometry{{0.17f, 0.2f, 0.1f}}, 0, 1.3f, 3, 1.06f);
        for (const float side : {-1.0f, 1.0f}) {
            const size_t arm = add(chest, CapsuleGeometry{0.045f, 0.21f}, 0.27f * side, 1.3f, 1.25f, 1.45f);
            add(arm, CapsuleGeometry{0.04f, 0.18f}, 0.27f * side, 1.02f, 1.25f, 1.15f);
            const size_t leg = add(0, CapsuleGeometry{0.065f, 0.27f}, 0.1f * side, 0.67f, 1.9f, 0.88f);
            add(leg, CapsuleGeometry{0.055f, 0.33f}, 0.1f * side, 0.25f, 1.9f, 0.46f);
        }
        return parts;
    }
    static float GetSeparation(const Joint& joint) {
        const auto getAnchor = [](const JointEnd& end) {
            return end.body ? end.body->GetPose().TransformPoint(end.frame.position) : end.frame.position;
        };
        return Magnitude(getAnchor(joint.GetEnd(0)) - getAnchor(joint.GetEnd(1)));
    }
    static float GetAngleBetween(const Quaternionf& a, const Quaternionf& b) {
        return Magnitude(ToRotationVector(QuaternionInverse(a) * b));
    }

    std::deque<Joint> joints;
};

TEST_F(JointTest, PendulumsKeepTheirLengthPeriodAndAmplitude) {
    constexpr float kAmplitude = 1.2f;
    // The complete elliptic integral for that amplitude, divided by pi / 2.
    constexpr float kPeriodFactor = 1.0982f;
    const struct {
        float radius, length, mass, step;
        JointDescription description;
    } cases[] = {{0.05f, 2, 1, 0.02f, Hinge()},
                 {0.01f, 5, 300, 0.02f, Hinge()},
                 {0.5f, 1, 0.01f, 0.005f, Hinge()},
                 {0.05f, 2, 1, 0.04f, Hinge()},
                 {0.05f, 2, 1, 0.02f, Ball()}};
    for (const auto& [radius, length, mass, step, description] : cases) {
        SCOPED_TRACE(testing::Message() << "radius " << radius << ", length " << length << ", step " << step);
        Body& bob = AddLink(SphereGeometry{radius},
                            Vector3f{0, -std::cos(kAmplitude), std::sin(kAmplitude)} * length, mass);
        const Joint& joint = Connect(nullptr, bob, {}, description);
        const float period =
            2 * kPI * kPeriodFactor * std::sqrt((length + 0.4f * radius * radius / length) / kGravity);
        float separation = 0, lastAmplitude = 0, lastCrossing = 0;
        for (float time = step; time < 5.1f * period; time += step) {
            const float before = bob.GetPose().position.z;
            scene.Simulate(step);
            const Vector3f position = bob.GetPose().position;
            separation = std::max(separation, GetSeparation(joint));
            if (before < 0 && position.z >= 0) lastCrossing = time;
            if (time > 4.5f * period)
                lastAmplitude = std::max(lastAmplitude, std::atan2(position.z, -position.y));
        }
        EXPECT_LT(separation, 0.001f);
        EXPECT_NEAR(lastAmplitude, kAmplitude, 0.03f);
        EXPECT_NEAR(lastCrossing / period, 4.75f, 0.05f);
    }
}

TEST_F(JointTest, ChainsStayTogetherAndGainNoEnergy) {
    const struct {
        int count;
        float endMass;
        JointDescription description;
    } cases[] = {{10, 1, Hinge()}, {10, 100, Hinge()}, {10, 1000, Ball()}, {40, 1, Ball()}};
    for (const auto& [count, endMass, description] : cases) {
        SCOPED_TRACE(testing::Message() << count << " links, the last of " << endMass << " kg");
        joints.clear();
        std::vector<Body*> links;
        for (int i = 0; i < count; ++i) {
            Body& link = AddLink(BoxGeometry{{0.05f, 0.05f, 0.25f}}, {0, 0, 0.25f + 0.5f * i},
                                 i + 1 == count ? endMass : 1);
            Connect(i > 0 ? links.back() : nullptr, link, {0, 0, 0.5f * i}, description);
            links.push_back(&link);
        }
        float separation = 0, greatestEnergy = 0;
        for (int step = 0; step < 400; ++step) {
            scene.Simulate(kStep);
            for (const Joint& joint : joints) separation = std::max(separation, GetSeparation(joint));
            float energy = 0;
            for (const Body* link : links)
                energy += link->GetMass() *
                          (kGravity * link->GetPose().position.y + SqrMagnitude(link->GetVelocity()) / 2);
            greatestEnergy = std::max(greatestEnergy, energy);
        }
        EXPECT_LT(separation, 0.01f);
        const float energyOfFall = (count / 2 + endMass) * kGravity * 0.5f * count;
        EXPECT_LT(greatestEnergy, 0.03f * energyOfFall);
        for (Body* link : links) link->LeaveScene();
    }
}

// A few rows of the hinges are redundant in a ring.
TEST_F(JointTest, RingsOfHingesKeepTheirSpeed) {
    for (const int count : {4, 15, 30, 60}) {
        SCOPED_TRACE(testing::Message() << "a ring of " << count);
        scene.SetGravity({});
        joints.clear();
        constexpr float kLinkLength = 0.5f;
        const float radius = kLinkLength / 2 / std::tan(kPI / count);
        std::vector<Body*> links;
        for (int i = 0; i < count; ++i) {
            const Quaternionf turn = QuaternionFromAxisAngle(Vector3f::xAxis, 2 * kPI * i / count);
            // Far from the origin, where positions are coarse.
            const Vector3f centre{0, 300, 400};
            links.push_back(&AddLink(BoxGeometry{{0.1f, 0.1f, kLinkLength / 2}}, {}));
            links[i]->SetPose({centre + QuaternionRotateVector(turn, {0, radius, 0}), turn});
        }
        for (int i = 0; i < count; ++i)
            Connect(links[i], *links[(i + 1) % count],
                    links[i]->GetPose().TransformPoint({0, 0, kLinkLength / 2}), Hinge());
        links[0]->SetVelocity({0.5f, 1, 0});
        float greatestSpeed = 0;
        for (int step = 0; step < 200; ++step) {
            scene.Simulate(kStep);
            for (const Body* link : links)
                greatestSpeed = std::max(greatestSpeed, Magnitude(link->GetVelocity()));
        }
        EXPECT_LT(greatestSpeed, 1.5f);
        for (Body* link : links) link->LeaveScene();
    }
}

// Here, too, a few rows are redundant. Rounding must not make them pull against each other until they tear
// the bridge apart.
TEST_F(JointTest, ToyBridgesSwingBetweenTheirBanks) {
    constexpr int kPlankCount = 5;
    for (const float size : {0.01f, 0.02f, 0.04f}) {
        std::vector<Body*> planks;
        Vector3f start;
        for (int i = 0; i < kPlankCount; ++i) {
            // They zigzag, so that the bridge has room to sag.
            const bool endsHigh = i % 2 == 0 && i + 1 < kPlankCount;
            const Vector3f end{0, endsHigh ? size / 2 : 0, size * static_cast<float>(i + 1)};
            Body& plank = AddLink(BoxGeometry{Vector3f{0.05f, 0.05f, 0.45f} * size}, {});
            plank.SetPose({(start + end) / 2.0f, QuaternionFromToRotationSafe(Vector3f::zAxis, end - start)});
            plank.SetMaxAngularVelocity(100);
            Connect(planks.empty() ? nullptr : planks.back(), plank, start, Hinge());
            planks.push_back(&plank);
            start = end;
        }
        Connect(nullptr, *planks.back(), start, Hinge());
        planks[2]->SetVelocity({0.5f, 0, 0});
        for (int step = 0; step < 300; ++step) {
            scene.Simulate(kStep);
            for (const Body* plank : planks) ASSERT_LT(Magnitude(plank->GetVelocity()), 5) << size;
        }
    }
}

TEST_F(JointTest, NetsHangStill) {
    constexpr int kWidth = 8;
    JointDescription limited = Ball();
    for (JointAxis& axis : limited.angular) axis = {.freedom = kLimited, .low = {-0.7f}, .high = {0.7f}};
    std::vector<Body*> knots;
    for (int i = 0; i < kWidth * kWidth; ++i) {
        const int row = i / kWidth, column = i % kWidth;
        const Vector3f position = Vector3f{0.5f * column, 0, 0.5f * row};
        Body& knot = AddLink(BoxGeometry{{0.1f, 0.05f, 0.1f}}, position);
        if (column > 0) Connect(knots[i - 1], knot, position - Vector3f{0.25f, 0, 0}, limited);
        if (row > 0) Connect(knots[i - kWidth], knot, position - Vector3f{0, 0, 0.25f}, limited);
        if (row % (kWidth - 1) == 0 && column % (kWidth - 1) == 0) Connect(nullptr, knot, position, Ball());
        knots.push_back(&knot);
    }
    Simulate(2);
    for (const Body* knot : knots) EXPECT_LT(Magnitude(knot->GetVelocity()), 0.5f);
}

// Straight between two banks, its tension is 46 times its weight, and its planks tremble like a string.
TEST_F(JointTest, TautBridgesComeToRestNearAndFarFromTheOrigin) {
    constexpr int kPlankCount = 20;
    constexpr float kLength = 0.5f;
    for (const float start : {0.0f, 1000.0f}) {
        std::vector<Body*> planks;
        for (int i = 0; i < kPlankCount; ++i) {
            const float end = start + static_cast<float>(i) * kLength;
            Body& plank = AddLink(BoxGeometry{{1, 0.05f, 0.23f}}, {0, 0, end + kLength / 2}, 5);
            Connect(planks.empty() ? nullptr : planks.back(), plank, {0, 0, end}, Hinge());
            planks.push_back(&plank);
        }
        Connect(nullptr, *planks.back(), {0, 0, start + kPlankCount * kLength}, Hinge());
        Simulate(6);
        for (const Body* plank : planks) EXPECT_LT(Magnitude(plank->GetVelocity()), 0.01f) << start;
        // Nor does it jerk when bullet time begins.
        for (int i = 0; i < 10; ++i) {
            scene.Simulate(0.002f);
            for (const Body* plank : planks) EXPECT_LT(Magnitude(plank->GetVelocity()), 0.01f) << start;
        }
    }
}

TEST_F(JointTest, PlanksAreOneSurfaceOnABridgeAndOnTheGround) {
    constexpr float kBridge = 0, kGround = 10;
    AddFixed(BoxGeometry{{1, 0.5f, 10}}, {{kGround, -1, 5}});
    for (int i = 0; i < 6; ++i) {
        const float z = 2 * static_cast<float>(i);
        const Geometry plank = BoxGeometry{{1, 0.25f, 1}};
        AddBody(plank, {kGround, -0.25f, z}, 200);
        Body& part = AddBody(plank, {kBridge, -0.25f, z}, 200);
        for (const float end : {-1.0f, 1.0f}) Connect(nullptr, part, {kBridge, 0, z + end}, Hinge());
    }
    Simulate(1);
    scene.defaultSurface = {};
    for (const Geometry& geometry :
         {Geometry(BoxGeometry{{0.5f, 0.5f, 0.5f}}), Geometry(SphereGeometry{0.5f})}) {
        for (const float x : {kBridge, kGround}) {
            Body& load = AddBody(geometry, {x, 0.5f, 0}, 50);
            load.SetVelocity({0, 0, 5});
            Simulate(2);
            EXPECT_TRUE(IsNear(load.GetPose().position, {x, 0.5f, 10}, 0.05f)) << geometry.index();
            load.LeaveScene();
        }
    }
    // What joints hold is a surface without gravity too, such as a fence along which something is pressed.
    Body& pressed = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {kBridge, 0.5f, 0}, 50);
    pressed.SetUsesGravity(false);
    pressed.SetVelocity({0, 0, 5});
    for (int step = 0; step < 100; ++step) {
        pressed.AddForce({0, -500, 0}, kForce);
        scene.Simulate(kStep);
    }
    EXPECT_TRUE(IsNear(pressed.GetPose().position, {kBridge, 0.5f, 10}, 0.05f));
}

TEST_F(JointTest, ARopeRoundAPostBearsAHeavyLoad) {
    AddFixed(CapsuleGeometry{0.5f, 4}, {{0, 6, 0}, QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2)});
    JointDescription limited = Ball();
    for (JointAxis& axis : limited.angular) axis = {.freedom = kLimited, .low = {-1.5f}, .high = {1.5f}};
    Vector3f place{0, 4.5f, -1};
    std::vector<Body*> parts{&AddBody(SphereGeometry{0.5f}, place, 1500)};
    const auto add = [&](const Geometry& geometry, const Vector3f& center, float mass) {
        parts.push_back(&AddBody(geometry, center, mass));
        Connect(*(parts.end() - 2), *parts.back(), place, limited);
    };
    for (int i = 0; i < 14; ++i) {
        const Vector3f way = i < 5   ? Vector3f{0, 0.5f, 0}
                             : i < 9 ? Vector3f{0, 0, 0.5f}
                                     : Vector3f{0, -0.5f, 0};
        add(BoxGeometry{way.z > 0 ? Vector3f{0.05f, 0.05f, 0.25f} : Vector3f{0.05f, 0.25f, 0.05f}},
            place + way / 2, 2);
        place += way;
    }
    add(SphereGeometry{0.5f}, place, 1500);
    for (int step = 0; step < 200; ++step) {
        scene.Simulate(kStep);
        for (const Body* part : parts) ASSERT_LT(Magnitude(part->GetVelocity()), 50) << "in step " << step;
    }
}

TEST_F(JointTest, HundredsOfHingesHoldToOneBody) {
    constexpr int kCount = 300;
    Body& wheel = AddLink(SphereGeometry{1}, {});
    Connect(nullptr, wheel, {}, Hinge());
    for (int i = 0; i < kCount; ++i) {
        const float angle = 2 * kPI * i / kCount;
        const Vector3f outwards{0, std::cos(angle), std::sin(angle)};
        Connect(&wheel, AddLink(SphereGeometry{0.05f}, outwards * 1.2f, 0.2f), outwards, Hinge());
    }
    wheel.SetAngularVelocity({1, 0, 0});
    for (int step = 0; step < 100; ++step) {
        scene.Simulate(kStep);
        for (const Joint& joint : joints) ASSERT_LT(GetSeparation(joint), 0.005f) << "in step " << step;
    }
}

TEST_F(JointTest, FiguresStayTogetherWhenTheyHitAWall) {
    AddFloor();
    AddFixed(BoxGeometry{{0.02f, 2, 4}}, {{2, 2, 0}});
    for (int i = 0; i < 4; ++i)
        for (Body* part : AddFigure({-0.2f * static_cast<float>(i), 0.5f, 1.5f * static_cast<float>(i - 2)}))
            part->SetVelocity({15, 3, 0});
    float separation = 0;
    for (int step = 0; step < 100; ++step) {
        scene.Simulate(kStep);
        for (const Joint& joint : joints) separation = std::max(separation, GetSeparation(joint));
    }
    EXPECT_LT(separation, 0.01f);
}

TEST_F(JointTest, FiguresUnderAPressAreNotFlungAway) {
    AddFloor();
    Actor& press = AddFixed(BoxGeometry{{9, 0.1f, 9}}, {{0, 3, 0}});
    std::vector<Body*> parts;
    for (int i = 0; i < 8; ++i) {
        const float offset = static_cast<float>(i);
        for (Body* part : AddFigure({2 * offset - 7, 0.1f, 0})) {
            part->SetVelocity({0.3f * offset - 1, 0, 1 - 0.2f * offset});
            parts.push_back(part);
        }
    }
    for (int step = 0; step < 300; ++step) {
        // Down, one second closed, and up again.
        const float time = static_cast<float>(step) * kStep;
        press.SetPose({{0, std::max(std::abs(time - 2) - 0.5f, 0.0f) * 2 + 0.11f, 0}});
        scene.Simulate(kStep);
        for (const Body* part : parts) ASSERT_LT(Magnitude(part->GetVelocity()), 20) << "in step " << step;
    }
}

TEST_F(JointTest, FiguresRestHalfOnAKinematicPlatform) {
    AddFixed(BoxGeometry{{5, 0.5f, 20}}, {{-5, -0.5f, 0}});
    AddBody(BoxGeometry{{5, 0.5f, 20}}, {5, -0.5f, 0}).SetKinematic(true);
    std::vector<Body*> parts;
    for (int i = 0; i < 8; ++i) {
        const float offset = static_cast<float>(i);
        const Pose lying{{0.1f * offset - 0.4f, 0.3f, 3 * offset - 11},
                         EulerToQuaternion({kPI / 2, offset, 0})};
        for (Body* part : AddFigure({0, -0.9f, 0})) {
            part->SetPose(lying * part->GetPose());
            parts.push_back(part);
        }
    }
    Simulate(15);
    for (const Body* part : parts) EXPECT_TRUE(part->IsSleeping()) << part->GetPose().position.z;
}

TEST_F(JointTest, ArmsRestOnALoosePlank) {
    AddFloor();
    std::vector<Body*> chests;
    for (int i = 0; i < 8; ++i) {
        const float x = 3 * static_cast<float>(i);
        AddBody(BoxGeometry{{1, 0.125f, 1}}, {x, 0.12f, 0}, 60);
        Body& chest = AddBody(BoxGeometry{{0.2f, 0.13f, 0.45f}}, {x, 0.37f, 0}, 15);
        for (const float side : {-1.0f, 1.0f}) {
            Body& arm = AddBody(BoxGeometry{{0.3f, 0.07f, 0.07f}}, {x + side * 0.55f, 0.4f, 0.3f}, 4);
            Connect(&chest, arm, {x + side * 0.25f, 0.4f, 0.3f}, Ball());
            arm.SetAngularVelocity({0.5f * static_cast<float>(i), 0, 0});
        }
        chests.push_back(&chest);
    }
    Simulate(8);
    for (const Body* body : chests) EXPECT_TRUE(body->IsSleeping()) << body->GetPose().position.x;
}

// A panel behind the figure must not hold back the one part that was hit.
TEST_F(JointTest, FiguresStayTogetherWhenAShotHitsThem) {
    scene.SetGravity({});
    for (const float speed : {70.0f, 90.0f, 120.0f}) {
        Body& panel = AddBody(BoxGeometry{{0.025f, 1.5f, 1.5f}}, {0.275f, 0, 0}, 5);
        Body& head = AddBody(SphereGeometry{0.1f}, {0, 0.4f, 0});
        Body& chest = AddBody(SphereGeometry{0.1f}, {});
        Body& shot = AddBody(SphereGeometry{0.1f}, {-3, 0, 0});
        const Joint& neck = Connect(&chest, head, {0, 0.2f, 0}, JointDescription::AllLocked());
        shot.SetVelocity({speed, 0, 0});
        for (int step = 0; step < 10; ++step) {
            scene.Simulate(kStep);
            EXPECT_LT(GetSeparation(neck), 0.01f) << speed;
        }
        joints.clear();
        for (Body* body : {&panel, &head, &chest, &shot}) body->LeaveScene();
    }
}

TEST_F(JointTest, LightWheelsCarryAHeavyCart) {
    Actor& floor = AddFloor();
    Body& cart = AddLink(BoxGeometry{{0.8f, 0.1f, 2}}, {0, 0.4f, 0}, 1000);
    JointDescription axle = Hinge();
    axle.angular[0].motor = {4, 1000};
    for (const Vector3f& hub :
         {Vector3f{-1, 0.4f, -1.5f}, {1, 0.4f, -1.5f}, {-1, 0.4f, 1.5f}, {1, 0.4f, 1.5f}})
        Connect(&cart, AddBody(SphereGeometry{0.5f}, hub), hub, axle);
    Simulate(3);
    EXPECT_NEAR(cart.GetPose().position.y, 0.5f, 0.015f);
    EXPECT_NEAR(cart.GetVelocity().z, 4 * 0.5f, 0.05f);
    // The whole cart goes up with a floor that a script lifts.
    for (int step = 1; step <= 20; ++step) {
        const float rise = 0.1f * static_cast<float>(step);
        floor.SetPose({{0, rise - 0.5f, 0}});
        Simulate(kStep);
        EXPECT_NEAR(cart.GetPose().position.y - rise, 0.5f, 0.015f);
    }
}

TEST_F(JointTest, LightLegsOnSpringsLandUnderAHeavyTable) {
    AddFloor();
    Body& table = AddLink(BoxGeometry{{0.75f, 0.15f, 0.5f}}, {0, 1, 0}, 36);
    JointDescription hip = Hinge();
    hip.angular[0].spring = {.stiffness = 100, .damping = 100};
    for (const Vector3f& corner :
         {Vector3f{-0.7f, 1, -0.6f}, {0.7f, 1, -0.6f}, {-0.7f, 1, 0.6f}, {0.7f, 1, 0.6f}})
        Connect(&table, AddBody(BoxGeometry{{0.05f, 0.35f, 0.05f}}, corner - Vector3f{0, 0.3f, 0}, 0.14f),
                corner, hip);
    for (int step = 0; step < 150; ++step) {
        Simulate(kStep);
        ASSERT_LT(Magnitude(table.GetVelocity()), 4) << "in step " << step;
    }
    EXPECT_NEAR(table.GetPose().position.y, 0.65f, 0.02f);
}

TEST_F(JointTest, LightPartsThatRubOnEachOtherStayOnTheirHeavyBody) {
    Body& core = AddCube({}, 50);
    const auto addArm = [&](float x, float speed) {
        JointDescription hinge = Hinge();
        hinge.angular[0].motor = {speed, 10};
        Connect(&core, AddBody(BoxGeometry{{0.1f, 0.5f, 0.1f}}, {x, 0.4f, 0}, 0.2f), {x, 0, 0}, hinge);
    };
    addArm(-0.095f, 3);
    addArm(0.095f, -2);
    scene.SetGravity({});
    for (int step = 0; step < 200; ++step) {
        Simulate(kStep);
        for (const Joint& joint : joints) ASSERT_LT(GetSeparation(joint), 0.01f) << "in step " << step;
        ASSERT_LT(Magnitude(core.GetVelocity()), 0.1f) << "in step " << step;
    }
}

TEST_F(JointTest, TowBarsAreNotFlungOffAWallByTheCartBehindThem) {
    AddFloor();
    AddFixed(BoxGeometry{{0.5f, 2, 5}}, {{4, 2, 0}, QuaternionFromAxisAngle(Vector3f::yAxis, 0.2f)});
    JointDescription hinge = JointDescription::AllLocked();
    hinge.angular[1].freedom = kFree;
    for (const float speed : {6.0f, 10.0f, 14.0f}) {
        Body& cart = AddBody(BoxGeometry{{1, 0.4f, 0.5f}}, {0, 0.4f, 0}, 1000);
        Body& bar = AddBody(BoxGeometry{{0.3f, 0.05f, 0.05f}}, {1.35f, 0.4f, 0}, 5);
        Connect(&cart, bar, {1.05f, 0.4f, 0}, hinge);
        for (Body* body : {&cart, &bar}) body->SetVelocity({speed, 0, 0});
        for (int step = 0; step < 150; ++step) {
            scene.Simulate(kStep);
            ASSERT_LT(Magnitude(bar.GetVelocity()), 2 * speed) << "after " << step << " steps";
        }
        for (Body* body : {&cart, &bar}) body->LeaveScene();
    }
}

TEST_F(JointTest, SignsAndLampsFallOverWithTheirLightPosts) {
    AddFloor();
    const auto fall = [&](Body& post, Body& load, const Vector3f& anchor) {
        Connect(&post, load, anchor, JointDescription::AllLocked());
        for (int step = 0; step < 150; ++step) {
            scene.Simulate(kStep);
            ASSERT_LT(Magnitude(load.GetVelocity()), 15) << "after " << step << " steps";
        }
        for (Body* body : {&post, &load}) body->LeaveScene();
    };
    for (const float push : {0.5f, 1.0f, 1.5f, 2.0f, 2.5f, 3.0f}) {
        SCOPED_TRACE(testing::Message() << "a sign that is pushed by " << push << " m/s");
        Body& post = AddBody(BoxGeometry{{0.05f, 1, 0.05f}}, {0, 1, 0});
        Body& sign = AddBody(BoxGeometry{{0.5f, 0.35f, 0.05f}}, {0, 2.35f, 0}, 100);
        sign.SetVelocity({push / 3, 0, push});
        fall(post, sign, {0, 2, 0});
    }
    AddFixed(BoxGeometry{{0.3f, 0.15f, 0.3f}}, {{0.2f, 0.15f, 0.1f}});
    for (float tilt = 0.5f; tilt < 1.3f; tilt += 0.05f) {
        SCOPED_TRACE(testing::Message() << "a lamp that falls onto a crate, tilted by " << tilt);
        const Pose pose{{0, 2.5f, 0}, QuaternionFromAxisAngle(Vector3f::xAxis, tilt)};
        Body& post = AddBody(BoxGeometry{{0.03f, 1, 0.03f}}, {});
        post.SetPose(pose);
        Body& lamp = AddBody(SphereGeometry{0.2f}, pose.TransformPoint({0, 1.2f, 0}), 60);
        fall(post, lamp, pose.TransformPoint({0, 1, 0}));
    }
}

TEST_F(JointTest, LoadsAreThoseOfStatics) {
    // A cantilever of 2 kg with its centre 1.5 m out, and a weight of 4 kg that two joints share.
    const auto holds = [&](float force, float torque, bool isShared) {
        joints.clear();
        auto weld = JointDescription::AllLocked();
        weld.breakForce = force;
        weld.breakTorque = torque;
        Body& body = AddCube({20, 0, 1.5f}, isShared ? 4 : 2);
        Connect(nullptr, body, {20, 0, isShared ? 1.5f : 0}, weld);
        if (isShared) Connect(nullptr, body, {20, 0, 1.5f}, weld);
        Simulate(0.5f);
        return !joints[0].IsBroken();
    };
    constexpr float kWeight = 2 * kGravity, kMoment = kWeight * 1.5f;
    EXPECT_TRUE(holds(kWeight * 1.01f, kMoment * 1.01f, false));
    EXPECT_FALSE(holds(kWeight * 0.99f, kUnlimited, false));
    EXPECT_FALSE(holds(kUnlimited, kMoment * 0.99f, false));
    EXPECT_TRUE(holds(kWeight * 1.01f, 1, true));
    EXPECT_FALSE(holds(kWeight * 0.99f, kUnlimited, true));
}

// The pivot has to bear some 17,000 N while the weight turns them by half a turn.
TEST_F(JointTest, PlanksThatAreWeldedTogetherDoNotPullAtTheirPivot) {
    for (const float step : {0.01f, 0.02f, 0.033f}) {
        joints.clear();
        Body& left = AddLink(BoxGeometry{{1, 0.1f, 1}}, {0, -0.1f, -1}, 200);
        Body& right = AddLink(BoxGeometry{{1, 0.1f, 2}}, {0, -0.1f, 2}, 400);
        JointDescription weld = JointDescription::AllLocked(), hinge = Hinge();
        weld.breakForce = hinge.breakForce = 60000;
        Connect(&left, right, {}, weld);
        Connect(&left, AddLink(SphereGeometry{0.5f}, {0, 0, -2}, 800), {0, 0, -2}, hinge);
        for (Body* plank : {&left, &right}) Connect(nullptr, *plank, {}, hinge);
        for (float time = 0; time < 2; time += step) scene.Simulate(step);
        EXPECT_EQ(std::ranges::count_if(joints, &Joint::IsBroken), 0) << "in steps of " << step;
    }
}

// No joint bears more than 60 N.
TEST_F(JointTest, AWallOfJoinedBricksStandsWhole) {
    AddFloor();
    constexpr int kColumns = 5, kRows = 6;
    auto weld = JointDescription::AllLocked();
    weld.breakForce = 100;
    // The lowest bricks of some walls lie on the floor, those of the others are joined to the world.
    struct Case {
        float step, height;
    };
    float depth = 0;
    for (const auto& [step, height] :
         {Case{0.005f, 0}, {0.02f, 0}, {0.033f, 0}, {0.005f, 1}, {0.02f, 1}, {0.033f, 1}}) {
        joints.clear();
        std::vector<Body*> bricks;
        for (int i = 0; i < kColumns * kRows; ++i) {
            const int column = i % kColumns, row = i / kColumns;
            const Vector3f place{static_cast<float>(column), height + 0.25f + 0.5f * static_cast<float>(row),
                                 depth};
            Body& brick = AddBody(BoxGeometry{{0.5f, 0.25f, 0.25f}}, place);
            if (column > 0) Connect(bricks.back(), brick, place - Vector3f{0.5f, 0, 0}, weld);
            if (row > 0 || height > 0)
                Connect(row > 0 ? bricks[i - kColumns] : nullptr, brick, place - Vector3f{0, 0.25f, 0}, weld);
            bricks.push_back(&brick);
        }
        for (float time = 0; time < 1; time += step) scene.Simulate(step);
        EXPECT_EQ(std::ranges::count_if(joints, &Joint::IsBroken), 0)
            << height << " m above the floor, in steps of " << step;
        depth += 5;
    }
}

// They arrive more slowly than what bounces, on a kinematic floor.
TEST_F(JointTest, ABouncyBallStopsTheLoadThatPushesItAgainstAWall) {
    scene.defaultSurface = {};
    scene.defaultSurface.staticFriction = scene.defaultSurface.dynamicFriction = 0;
    scene.defaultSurface.bounciness = 0.3f;
    AddFixed(BoxGeometry{{0.5f, 5, 5}}, {{1, 0, 0}});
    AddBody(BoxGeometry{{5, 0.5f, 5}}, {-5.5f, -0.7f, 0}).SetKinematic(true);
    Body& ball = AddBody(SphereGeometry{0.2f}, {});
    Body& load = AddBody(BoxGeometry{{0.2f, 0.2f, 0.2f}}, {-1, 0, 0}, 20);
    const Joint& joint = Connect(&ball, load, {-0.5f, 0, 0}, JointDescription::AllLocked());
    for (Body* body : {&ball, &load}) body->SetVelocity({1.2f, 0, 0});
    for (int step = 0; step < 50; ++step) {
        scene.Simulate(kStep);
        EXPECT_LT(GetSeparation(joint), 0.02f) << step;
    }
}

TEST_F(JointTest, AnAbruptSwingPullsWithTheCentripetalForce) {
    scene.SetGravity({});
    Body& ball = AddLink(SphereGeometry{0.1f}, {0, -2, 0});
    const Joint& joint = Connect(nullptr, ball, {}, Hinge());
    ball.SetVelocity({0, 0, 6});
    float greatest = 0;
    for (int step = 0; step < 20; ++step) {
        Simulate(kStep);
        greatest = std::max(greatest, joint.GetForce());
    }
    EXPECT_NEAR(greatest, 6 * 6 / 2, 0.3f);
}

// A cube of 1 kg without gravity that can move along or about one of the six axes.
class JointAxisTest : public JointTest, public testing::WithParamInterface<int> {
 protected:
    JointAxisTest() { scene.SetGravity({}); }

    void Start(const JointAxis& axis, float velocity) {
        auto description = JointDescription::AllLocked();
        (isLinear ? description.linear : description.angular)[index] = axis;
        joints.clear();
        body.SetPose({});
        Connect(nullptr, body, {}, description);
        const Vector3f motion = GetAxis(Quaternionf::identity, index) * velocity;
        isLinear ? body.SetVelocity(motion) : body.SetAngularVelocity(motion);
    }
    float GetPosition() const {
        return (isLinear ? body.GetPose().position : ToRotationVector(body.GetPose().rotation))[index];
    }
    float GetVelocity() const { return (isLinear ? body.GetVelocity() : body.GetAngularVelocity())[index]; }

    const bool isLinear = GetParam() < 3;
    const int index = GetParam() % 3;
    const float inertia = isLinear ? 1 : kCubeInertia;
    Body& body = AddCube();
};
INSTANTIATE_TEST_SUITE_P(EachAxis, JointAxisTest, testing::Range(0, 6));

TEST_P(JointAxisTest, LimitsActAtTheirPositionAndBounce) {
    for (const float speed : {1.0f, 3.0f, 6.0f, -3.0f}) {
        Start({.freedom = kLimited, .low = {-2.5f, 0.5f}, .high = {1, 1}}, speed);
        float furthest = 0;
        for (int step = 0; step < 100 && GetVelocity() * speed >= 0; ++step) {
            scene.Simulate(kStep);
            furthest = std::max(furthest, std::abs(GetPosition()));
        }
        EXPECT_NEAR(furthest, speed > 0 ? 1 : 2.5f, 0.002f) << speed;
        EXPECT_NEAR(GetVelocity(), speed > 0 ? -speed : -speed / 2, 0.01f) << speed;
    }
    Start({.freedom = kLimited, .low = {-1}, .high = {1}}, 5);
    Simulate(1);
    EXPECT_NEAR(GetPosition(), 1, 0.002f) << "no bounce";

    Start({.freedom = kLimited, .low = {-1}, .high = {.position = 1, .spring = 25 * inertia}}, 2);
    Simulate(0.5f + kPI / 2 / 5);
    EXPECT_NEAR(GetPosition(), 1 + 2.0f / 5, 0.01f) << "a soft limit yields by speed / frequency";

    Start({.freedom = kLimited, .low = {-1}, .high = {1}, .motor = {2, kUnlimited}}, 0);
    Simulate(2);
    EXPECT_NEAR(GetPosition(), 1, 0.002f) << "the limit stops any motor";
}

TEST_P(JointAxisTest, SpringsOscillateAndSettle) {
    constexpr float kFrequency = 2 * kPI;
    const float stiffness = inertia * kFrequency * kFrequency;
    Start({.spring = {.stiffness = stiffness}}, kFrequency);
    Simulate(5.24f);
    EXPECT_NEAR(GetPosition(), 1, 0.02f) << "undamped, after five and a quarter periods";

    for (const float factor : {1.0f, 1e3f, 1e9f}) {
        Start({.spring = {stiffness * factor, 2 * inertia * kFrequency, -2}}, 0);
        Simulate(2);
        EXPECT_NEAR(GetPosition(), -2, 0.005f) << factor;
    }
    Start({.spring = {stiffness, stiffness / 2, 1, 0.5f}}, 0);
    Simulate(4);
    EXPECT_NEAR(GetPosition(), 1.25f, 0.005f) << "where the spring balances the damper";
}

TEST_P(JointAxisTest, DrivesKeepToTheirMaximumForce) {
    Start({.spring = {.stiffness = 100, .damping = 20, .maximumForce = inertia}}, 3);
    Simulate(1);
    EXPECT_NEAR(GetVelocity(), 2, 0.01f);

    Start({.motor = {-5, 2 * inertia}}, 0);
    Simulate(1);
    EXPECT_NEAR(GetVelocity(), -2, 0.01f);
    Simulate(4);
    EXPECT_NEAR(GetVelocity(), -5, 0.01f);

    Start({.motor = {1, 100, true}}, 3);
    Simulate(1);
    EXPECT_NEAR(GetVelocity(), 3, 0.01f) << "a free-spinning motor doesn't brake";
}

TEST_F(JointTest, RotationDrivesReachAnyTarget) {
    scene.SetGravity({});
    for (const Vector3f& degrees :
         {Vector3f{60, 60, 0}, {40, 50, 30}, {0, 120, 0}, {0, 0, 179}, {170, -100, 80}}) {
        for (const bool isShortestArc : {false, true}) {
            JointDescription description = Ball();
            description.targetRotation = EulerToQuaternion(degrees * kRadiansPerDegree);
            description.drivesAlongShortestArc = isShortestArc;
            for (JointAxis& axis : description.angular) axis.spring = {10, 2};
            Body& body = AddCube();
            Connect(nullptr, body, {}, description);
            Simulate(3);
            EXPECT_LT(GetAngleBetween(body.GetPose().rotation, description.targetRotation), 0.005f)
                << degrees.x << " " << degrees.y << " " << degrees.z << " " << isShortestArc;
        }
    }
}

TEST_F(JointTest, TwoLimitedAxesFormAConeOrACircle) {
    scene.SetGravity({});
    const Vector3f diagonal = NormalizeVector3f({0, 1, 1});
    for (const float limit : {0.5f, 2.1f, 2.9f}) {
        for (const Vector3f& direction : {Vector3f::yAxis, -Vector3f::zAxis, diagonal}) {
            JointDescription description;
            for (const int axis : {1, 2})
                description.linear[axis] =
                    description.angular[axis] = {.freedom = kLimited, .low = {-limit}, .high = {limit}};
            Body& body = AddCube();
            Connect(nullptr, body, {}, description);
            body.SetVelocity(direction * 6);
            body.SetAngularVelocity(direction * 6);
            Simulate(1);
            EXPECT_TRUE(IsNear(body.GetPose().position, direction * limit, 0.005f));
            EXPECT_TRUE(IsNear(ToRotationVector(body.GetPose().rotation), direction * limit, 0.005f));
        }
    }
}

TEST_F(JointTest, DistanceSpringsSagByWeightOverStiffness) {
    const struct {
        float mass;
        DistanceSpring spring;
    } cases[] = {
        {1, {0, 0, 100, 100}}, {1, {0, 1, 100, 5}}, {50, {0, 0, 2000, 300}}, {0.1f, {0, 0, 1e6f, 0}}};
    for (const auto& [mass, spring] : cases) {
        Body& weight = AddCube({}, mass);
        JointDescription description;
        description.distance = {0, 5, spring.stiffness, 0};
        Joint& joint = Connect(nullptr, weight, {}, description);
        // Only the negative stiffness is refused.
        description.distance = spring;
        description.distance.stiffness = -50;
        joint.SetDescription(description);
        Simulate(8);
        const float sag = spring.maximum + mass * kGravity / spring.stiffness;
        EXPECT_TRUE(IsNear(weight.GetPose().position, {0, -sag, 0}, 0.001f)) << spring.stiffness;
    }
}

TEST_F(JointTest, ProjectionRemovesLargeErrorsAtOnce) {
    auto weld = JointDescription::AllLocked();
    weld.projectionDistance = weld.projectionAngle = 0.1f;
    Body& body = AddCube();
    const Joint& joint = Connect(nullptr, body, {}, weld);
    body.SetPose({{3, 4, 0}, QuaternionFromAxisAngle(Vector3f::zAxis, 1)});
    scene.Simulate(kStep);
    EXPECT_LT(GetSeparation(joint), 0.1f);
    EXPECT_LT(GetAngleBetween(body.GetPose().rotation, Quaternionf::identity), 0.1f);
}

TEST_F(JointTest, HoldToWhatScriptsPlaceAndTurn) {
    Body& car = AddBody(BoxGeometry{{1, 0.1f, 1}}, {});
    car.SetKinematic(true);
    // The second one is as fast by a turn of the car as by its way.
    for (const auto& [seat, speed, spin] : {std::tuple{0, 30, 0}, {15, 0, 2}}) {
        const Vector3f place{static_cast<float>(seat), 0.5f, 0};
        car.SetPose({});
        Body& rider = AddBody(BoxGeometry{{0.2f, 0.4f, 0.2f}}, place);
        scene.Simulate(kStep);
        Connect(&car, rider, place, JointDescription::AllLocked());
        for (int step = 1; step <= 50; ++step) {
            const float time = kStep * static_cast<float>(step);
            const Pose pose{{0, 0, static_cast<float>(speed) * time},
                            QuaternionFromAxisAngle(Vector3f::yAxis, static_cast<float>(spin) * time)};
            car.SetPose(pose);
            scene.Simulate(kStep);
            EXPECT_TRUE(IsNear(rider.GetPose().position, pose.TransformPoint(place), 0.01f)) << step;
        }
        rider.LeaveScene();
    }
    // What is tied to the car swings through it.
    scene.SetGravity({});
    car.SetPose({});
    Body& bob = AddBody(SphereGeometry{0.1f}, {0, -0.5f, 0});
    const Joint& joint = Connect(&car, bob, {}, Ball());
    bob.SetVelocity({10, 0, 0});
    for (int step = 0; step < 50; ++step) {
        scene.Simulate(kStep);
        EXPECT_LT(GetSeparation(joint), 0.01f) << step;
    }
}

TEST_F(JointTest, SwingingRopesFollowAFastTrolley) {
    constexpr float kSpeed = 20;
    Body& trolley = AddLink(SphereGeometry{0.2f}, {});
    trolley.SetKinematic(true);
    Body* above = &trolley;
    float y = 0;
    for (const auto& [length, mass, swing] : {std::tuple{0.3f, 1, 0}, {0.6f, 1, 0}, {0.8f, 50, 8}}) {
        const float joint = y;
        y -= length;
        Body& link = AddLink(SphereGeometry{0.2f}, {0, y, 0}, static_cast<float>(mass));
        link.SetVelocity({0, 0, kSpeed + static_cast<float>(swing)});
        Connect(above, link, {0, joint, 0}, Hinge());
        above = &link;
    }
    for (int step = 1; step <= 480; ++step) {
        trolley.MoveTo({{0, 0, kSpeed * kStep * static_cast<float>(step)}});
        scene.Simulate(kStep);
        ASSERT_LT(GetSeparation(joints.front()), 0.1f) << step;
    }
}

TEST_F(JointTest, SleepersWakeWhenTheirSupportChanges) {
    const auto expectMotion = [&](const char* what, float direction, auto change) {
        joints.clear();
        Body& hook = AddBody(SphereGeometry{0.1f}, {0, 3, 0});
        hook.SetKinematic(true);
        Body& lamp = AddBody(SphereGeometry{0.1f}, {});
        Connect(&hook, lamp, {}, Hinge());
        Simulate(1);
        ASSERT_TRUE(lamp.IsSleeping());
        change(hook);
        Simulate(1.2f);
        EXPECT_GT(lamp.GetPose().position.y * direction, 0.99f) << what;
        hook.LeaveScene();
        lamp.LeaveScene();
    };
    expectMotion("joint removed", -1, [&](Body&) { joints.clear(); });
    expectMotion("hook removed", -1, [](Body& hook) { hook.LeaveScene(); });
    expectMotion("hook placed", 1, [](Body& hook) { hook.SetPose({{0, 4, 0}}); });
    expectMotion("hook placed far away", 0.1f, [](Body& hook) { hook.SetPose({{0, 13, 0}}); });
    expectMotion("hook moved", 1, [](Body& hook) { hook.MoveTo({{0, 4, 0}}); });

    Actor& floor = AddFloor();
    Body& ball = AddBody(SphereGeometry{0.5f}, {0, 0.5f, 0});
    Simulate(1);
    Shape::SetIgnoresCollision(*floor.GetShapes()[0], *ball.GetShapes()[0], true);
    Simulate(1);
    EXPECT_LT(ball.GetPose().position.y, -4);
    floor.LeaveScene();

    // Also if they were just about to fall asleep.
    for (const float gravity : {9.81f, 1.0f}) {
        scene.SetGravity({0, -gravity, 0});
        for (int steps = 1; steps < 40; ++steps) {
            Actor& ground = AddFloor();
            Body& crate = AddBody(BoxGeometry{{0.5f, 0.5f, 0.5f}}, {0, 0.5f, 0});
            Simulate(kStep * static_cast<float>(steps));
            ground.LeaveScene();
            Simulate(1);
            EXPECT_LT(crate.GetPose().position.y, 0.6f - gravity / 2) << "after " << steps << " steps";
            crate.LeaveScene();
        }
    }
}

// Another player holds a chain in the air, and turns first its last link and then its first one.
TEST_F(JointTest, WhatIsPinnedLetsNothingFallThatIsTiedToIt) {
    std::vector<Body*> links;
    for (float y = 0; y < 3; ++y) {
        links.push_back(&AddBody(SphereGeometry{0.1f}, {0, y, 0}));
        if (y > 0) Connect(links[links.size() - 2], *links.back(), {0, y - 0.5f, 0}, Ball());
    }
    for (Body* link : links) link->Pin();
    Simulate(1);
    for (Body* link : {links.back(), links.front()}) {
        link->SetPose({link->GetPose().position, QuaternionFromAxisAngle(Vector3f::yAxis, 0.5f)});
        link->Pin();
        Simulate(0.1f);
    }
    Simulate(1);
    EXPECT_NEAR(links[1]->GetPose().position.y, 1, 0.01f);
}

TEST_F(JointTest, WhatIsPinnedBearsWhatHangsFromItButCanBeTowed) {
    Body &balloon = AddBody(SphereGeometry{0.2f}, {0, 5, 0}),
         &load = AddBody(SphereGeometry{0.2f}, {0, 4, 0}, 10);
    Connect(&balloon, load, {0, 4.5f, 0}, Ball());
    balloon.Pin();
    Simulate(2);
    EXPECT_TRUE(balloon.IsPinned());
    EXPECT_NEAR(load.GetPose().position.y, 4, 0.01f);
    for (int step = 0; step < 50; ++step) {
        load.AddForce({300, 0, 0}, kForce);
        scene.Simulate(kStep);
    }
    EXPECT_GT(balloon.GetPose().position.x, 1);

    // A finger that drags the balloon has no force for the solver.
    load.SetKinematic(true);
    balloon.Pin();
    const Vector3f from = load.GetPose().position;
    for (int step = 1; step <= 50; ++step) {
        load.MoveTo({from + Vector3f::yAxis * (0.1f * static_cast<float>(step))});
        scene.Simulate(kStep);
    }
    EXPECT_LT(GetSeparation(joints.front()), 0.1f);
}

// The spring moves the lift too slowly to strike another player's load, be it a crate or a parked car.
TEST_F(JointTest, ASpringLiftRaisesWhatIsPinned) {
    for (const bool isCar : {false, true}) {
        SCOPED_TRACE(isCar);
        JointDescription rail = JointDescription::AllLocked();
        rail.linear[1] = {.spring = {.stiffness = 20000, .damping = 15000}};
        Body& lift = AddBody(BoxGeometry{{1, 0.1f, 1}}, {}, 50);
        Joint& joint = Connect(nullptr, lift, {}, rail);
        Body& load =
            AddBody(BoxGeometry{{0.3f, 0.3f, 0.3f}}, {0, 0.4f - scene.settings.allowedPenetration, 0}, 5);
        ShapeDescription wheel;
        wheel.geometry = WheelGeometry{};
        if (isCar) load.AddShape(wheel);
        load.Pin();
        Simulate(1);
        EXPECT_TRUE(load.IsPinned());
        rail.linear[1].spring.targetPosition = 1;
        joint.SetDescription(rail);
        Simulate(3);
        EXPECT_GT(load.GetPose().position.y, 1.3f);
        load.LeaveScene();
        lift.LeaveScene();
    }
}

// Another player has opened the door. Here a spring or motor would shut it.
TEST_F(JointTest, DrivesMoveNothingThatIsPinned) {
    JointDescription spring = Hinge(), motor = Hinge();
    spring.angular[0].spring = {.stiffness = 40, .damping = 8};
    motor.angular[0].motor = {-1, 40};
    for (const JointDescription& description : {spring, motor}) {
        Body& door = AddBody(BoxGeometry{{0.1f, 1, 0.5f}}, {});
        const Joint& hinge = Connect(nullptr, door, {}, description);
        door.SetPose({{}, QuaternionFromAxisAngle(Vector3f::xAxis, 1)});
        door.Pin();
        Simulate(1);
        EXPECT_NEAR(hinge.GetTwist(), 1, 1e-4f);
        door.WakeUp();
        Simulate(1);
        EXPECT_LT(hinge.GetTwist(), 0.1f);
        door.LeaveScene();
    }
}

TEST_F(JointTest, SlowMotorsDontFallAsleep) {
    JointDescription description = Hinge();
    description.angular[0].motor = {0.05f, 10};
    const Joint& joint = Connect(nullptr, AddBody(SphereGeometry{0.5f}, {}), {}, description);
    Simulate(4);
    EXPECT_NEAR(joint.GetTwist(), 0.2f, 0.002f);
}

TEST_F(JointTest, WhatSwingsComesToRestInTheMiddle) {
    JointDescription door = Hinge(), limb = Ball(), elbow = Ball();
    door.angular[0].spring = {.stiffness = 0.5f, .damping = 1};
    for (JointAxis& axis : limb.angular) axis = {.freedom = kLimited, .low = {-1}, .high = {1}};
    for (JointAxis& axis : elbow.angular) axis.freedom = kLimited;
    elbow.angular[0] = limb.angular[0];
    const struct {
        const char* name;
        JointDescription description;
        // How far the body hangs below its joint.
        float length, damping;
    } cases[] = {{"lamp", Hinge(), 1, 0.5f},
                 {"door", door, 0, 0.5f},
                 {"limb, by its friction", limb, 0.5f, 0},
                 {"elbow", elbow, 0.5f, 0}};
    for (const auto& [name, description, length, damping] : cases) {
        SCOPED_TRACE(name);
        Body& body = AddBody(BoxGeometry{{0.2f, 0.2f, 0.2f}}, {0, -length, 0});
        body.SetLinearDamping(damping);
        const Joint& joint = Connect(nullptr, body, {}, description);
        body.SetPose(Pose{{}, QuaternionFromAxisAngle(Vector3f::xAxis, 0.4f)} * body.GetPose());
        Simulate(40);
        EXPECT_TRUE(body.IsSleeping());
        EXPECT_NEAR(joint.GetTwist(), 0, 0.02f);
        body.LeaveScene();
    }
}

TEST_F(JointTest, WhatBreaksDoesNotStopWhatHitsIt) {
    scene.SetGravity({0, 0, 0});
    JointDescription description = JointDescription::AllLocked();
    description.breakForce = description.breakTorque = 500;
    Body& panel = AddBody(BoxGeometry{{1, 1, 0.05f}}, {}, 8);
    const Joint& joint = Connect(nullptr, panel, {0, -1, 0}, description);
    Body& lorry = AddBody(BoxGeometry{{1, 1, 2}}, {0, 0, -4}, 1000);
    lorry.SetVelocity({0, 0, 15});
    Simulate(1);
    EXPECT_TRUE(joint.IsBroken());
    EXPECT_GT(lorry.GetVelocity().z, 14.5f);
}

// The board is thrown against the floor, and has to stop the weight there.
TEST_F(JointTest, WeightsLieOnALightSeesaw) {
    AddFloor();
    for (const float height : {6.5f, 7.25f, 8.0f, 9.25f, 10.25f}) {
        for (const float place : {1.4f, 1.45f, 1.5f, 1.55f}) {
            Body& ball = AddBody(SphereGeometry{0.25f}, {0, 1.4f, -1.6f});
            Body& board = AddBody(BoxGeometry{{0.4f, 0.075f, 2}}, {0, 1, 0});
            for (const float end : {-1.95f, 1.95f}) {
                ShapeDescription rim;
                rim.geometry = BoxGeometry{{0.4f, 0.1f, 0.05f}};
                rim.pose.position = {0, 0.15f, end};
                board.AddShape(rim);
            }
            board.UpdateMassFromShapes(0, 1);
            Connect(nullptr, board, {0, 1, 0}, Hinge());
            Body& weight = AddBody(BoxGeometry{{0.3f, 0.3f, 0.3f}}, {0, height, place}, 8);
            Simulate(4);
            const Vector3f at = board.GetPose().InverseTransformPoint(weight.GetPose().position);
            const bool hasFallenOff = std::abs(at.x) > 0.4f;
            EXPECT_TRUE(at.y > 0.33f || hasFallenOff) << "from " << height << " m, at " << place << " m";
            for (Body* body : {&ball, &board, &weight}) body->LeaveScene();
        }
    }
}

TEST_F(JointTest, JointsWaitForTheirBodies) {
    scene.SetGravity({0, 0, 0});
    Body& left = AddBody(SphereGeometry{0.5f}, {0, 0, 0});
    auto right = std::make_unique<Body>(nullptr, scene.settings);
    right->SetPose({{2, 0, 0}});
    Joint joint(nullptr, {&left, {{2, 0, 0}}}, {right.get(), {}}, JointDescription::AllLocked());
    left.SetVelocity({0, 1, 0});
    Simulate(0.1f);
    EXPECT_NEAR(left.GetVelocity().y, 1, 1e-5f) << "the other one is not there yet";
    EXPECT_FALSE(left.IsConnectedTo(*right));
    left.SetPose({{0, 0, 0}});
    right->EnterScene(scene);
    Simulate(0.2f);
    EXPECT_NEAR(right->GetPose().position.y, left.GetPose().position.y, 0.2f);
    EXPECT_GT(right->GetPose().position.y, 0);
    EXPECT_TRUE(left.IsConnectedTo(*right));
    right.reset();
    left.SetVelocity({0, 1, 0});
    Simulate(0.1f);
    EXPECT_NEAR(left.GetVelocity().y, 1, 1e-5f);
}
