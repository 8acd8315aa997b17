#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/BoxCollider.h"
#include "Runtime/Dynamics/CapsuleCollider.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/FixedJoint.h"
#include "Runtime/Dynamics/HingeJoint.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/MeshCollider.h"
#include "Runtime/Dynamics/PhysicMaterial.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastCollider.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Dynamics/SphereCollider.h"
#include "Runtime/Dynamics/TerrainCollider.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Math/Near.h"

using PhysicsKit::BoxGeometry;
using PhysicsKit::CapsuleGeometry;
using PhysicsKit::SphereGeometry;

static const MessageIdentifier kOnCollisionEnter("OnCollisionEnter", kScriptMessage,
                                                 GetMessageTypeTag<struct Collision*>());

namespace {

// Destroys a list of game objects at the first collision of its own.
class Destroyer : public Component {
    ENGINE_CLASS(Destroyer, Component, 150)

    using Component::Component;
    EventInterest GetEventInterestMask() override { return kInterestCollisionEnterExit; }
    void OnCollisionEnter() {
        for (GameObject*& victim : m_Victims) DestroyObjectNow(std::exchange(victim, nullptr));
    }

    std::vector<GameObject*> m_Victims;
};
IMPLEMENT_ENGINE_CLASS(Destroyer)

const TestMessageHandlers s_Handlers([] {
    Collider::InitializeClass();
    MeshCollider::InitializeClass();
    Rigidbody::InitializeClass();
    TerrainCollider::InitializeClass();
    AddMessageHandler<Destroyer, &Destroyer::OnCollisionEnter>(kOnCollisionEnter);
});

}  // namespace

// Each test starts with an empty physics scene.
class ColliderTest : public EngineTest {
 protected:
    void SetUp() override {
        m_Manager = NewObject<PhysicsManager>();
        AccessManagerContext().m_Managers[kPhysicsManagerSlot] = m_Manager;
        m_Manager->OnDataReady(kDataReadyAtRunTime);
    }
    void TearDown() override {
        for (const InstanceID gameObject : m_GameObjects) DestroyObjectNow(InstanceIDToObject(gameObject));
        EXPECT_TRUE(GetPhysicsScene().IsEmpty());
        m_Manager->RecreateSceneIfEmpty();
        DestroyObjectNow(m_Manager);
    }

    Transform& Make(const Vector3f& position = {}, Transform* parent = nullptr) {
        GameObject* gameObject = NewObject<GameObject>();
        m_GameObjects.push_back(gameObject->GetInstanceID());
        Transform* transform = NewObject<Transform>();
        gameObject->AttachComponent(*transform);
        if (parent) transform->SetParent(parent, false);
        transform->SetPosition(position);
        return *transform;
    }
    template <class T>
    static T& Add(Transform& transform) {
        T* component = NewObject<T>();
        transform.GetGameObject()->AttachComponent(*component);
        return *component;
    }
    void Step(int count = 1) {
        for (int i = 0; i < count; ++i) m_Manager->PhysicsFixedStep();
    }

    PhysicsManager* m_Manager = nullptr;

 private:
    std::vector<InstanceID> m_GameObjects;
};

TEST_F(ColliderTest, SizesFollowTheScale) {
    Transform& transform = Make();
    BoxCollider& box = Add<BoxCollider>(transform);
    box.SetSize({2, 4, 6});
    SphereCollider& sphere = Add<SphereCollider>(Make());
    CapsuleCollider& capsule = Add<CapsuleCollider>(Make());
    capsule.SetHeight(2);
    RaycastCollider& ray = Add<RaycastCollider>(Make());
    ray.SetLength(2);
    const auto scale = [](Collider& collider, const Vector3f& scale) {
        FindSibling<Transform>(collider)->SetLocalScale(scale);
        return collider.GetShape()->GetGeometry();
    };
    EXPECT_TRUE(IsNear(std::get<BoxGeometry>(scale(box, {1, -0.5f, 2})).halfExtents, {1, 1, 6}));
    EXPECT_FLOAT_EQ(std::get<SphereGeometry>(scale(sphere, {1, 3, 2})).radius, 1.5f);
    EXPECT_FLOAT_EQ(std::get<SphereGeometry>(scale(sphere, {0, 0, 0})).radius, 0.00001f);
    const struct {
        Vector3f scale;
        float radius, height;
    } capsules[] = {{{1, 1, 1}, 0.5f, 1}, {{2, 3, 1}, 1, 4}, {{1, 0.4f, 1}, 0.5f, 0.00001f}};
    for (const auto& c : capsules) {
        const auto geometry = std::get<CapsuleGeometry>(scale(capsule, c.scale));
        EXPECT_FLOAT_EQ(geometry.radius, c.radius);
        EXPECT_FLOAT_EQ(geometry.height, c.height);
    }
    EXPECT_FLOAT_EQ(std::get<CapsuleGeometry>(scale(ray, {5, 3, 5})).height, 6);
    EXPECT_TRUE(IsNear(ray.GetBounds().m_Center, {0, -3, 0}));
}

TEST_F(ColliderTest, BelongToTheNearestBodyAbove) {
    Transform& top = Make({0, 10, 0});
    Transform& middle = Make({5, 10, 0}, &top);
    BoxCollider& collider = Add<BoxCollider>(Make({7, 10, 0}, &middle));
    EXPECT_EQ(collider.GetRigidbody(), nullptr);

    Rigidbody& upper = Add<Rigidbody>(top);
    EXPECT_EQ(collider.GetRigidbody(), &upper);
    EXPECT_TRUE(IsNear(upper.GetBody().GetCenterOfMass(), {7, 0, 0}));
    Rigidbody& lower = Add<Rigidbody>(middle);
    EXPECT_EQ(collider.GetRigidbody(), &lower);

    lower.GetGameObject()->BecomeInactive(kDeactivate);
    EXPECT_EQ(collider.GetRigidbody(), &upper);
    lower.GetGameObject()->BecomeActive();
    EXPECT_EQ(collider.GetRigidbody(), &lower);
    middle.GetGameObject()->DetachComponent(lower);
    DestroyObjectNow(&lower);
    top.GetGameObject()->DetachComponent(upper);
    DestroyObjectNow(&upper);
    EXPECT_EQ(collider.GetRigidbody(), nullptr);
    EXPECT_TRUE(IsNear(collider.GetBounds().m_Center, {7, 10, 0}));

    // A new body does not give an inactive collider a shape.
    Transform& absent = Make({0, 0, 0}, &top);
    BoxCollider& hidden = Add<BoxCollider>(absent);
    absent.GetGameObject()->BecomeInactive(kDeactivate);
    Add<Rigidbody>(top);
    EXPECT_EQ(hidden.GetShape(), nullptr);
    EXPECT_EQ(hidden.GetBounds().m_Extent, Vector3f::zero);
}

TEST_F(ColliderTest, ChangeTheirBodyWithTheirParent) {
    Transform& truck = Make({10, 5, 0});
    Add<BoxCollider>(truck);
    Transform& pallet = Make({10, 7, 0});
    Transform& load = Make({10, 7, 0}, &pallet);
    const Collider& collider = Add<BoxCollider>(load);
    Rigidbody& body = Add<Rigidbody>(truck);
    body.GetBody().SetVelocity({5, 0, 0});
    pallet.SetParent(&truck, true);
    EXPECT_EQ(collider.GetRigidbody(), &body);
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {0, 1, 0}));
    // Scripts set the parent before the place on it.
    pallet.SetLocalPosition({0, 0, 4});
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {0, 0, 2}));
    pallet.SetParent(nullptr, true);
    Step(10);
    EXPECT_EQ(collider.GetRigidbody(), nullptr);
    EXPECT_TRUE(IsNear(collider.GetBounds().m_Center, {10, 5, 4}));
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {0, 0, 0}));
}

TEST_F(ColliderTest, TakeTheirMassAlong) {
    Transform& truck = Make();
    Add<BoxCollider>(truck);
    PhysicsKit::Body& body = Add<Rigidbody>(truck).GetBody();
    const auto center = [&] {
        body.ApplyMassRequest();
        return body.GetCenterOfMass();
    };
    const auto load = [&]() -> Collider& {
        Transform& crate = Make({0, 4, 0});
        Collider& collider = Add<BoxCollider>(crate);
        crate.SetParent(&truck, true);
        EXPECT_TRUE(IsNear(center(), {0, 2, 0}));
        // Scripts set the parent before the size.
        crate.SetLocalScale({3, 1, 1});
        EXPECT_TRUE(IsNear(center(), {0, 3, 0}));
        return collider;
    };
    load().SetIsTrigger(true);
    EXPECT_TRUE(IsNear(center(), {0, 0, 0})) << "an ornament that stops nothing";
    DestroyObjectNow(&load());
    EXPECT_TRUE(IsNear(center(), {0, 0, 0})) << "one without its collider";
    GameObject& gameObject = *load().GetGameObject();
    gameObject.BecomeInactive(kDeactivate);
    EXPECT_TRUE(IsNear(center(), {0, 0, 0})) << "one that is switched off";

    Transform& trailer = Make({0, 4, 0}, &truck);
    Add<BoxCollider>(trailer);
    EXPECT_TRUE(IsNear(center(), {0, 2, 0}));
    Rigidbody& own = Add<Rigidbody>(trailer);
    EXPECT_TRUE(IsNear(center(), {0, 0, 0})) << "a part that got its own body";
    DestroyObjectNow(&own);
    EXPECT_TRUE(IsNear(center(), {0, 2, 0})) << "and lost it again";

    Transform& hook = Make();
    const PhysicsKit::Body& empty = Add<Rigidbody>(hook).GetBody();
    trailer.SetParent(&hook, true);
    trailer.SetParent(nullptr, true);
    EXPECT_EQ(empty.GetCenterOfMass(), Vector3f::zero);
    EXPECT_EQ(empty.GetInertia(), Vector3f::one);
}

TEST_F(ColliderTest, FollowTheirTransformUnlessItIsNotFinite) {
    Transform& transform = Make({1, 2, 3});
    BoxCollider& fixed = Add<BoxCollider>(transform);
    transform.SetPosition({4, 5, 6});
    EXPECT_TRUE(IsNear(fixed.GetBounds().m_Center, {4, 5, 6}));
    transform.SetPosition({std::numeric_limits<float>::quiet_NaN(), 0, 0});
    EXPECT_TRUE(IsNear(fixed.GetBounds().m_Center, {4, 5, 6}));

    // Far from the origin, rotating a body must not shift its shapes by rounding.
    Transform& body = Make({10000, 0, 0});
    Add<Rigidbody>(body).SetIsKinematic(true);
    Transform& part = Make({10001, 0, 0}, &body);
    const Collider& attached = Add<BoxCollider>(part);
    const PhysicsKit::Pose pose = attached.GetShape()->GetPose();
    for (int i = 0; i < 10; ++i) {
        body.SetRotation(EulerToQuaternion({0.1f * static_cast<float>(i), 1, 2}));
        EXPECT_EQ(attached.GetShape()->GetPose(), pose);
    }
    part.SetLocalPosition({2, 0, 0});
    EXPECT_TRUE(IsNear(attached.GetShape()->GetPose().position, {2, 0, 0}));
}

TEST_F(ColliderTest, ThatWereRefusedGetTheirShapeOnceAllIsFinite) {
    Transform& transform = Make({4, 5, 6});
    transform.SetLocalScale({Vector3f::infinity, 1, 1});
    const Collider* colliders[] = {&Add<BoxCollider>(transform), &Add<CharacterController>(transform)};
    for (const Collider* collider : colliders) EXPECT_EQ(collider->GetShape(), nullptr);
    transform.SetLocalScale({1, 1, 1});
    for (const Collider* collider : colliders) {
        ASSERT_NE(collider->GetShape(), nullptr) << collider->GetClassName();
        EXPECT_TRUE(IsNear(collider->GetBounds().m_Center, {4, 5, 6}));
    }
}

TEST_F(ColliderTest, TransformsOfBodiesAreWrittenFromTheTop) {
    m_Manager->SetGravity({0, 0, 0});
    Transform& parent = Make();
    Transform& child = Make({0, 5, 0}, &parent);
    Transform& passenger = Make({0, -5, 0}, &parent);
    Add<Rigidbody>(parent).GetBody().SetVelocity({1, 0, 0});
    Rigidbody& own = Add<Rigidbody>(child);
    Rigidbody& kinematic = Add<Rigidbody>(passenger);
    kinematic.SetIsKinematic(true);
    Step(100);
    EXPECT_TRUE(IsNear(parent.GetPosition(), {2, 0, 0}, 1e-4f));
    EXPECT_TRUE(IsNear(child.GetPosition(), {0, 5, 0}, 1e-4f)) << "its own body rests";
    EXPECT_TRUE(own.GetBody().IsSleeping());
    EXPECT_TRUE(IsNear(passenger.GetPosition(), {2, -5, 0}, 1e-4f)) << "it rides along";
    EXPECT_TRUE(IsNear(kinematic.GetPosition(), {2, -5, 0}, 0.03f));
}

TEST_F(ColliderTest, PartsDoNotPushTheBodyThatCarriesThem) {
    m_Manager->SetGravity({0, 0, 0});
    Transform& hull = Make();
    Transform& turret = Make({0.2f, 0.7f, 0}, &hull);
    for (Transform* transform : {&hull, &turret}) {
        Add<BoxCollider>(*transform);
        Add<Rigidbody>(*transform).GetBody().SetVelocity({1, 0, 0});
    }
    FindSibling<Rigidbody>(turret)->SetIsKinematic(true);
    Step(50);
    EXPECT_TRUE(IsNear(hull.GetPosition(), {1, 0, 0}, 1e-4f));
    turret.SetPosition({1.4f, 0.7f, 0});
    Step();
    EXPECT_TRUE(IsNear(hull.GetPosition(), {1.02f, 0, 0}, 1e-4f)) << "nor when a script moves them";
    // On its own, it is an obstacle again.
    turret.SetParent(nullptr, true);
    Step(50);
    EXPECT_LT(hull.GetPosition().y, 0.7f - 0.98f);
    // So is what moves by itself.
    Transform& ball = Make(hull.GetPosition() - Vector3f{0, 3, 0}, &hull);
    Add<SphereCollider>(ball);
    Add<Rigidbody>(ball).GetBody().SetVelocity({0, 5, 0});
    Step(100);
    EXPECT_LT(ball.GetPosition().y, hull.GetPosition().y - 0.9f);
}

TEST_F(ColliderTest, AnimatedBodiesTakeAlongWhatStandsOnThem) {
    Transform& ferry = Make();
    Transform& passenger = Make({0, 1, 0}, &ferry);
    for (Transform* transform : {&ferry, &passenger}) {
        Add<BoxCollider>(*transform);
        Add<Rigidbody>(*transform).SetIsKinematic(transform == &ferry);
    }
    const auto animate = [&](float x) {
        ferry.SetPositionAndRotationSilently({x, 0, 0}, Quaternionf::identity);
        ferry.NotifyChanged(kPositionChanged | kAnimatedInFixedStep);
        Step();
        EXPECT_TRUE(IsNear(passenger.GetLocalPosition(), {0, 1, 0}, 0.1f)) << "at " << x;
    };
    for (int i = 0; i < 100; ++i) animate(0.0004f * static_cast<float>(i * i));
    // The animation starts again.
    animate(0);
}

TEST_F(ColliderTest, InterpolationLiesBetweenTheSteps) {
    m_Manager->SetGravity({0, 0, 0});
    Transform& transform = Make();
    Rigidbody& body = Add<Rigidbody>(transform);
    body.GetBody().SetVelocity({1, 0, 0});
    const auto showAt = [&](float alpha) {
        const PhysicsMovesTransforms guard;
        body.Interpolate(alpha, alpha * 0.02f);
        return transform.GetPosition().x;
    };
    body.SetInterpolation(kInterpolate);
    // There is no interpolation before the first step, or after a teleport.
    m_Manager->PhysicsFixedStep();
    EXPECT_NEAR(showAt(0.25f), 0.005f, 1e-6f);
    body.SetPosition({10, 0, 0});
    EXPECT_NEAR(showAt(0.25f), 0.005f, 1e-6f) << "left alone";
    Step();
    EXPECT_NEAR(showAt(0.5f), 10.01f, 1e-5f);
    m_Manager->ResetInterpolations();
    EXPECT_NEAR(transform.GetPosition().x, 10.02f, 1e-5f);
    body.SetInterpolation(kExtrapolate);
    Step();
    EXPECT_NEAR(showAt(0.5f), 10.05f, 1e-5f);
}

// What is shown is behind the body, and a script that writes something else must not take the body back.
TEST_F(ColliderTest, ScriptsMoveOnlyWhatTheyWrite) {
    m_Manager->SetGravity({0, 0, 0});
    Transform &world = Make(), &ball = Make({}, &world), &platform = Make({0, 10, 0}),
              &fork = Make({0, 0, 2}, &platform);
    Rigidbody &body = Add<Rigidbody>(ball), &kinematic = Add<Rigidbody>(platform),
              &forkBody = Add<Rigidbody>(fork);
    forkBody.SetIsKinematic(true);
    body.SetInterpolation(kInterpolate);
    body.GetBody().SetVelocity({5, 0, 0});
    kinematic.SetIsKinematic(true);
    for (int step = 1; step <= 50; ++step) {
        const float time = 0.02f * static_cast<float>(step);
        const Quaternionf turn = QuaternionFromAxisAngle(Vector3f::yAxis, time);
        m_Manager->ResetInterpolations();
        const Vector3f place{time, 10, 0};
        step % 3 == 0 ? kinematic.SetPosition(place) : kinematic.MovePosition(place);
        step % 2 == 0 ? platform.SetRotation(turn) : kinematic.SetRotation(turn);
        Step();
        ASSERT_NEAR(platform.GetPosition().x, time, 0.001f) << step;
        ASSERT_TRUE(IsNear(platform.GetRotation(), turn, 0.001f)) << step;
        m_Manager->UpdateInterpolation();
        ball.SetLocalScale({1, 1 + time, 1});
        ball.SetPosition({ball.GetPosition().x, ball.GetPosition().y, 0});
        world.SetPosition({time, 0, 0});
        fork.SetLocalPosition({0, 0, 2});
    }
    EXPECT_NEAR(body.GetPosition().x, 6, 0.01f) << "it has moved by 5 m, and its world by 1 m";
    EXPECT_GT(Magnitude(forkBody.GetBody().GetVelocity()), 0.5f) << "it takes its load along";
    // A body that is switched off as soon as it is placed is there when it is switched on again.
    body.SetPosition({1, 2, 3});
    ball.GetGameObject()->BecomeInactive(kDeactivate);
    ball.GetGameObject()->BecomeActive();
    EXPECT_TRUE(IsNear(body.GetPosition(), {1, 2, 3}));
}

TEST_F(ColliderTest, PartsAreInterpolatedTogetherWithTheBodyAboveThem) {
    m_Manager->SetGravity({0, 0, 0});
    Transform& parent = Make();
    Transform& child = Make({0, 5, 0}, &parent);
    Transform& passenger = Make({0, -5, 0}, &parent);
    for (Transform* transform : {&passenger, &child, &parent}) {
        Rigidbody& body = Add<Rigidbody>(*transform);
        body.SetInterpolation(kInterpolate);
        body.GetBody().SetVelocity({1, 0, 0});
        body.SetIsKinematic(transform == &passenger);
    }
    for (int i = 0; i < 5; ++i) {
        m_Manager->ResetInterpolations();
        Step();
        m_Manager->UpdateInterpolation();
    }
    EXPECT_TRUE(IsNear(parent.GetPosition(), {0.08f, 0, 0}, 1e-5f)) << "at the last but one step";
    EXPECT_TRUE(IsNear(child.GetPosition(), {0.08f, 5, 0}, 1e-5f));
    EXPECT_TRUE(IsNear(passenger.GetPosition(), {0.08f, -5, 0}, 1e-5f));
    // Also when they are switched off and on, as at a level load.
    for (Transform* transform : {&child, &parent}) transform->GetGameObject()->BecomeInactive(kDeactivate);
    for (Transform* transform : {&parent, &child}) transform->GetGameObject()->BecomeActive();
    EXPECT_TRUE(IsNear(child.GetLocalPosition(), {0, 5, 0}, 1e-5f));

    // What is not interpolated itself keeps its place on a truck that a script steers.
    Transform& crate = Make({0, 1, 0}, &parent);
    PhysicsKit::Body &load = Add<Rigidbody>(crate).GetBody(),
                     &truck = FindSibling<Rigidbody>(parent)->GetBody();
    truck.SetPose({});
    for (PhysicsKit::Body* body : {&truck, &load}) body->SetVelocity({1, 0, 0});
    for (int i = 1; i <= 20; ++i) {
        m_Manager->ResetInterpolations();
        parent.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, 0.01f * static_cast<float>(i)));
        Step();
        m_Manager->UpdateInterpolation();
    }
    EXPECT_NEAR(load.GetPose().position.x, truck.GetPose().position.x, 0.001f);
}

TEST_F(ColliderTest, AKinematicHandHoldsTheArmAboveIt) {
    m_Manager->SetGravity({0, -9.81f, 0});
    Transform& arm = Make();
    Transform& sleeve = Make({1, 0, 0});
    Transform& hand = Make({2, 0, 0}, &arm);
    const auto connect = [&](Transform& transform, Transform& to) {
        auto& joint = Add<Orvel::HingeJoint>(transform);
        joint.SetAxis(Vector3f::zAxis);
        joint.SetConnectedBody(FindSibling<Rigidbody>(to));
    };
    for (Transform* transform : {&arm, &sleeve, &hand})
        Add<Rigidbody>(*transform).SetInterpolation(kInterpolate);
    FindSibling<Rigidbody>(hand)->SetIsKinematic(true);
    connect(sleeve, arm);
    connect(hand, sleeve);
    for (int i = 0; i < 30; ++i) {
        m_Manager->ResetInterpolations();
        Step();
        m_Manager->UpdateInterpolation();
        EXPECT_TRUE(IsNear(hand.GetPosition(), {2, 0, 0}, 1e-4f)) << "in step " << i;
    }
    EXPECT_LT(arm.GetPosition().y, -0.5f) << "it swings";
}

TEST_F(ColliderTest, PartsThatFollowTheirTransformsGatherNoRoundingErrors) {
    Transform& figure = Make({1234.5f, 0, 700});
    Transform& hand = Make({1235.6f, 0.7f, 700.3f}, &figure);
    Rigidbody& body = Add<Rigidbody>(hand);
    body.SetIsKinematic(true);
    body.SetInterpolation(kInterpolate);
    const Vector3f place = hand.GetLocalPosition();
    for (int i = 0; i < 50; ++i) {
        figure.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, static_cast<float>(i)));
        m_Manager->ResetInterpolations();
        Step();
        m_Manager->UpdateInterpolation();
    }
    EXPECT_EQ(hand.GetLocalPosition(), place);
}

TEST_F(ColliderTest, MassIsKeptWhenCollidersChange) {
    Transform& transform = Make();
    Rigidbody& body = Add<Rigidbody>(transform);
    Add<BoxCollider>(transform);
    body.SetMass(5);
    EXPECT_FLOAT_EQ(body.GetBody().GetMass(), 5);
    EXPECT_TRUE(IsNear(body.GetBody().GetInertia(), Vector3f::one * (5.0f / 6), 1e-4f));
    BoxCollider& trigger = Add<BoxCollider>(Make({3, 0, 0}, &transform));
    trigger.SetIsTrigger(true);
    trigger.CreateShape();
    EXPECT_FLOAT_EQ(body.GetBody().GetMass(), 5);

    // Only a solid collider that is added redistributes the mass, over the shapes as they are at that
    // moment.
    Transform& part = Make({2, 0, 0}, &transform);
    BoxCollider& added = Add<BoxCollider>(part);
    part.SetLocalPosition({8, 0, 0});
    part.SetLocalScale({1, 2, 3});
    added.SetSize({3, 1, 1});
    added.SetCenter({2, 0, 0});
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {1, 0, 0}));
    added.SetIsTrigger(true);
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {1, 0, 0}));
    DestroyObjectNow(part.GetGameObject());
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {1, 0, 0}));

    body.GetBody().SetSolverIterations(100000000);
    EXPECT_EQ(body.GetBody().GetSolverIterations(), 100);

    // Values set by a script survive deactivation.
    body.SetCenterOfMass({0, -1, 0});
    body.GetBody().SetVelocity({1, 2, 3});
    body.GetGameObject()->BecomeInactive(kDeactivate);
    Step(5);
    body.GetGameObject()->BecomeActive();
    EXPECT_TRUE(IsNear(body.GetBody().GetCenterOfMass(), {0, -1, 0}));
    EXPECT_TRUE(IsNear(body.GetBody().GetVelocity(), {1, 2, 3}));
}

TEST_F(ColliderTest, ForcesDoNotGatherInAPause) {
    m_Manager->SetGravity({0, 0, 0});
    Rigidbody& rocket = Add<Rigidbody>(Make());
    Rigidbody& ball = Add<Rigidbody>(Make({9, 0, 0}));
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(30);
    time.SetTimeScale(0);
    for (int frame = 0; frame < 9; ++frame) {
        time.Update();
        rocket.AddForce({20, 0, 0}, PhysicsKit::kForce);
        rocket.AddForceAtPosition({0, 30, 0}, {0, 0, 0}, PhysicsKit::kAcceleration);
        if (frame == 4) ball.AddForce({50, 0, 0}, PhysicsKit::kForce);
        if (frame > 6) ball.AddForce({0, 1, 0}, PhysicsKit::kVelocityChange);
    }
    time.ResetTime();
    Step();
    EXPECT_TRUE(IsNear(rocket.GetBody().GetVelocity(), {0.4f, 0.6f, 0}, 1e-4f));
    EXPECT_TRUE(IsNear(ball.GetBody().GetVelocity(), {1, 2, 0}, 1e-4f));
}

TEST_F(ColliderTest, ExplosionsPushFromTheirCentreAndFade) {
    m_Manager->SetGravity({0, 0, 0});
    const struct {
        Vector3f position;
        float radius, upwards;
        Vector3f velocity;
    } cases[] = {
        {{-1, 0, 0}, 0, 0, {8, 0, 0}},
        {{-1, 0, 0}, 1, 0, {4, 0, 0}},
        {{-3, 0, 0}, 1, 0, {0, 0, 0}},
        {{0, 0, 0}, 0, 0, {0, 8, 0}},
        {{-1, 0, 0}, 0, 1, {5.656854f, 5.656854f, 0}},
    };
    for (const auto& c : cases) {
        Transform& transform = Make();
        Add<BoxCollider>(transform);
        Rigidbody& body = Add<Rigidbody>(transform);
        body.AddExplosionForce(8, c.position, c.radius, c.upwards, PhysicsKit::kImpulse);
        EXPECT_TRUE(IsNear(body.GetBody().GetVelocity(), c.velocity, 1e-4f))
            << c.position.x << ' ' << c.radius;
        transform.GetGameObject()->BecomeInactive(kDeactivate);
    }
}

TEST_F(ColliderTest, MeshesAreSharedUntilTheyChange) {
    Mesh& mesh = *NewObject<Mesh>();
    mesh.SetVertices(std::vector<Vector3f>{{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}});
    const uint32_t triangle[] = {0, 1, 2};
    mesh.SetTriangles(triangle, 0);
    const auto getMesh = [](const Collider& collider) {
        return std::get<PhysicsKit::MeshGeometry>(collider.GetShape()->GetGeometry()).mesh;
    };
    MeshCollider& first = Add<MeshCollider>(Make());
    MeshCollider& second = Add<MeshCollider>(Make());
    first.SetSharedMesh(&mesh);
    second.SetSharedMesh(&mesh);
    EXPECT_EQ(getMesh(first), getMesh(second));
    FindSibling<Transform>(second)->SetLocalScale({1, 1, -3});
    EXPECT_NE(getMesh(first), getMesh(second));
    EXPECT_TRUE(IsNear(second.GetBounds().m_Extent, {1, 0, 3}, 0.01f));
    const auto scaled = getMesh(second);
    for (int i = 9; i >= 0; --i) {
        FindSibling<Transform>(second)->SetLocalRotation(
            AxisAngleToQuaternionSafe({1, 2, 3}, 0.1f * static_cast<float>(i)));
        FindSibling<Transform>(second)->SetLocalScale({1, 1, -3});
    }
    EXPECT_EQ(getMesh(second), scaled);
    const uint32_t shape = second.GetShape()->GetNumber();
    // The square of this scale is beyond a float's range.
    FindSibling<Transform>(second)->SetLocalScale({1, 1e20f, 1});
    FindSibling<Transform>(second)->SetLocalScale({1, 1, 1});
    EXPECT_EQ(getMesh(first), getMesh(second));
    EXPECT_EQ(second.GetShape()->GetNumber(), shape) << "triggers would notice a new shape";

    mesh.SetVertices(std::vector<Vector3f>{{-2, 0, -2}, {-2, 0, 2}, {2, 0, 2}});
    second.SetSharedMesh(&mesh);
    EXPECT_TRUE(IsNear(second.GetBounds().m_Extent, {2, 0, 2}, 0.01f));
    DestroyObjectNow(&mesh);
    EXPECT_EQ(first.GetShape(), nullptr);
    EXPECT_EQ(second.GetShape(), nullptr);
}

TEST_F(ColliderTest, BallsLoseNoSpeedOnSmoothMeshes) {
    // A half-pipe of flat strips, with a radius of 2 m.
    constexpr uint32_t kStrips = 12;
    std::vector<Vector3f> points;
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i <= kStrips; ++i) {
        const float angle = (static_cast<float>(i) / kStrips - 0.5f) * kPI;
        for (const float x : {-1.0f, 1.0f}) points.push_back({x, -2 * std::cos(angle), 2 * std::sin(angle)});
        const uint32_t a = 2 * i;
        if (i < kStrips) triangles.insert(triangles.end(), {a, a + 2, a + 1, a + 1, a + 2, a + 3});
    }
    Mesh& mesh = *NewObject<Mesh>();
    mesh.SetVertices(points);
    mesh.SetTriangles(triangles, 0);
    MeshCollider& pipe = Add<MeshCollider>(Make());
    pipe.SetSharedMesh(&mesh);
    for (const bool isSmooth : {false, true}) {
        pipe.SetSmoothSphereCollisions(isSmooth);
        Transform& ball = Make({0, -0.5f, -1.4f});
        Add<SphereCollider>(ball);
        Add<Rigidbody>(ball).GetBody().SetMaxAngularVelocity(100);
        float highest = -2;
        for (int step = 0; step < 100; ++step) {
            Step();
            if (ball.GetPosition().z > 0) highest = std::max(highest, ball.GetPosition().y);
        }
        EXPECT_EQ(highest > -0.65f, isSmooth) << highest;
        ball.GetGameObject()->BecomeInactive(kDeactivate);
    }
    DestroyObjectNow(&mesh);
}

TEST_F(ColliderTest, CratesSlideOverMeshesHoweverDeepTheyMayLie) {
    m_Manager->SetMinPenetrationForPenalty(0.05f);
    Mesh& slab = *NewObject<Mesh>();
    slab.SetVertices(
        std::vector<Vector3f>{{-1, 0, -4}, {-1, 0, 4}, {1, 0, -4}, {1, 0, 4}, {1, -1, -4}, {1, -1, 4}});
    slab.SetTriangles(std::vector<uint32_t>{0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5}, 0);
    for (int i = 0; i < 10; ++i)
        Add<MeshCollider>(Make({2 * static_cast<float>(i), 0, 0})).SetSharedMesh(&slab);
    Transform& crate = Make({0, 0.5f, 0});
    Add<BoxCollider>(crate);
    Add<Rigidbody>(crate).GetBody().SetVelocity({12, 0, 0});
    Step(150);
    EXPECT_GT(crate.GetPosition().x, 10);
    DestroyObjectNow(&slab);
}

TEST_F(ColliderTest, MaterialsAreCopiedForTheirCollider) {
    PhysicMaterial& ice = *NewObject<PhysicMaterial>();
    ice.SetName("Ice");
    ice.SetDynamicFriction(0.01f);
    ice.SetFrictionDirection2({0, 0, 3});
    Collider& collider = Add<BoxCollider>(Make());
    collider.SetSharedMaterial(&ice);
    PhysicMaterial* copy = collider.GetInstantiatedMaterial();
    EXPECT_EQ(copy->GetName(), "Ice (Instance)");
    EXPECT_FLOAT_EQ(copy->GetDynamicFriction(), 0.01f);
    EXPECT_EQ(copy->GetSurface()->direction2, Vector3f::zAxis);
    EXPECT_EQ(collider.GetInstantiatedMaterial(), copy);
    EXPECT_EQ(collider.GetShape()->GetSurface(), copy->GetSurface().get());

    // A shape outlives its material.
    DestroyObjectNow(copy);
    DestroyObjectNow(&ice);
    EXPECT_FLOAT_EQ(collider.GetShape()->GetSurface()->dynamicFriction, 0.01f);
    PhysicMaterial* replacement = collider.GetInstantiatedMaterial();
    EXPECT_EQ(replacement->GetName(), "Default (Instance)");
    DestroyObjectNow(replacement);
}

TEST_F(ColliderTest, ObjectsMayBeDestroyedInCollisionMessages) {
    const DestructionScope scope;
    Transform& floor = Make({0, -0.5f, 0});
    Add<BoxCollider>(floor).SetSize({10, 1, 10});
    Destroyer& destroyer = Add<Destroyer>(floor);
    for (int i = 0; i < 3; ++i) {
        Transform& box = Make({static_cast<float>(i) * 2, 0.51f, 0});
        Add<Rigidbody>(box);
        Add<BoxCollider>(box);
        if (i > 0) Add<Orvel::FixedJoint>(box).SetBreakForce(0.01f);
        destroyer.m_Victims.push_back(box.GetGameObject());
    }
    destroyer.m_Victims.push_back(floor.GetGameObject());
    Step(20);
    EXPECT_TRUE(GetPhysicsScene().IsEmpty());
}

TEST_F(ColliderTest, CharactersKeepTheirPositionAndSettings) {
    Transform& transform = Make({0, 5, 0});
    transform.SetLocalScale({1, 2, 1});
    CharacterController& character = Add<CharacterController>(transform);
    character.SetCenter({0, 1, 0});
    EXPECT_TRUE(IsNear(character.GetBounds().m_Center, {0, 7, 0}));
    EXPECT_TRUE(IsNear(character.GetBounds().m_Extent, {0.3f, 2, 0.3f}, 0.006f)) << "he keeps a gap within";
    EXPECT_EQ(character.Move({0, -1, 0}), 0u);
    EXPECT_TRUE(IsNear(transform.GetPosition(), {0, 4, 0}));
    transform.SetPosition({3, 4, 0});
    CharacterController::UpdateControllers();
    EXPECT_TRUE(IsNear(transform.GetPosition(), {3, 4, 0}));

    // A door that is made and then placed beside him has not come through him.
    for (const bool hasBody : {false, true}) {
        transform.SetPosition({0, 0, 0});
        Transform& door = Make({0, 0, -0.45f});
        Add<BoxCollider>(door).SetSize({4, 4, 0.1f});
        if (hasBody) Add<Rigidbody>(door).SetIsKinematic(true);
        door.SetPosition({0, 0, 0.45f});
        Step();
        character.Move({0, 0, 0.01f});
        EXPECT_TRUE(IsNear(transform.GetPosition(), {0, 0, 0.01f})) << hasBody;
    }

    character.SetDetectCollisions(false);
    character.SetSlopeLimit(45);
    transform.GetGameObject()->BecomeInactive(kDeactivate);
    EXPECT_EQ(character.Move({0, -1, 0}), 0u);
    transform.GetGameObject()->BecomeActive();
    EXPECT_FALSE(character.GetShape()->GetActor().GetDetectsCollisions());
    EXPECT_FLOAT_EQ(character.GetSlopeLimit(), 45);
}

TEST_F(ColliderTest, CharactersRideOnTheirParentsBody) {
    Transform& platform = Make({0, -0.5f, 0});
    Add<BoxCollider>(platform).SetSize({4, 1, 4});
    Rigidbody& body = Add<Rigidbody>(platform);
    body.SetIsKinematic(true);
    Transform& transform = Make({1, 1.02f, 0}, &platform);
    CharacterController& character = Add<CharacterController>(transform);
    // It must not pull him down.
    const PhysicsKit::Body& own = Add<Rigidbody>(transform).GetBody();
    for (int i = 1; i <= 50; ++i) {
        body.MovePosition({0.05f * static_cast<float>(i), -0.5f + 0.02f * static_cast<float>(i), 0});
        Step();
        EXPECT_GT(transform.GetLocalPosition().y, 1.49f) << i;
        character.Move({0, -0.05f, 0});
        CharacterController::UpdateControllers();
        EXPECT_TRUE(character.IsGrounded()) << i;
    }
    EXPECT_TRUE(IsNear(transform.GetPosition(), {3.5f, 2, 0}, 0.02f));
    // Nor does it fall when no parent takes it along.
    transform.SetParent(nullptr, true);
    Step(10);
    EXPECT_TRUE(IsNear(own.GetPose().position, transform.GetPosition()));
    EXPECT_EQ(own.GetVelocity(), Vector3f::zero);
}

TEST_F(ColliderTest, CharactersPushInATrainAsInAStandingOne) {
    SetControllerHitReporter([](CharacterController&, Collider&, const auto&) { return true; });
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(25);
    float track = 0;
    for (const float speed : {0.0f, 12.0f, -12.0f}) {
        for (const RigidbodyInterpolation interpolation : {kInterpolateNone, kInterpolate}) {
            SCOPED_TRACE(testing::Message() << speed << " m/s, interpolation " << interpolation);
            track += 10;
            Transform& wagon = Make({track, -0.5f, 0});
            Add<BoxCollider>(wagon).SetSize({4, 1, 20});
            Transform& wall = Make({track + 0.3f, 1, 0.3f}, &wagon);
            wall.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, kPI / 4));
            Add<BoxCollider>(wall).SetSize({4, 2, 0.1f});
            Rigidbody& body = Add<Rigidbody>(wagon);
            body.SetIsKinematic(true);
            body.SetInterpolation(interpolation);
            Transform& hero = Make({track, 1.01f, 0}, &wagon);
            CharacterController& character = Add<CharacterController>(hero);
            Transform& cart = Make({track, 0.25f, -0.6f});
            Add<BoxCollider>(cart).SetSize({0.5f, 0.5f, 0.5f});
            Rigidbody& load = Add<Rigidbody>(cart);
            load.GetBody().SetVelocity({0, 0, speed});
            for (int frame = 0; frame < 50; ++frame) {
                m_Manager->ResetInterpolations();
                for (int step = 0; step < 2; ++step) {
                    body.MovePosition(body.GetPosition() + Vector3f{0, 0, speed * 0.02f});
                    Step();
                }
                time.Update();
                m_Manager->UpdateInterpolation();
                {
                    const PhysicsMovesTransforms guard;
                    body.Interpolate(0.5f, 0.01f);
                }
                character.Move({0, -0.05f, -0.04f});
                CharacterController::UpdateControllers();
            }
            EXPECT_TRUE(IsNear(hero.GetLocalPosition(), {0, 1.5f, -1.65f}, 0.01f));
            EXPECT_NEAR(load.GetPosition().z - body.GetPosition().z, -2.2f, 0.01f);
        }
    }
    time.ResetTime();
    SetControllerHitReporter(nullptr);
}

TEST_F(ColliderTest, CharactersFallUntilTheyArePlaced) {
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(50);
    Transform& platform = Make();
    Transform& hero = Make({0, 50, 0}, &platform);
    CharacterController& character = Add<CharacterController>(hero);
    const auto fall = [&](const Vector3f& way) {
        const float start = hero.GetPosition().y;
        for (int frame = 0; frame < 50; ++frame) {
            time.Update();
            platform.SetPosition(platform.GetPosition() + Vector3f{0.1f, 0, 0});
            hero.SetPosition(hero.GetPosition() + way);
            character.SimpleMove({0, 0, 0});
        }
        return start - hero.GetPosition().y;
    };
    EXPECT_NEAR(fall({0, 0, 0}), 5, 0.2f);
    EXPECT_LT(fall({0, 0, 0.1f}), 0.5f);
    time.ResetTime();
}

TEST_F(ColliderTest, CharactersDoNotPushTheirRopeAndLantern) {
    m_Manager->SetGravity({0, 0, 0});
    std::vector<Transform*> links;
    for (const float height : {0.0f, 0.3f, 0.6f, 0.9f, 1.2f}) {
        Transform& link = Make({0, height, 0});
        Add<BoxCollider>(link).SetSize({0.1f, 0.25f, 0.1f});
        Add<Rigidbody>(link);
        if (!links.empty())
            Add<Orvel::HingeJoint>(link).SetConnectedBody(FindSibling<Rigidbody>(*links.back()));
        links.push_back(&link);
    }
    Transform& hero = Make({0.1f, 0.6f, 0}, links[2]);
    Add<CharacterController>(hero);
    Transform& lantern = Make({0.35f, 0.6f, 0}, &hero);
    Add<BoxCollider>(lantern).SetSize({0.1f, 0.1f, 0.1f});
    Add<Rigidbody>(lantern);
    Step(50);
    for (const Transform* link : links) EXPECT_NEAR(link->GetPosition().x, 0, 0.001f);
    EXPECT_NEAR(lantern.GetPosition().x, 0.35f, 0.001f);
}

TEST_F(ColliderTest, PassengersDoNotStopWhatRidesBehindThem) {
    m_Manager->SetGravity({0, 0, 0});
    Transform& platform = Make({0, 0, 0});
    Rigidbody& body = Add<Rigidbody>(platform);
    body.SetIsKinematic(true);
    Add<CharacterController>(Make({0, 0, 0}, &platform));
    Transform& crate = Make({0, 0, -0.6f});
    Add<BoxCollider>(crate).SetSize({0.5f, 0.5f, 0.5f});
    Add<Rigidbody>(crate).GetBody().SetVelocity({0, 0, 5});
    for (int i = 1; i <= 50; ++i) {
        body.MovePosition({0, 0, 0.1f * static_cast<float>(i)});
        Step();
    }
    EXPECT_TRUE(IsNear(crate.GetPosition(), {0, 0, 4.4f}, 0.01f));
}

TEST_F(ColliderTest, CharactersStayBeforeWhatPushesThem) {
    m_Manager->SetGravity({0, 0, 0});
    for (const bool isTruck : {false, true}) {
        Transform& pusher = Make({0, 0, -2});
        Add<BoxCollider>(pusher).SetSize({4, 4, 0.1f});
        PhysicsKit::Body& body = Add<Rigidbody>(pusher).GetBody();
        CharacterController* row[] = {&Add<CharacterController>(Make({0, 0, 0})),
                                      &Add<CharacterController>(Make({0, 0, 0.7f}))};
        if (isTruck) {
            Transform& bed = Make({0, -1.5f, 0}, &pusher);
            Add<BoxCollider>(bed).SetSize({4, 1, 4});
            body.SetVelocity({0, 0, 20});
        } else {
            body.SetKinematic(true);
        }
        for (CharacterController* character : row) character->Move({0, -0.01f, 0});
        for (int step = 1; step <= 100; ++step) {
            if (!isTruck) body.MoveTo({{0, 0, -2 + 0.3f * static_cast<float>(step)}});
            Step();
            // Some frames are long.
            if (step % (step < 50 ? 2 : 10) != 0) continue;
            for (CharacterController* character : row) {
                // As scripts do that keep him in a plane.
                Transform& transform = *FindSibling<Transform>(*character);
                transform.SetPosition({0, transform.GetPosition().y, transform.GetPosition().z});
                character->Move({0, 0, 0});
            }
        }
        for (const CharacterController* character : row) {
            EXPECT_GT(FindSibling<Transform>(*character)->GetPosition().z, pusher.GetPosition().z) << isTruck;
            character->GetGameObject()->BecomeInactive(kDeactivate);
        }
        pusher.GetGameObject()->BecomeInactive(kDeactivate);
    }
}

TEST_F(ColliderTest, CharactersTowHeavyLoads) {
    Transform& hero = Make();
    Transform& sledge = Make({-2, 0, 0});
    CharacterController& character = Add<CharacterController>(hero);
    Rigidbody& body = Add<Rigidbody>(hero);
    Add<Rigidbody>(sledge).SetMass(80);
    Add<Orvel::FixedJoint>(hero).SetConnectedBody(FindSibling<Rigidbody>(sledge));
    // The knot is within his capsule.
    Transform& rope = Make({0.5f, 0, 0});
    Add<SphereCollider>(rope).SetRadius(0.4f);
    Add<Rigidbody>(rope);
    Add<Orvel::FixedJoint>(rope).SetConnectedBody(&body);
    for (int i = 0; i < 50; ++i) {
        Step();
        character.Move({0.04f, 0, 0});
        // As scripts do that keep him in a plane, or upright.
        body.SetPosition(body.GetPosition());
        body.MoveRotation(body.GetRotation());
        CharacterController::UpdateControllers();
    }
    EXPECT_TRUE(IsNear(hero.GetPosition(), {2, 0, 0}, 1e-4f));
    EXPECT_TRUE(IsNear(sledge.GetPosition(), {0, 0, 0}, 0.1f));
    EXPECT_TRUE(IsNear(rope.GetPosition(), {2.5f, 0, 0}, 0.1f));
    EXPECT_FALSE(body.GetIsKinematic());

    Transform& wall = Make({4, 0, 0});
    Add<BoxCollider>(wall);
    Add<Rigidbody>(wall).SetIsKinematic(true);
    Add<Orvel::FixedJoint>(hero).SetConnectedBody(FindSibling<Rigidbody>(wall));
    character.Move({4, 0, 0});
    EXPECT_NEAR(hero.GetPosition().x, 3.2f, 0.01f) << "at the wall to which he is tied";
}

TEST_F(ColliderTest, CharactersWithCollidersDoNotStopTheirRaft) {
    m_Manager->SetGravity({0, 0, 0});
    enum { kNoBody, kKinematicBody, kDynamicBody };
    for (const int own : {kNoBody, kKinematicBody, kDynamicBody}) {
        Transform& raft = Make({0, -0.5f, 0});
        Add<BoxCollider>(raft).SetSize({4, 1, 4});
        PhysicsKit::Body& body = Add<Rigidbody>(raft).GetBody();
        Transform& hero = Make({0, 1.01f, 0});
        CharacterController& character = Add<CharacterController>(hero);
        Add<CapsuleCollider>(hero).SetHeight(2);
        if (own != kNoBody) Add<Rigidbody>(hero).SetIsKinematic(own == kKinematicBody);
        character.Move({0, -0.1f, 0});
        body.SetVelocity({0, 1, 0});
        for (int i = 0; i < 50; ++i) {
            Step();
            character.Move({0, -0.02f, 0});
            CharacterController::UpdateControllers();
        }
        EXPECT_TRUE(IsNear(raft.GetPosition(), {0, 0.5f, 0}, 0.01f)) << own;
        EXPECT_NEAR(hero.GetPosition().y, 2, 0.03f) << own;
        for (const Transform* transform : {&raft, &hero})
            transform->GetGameObject()->BecomeInactive(kDeactivate);
    }
}

TEST_F(ColliderTest, CharactersRideOnCharacters) {
    Transform& horse = Make({0, 1, 0});
    Transform& rider = Make({0, 3, 0}, &horse);
    CharacterController& lower = Add<CharacterController>(horse);
    CharacterController& upper = Add<CharacterController>(rider);
    for (int i = 0; i < 10; ++i) {
        lower.Move({0.1f, 0, 0});
        if (i % 2 == 0) upper.Move({0, 0, 0.1f});
        CharacterController::UpdateControllers();
    }
    EXPECT_TRUE(IsNear(rider.GetPosition(), {1, 3, 0.5f}, 1e-4f));
    EXPECT_TRUE(IsNear(upper.GetBounds().m_Center, {1, 3, 0.5f}, 1e-4f));
}

// Like the rendered terrain, the collider does not rotate or scale with the transform.
TEST_F(ColliderTest, TerrainsCarryWhatFallsOnThem) {
    TerrainData* terrain = NewObject<TerrainData>();
    Heightmap& ground = terrain->GetHeightmap();
    ground.SetSize({32, 10, 32});
    // A hill with a flat top between 12 and 20.
    const std::vector<float> top(5 * 5, 0.5f);
    ground.SetSamples(6, 6, 5, 5, top);

    Transform& place = Make({100, 1, 0});
    place.SetLocalScale({2, 2, 2});
    place.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, 1));
    TerrainCollider& collider = Add<TerrainCollider>(place);
    collider.SetTerrainData(terrain);
    EXPECT_TRUE(IsNear(collider.GetBounds().GetMin(), {100, 1, 0}));
    EXPECT_TRUE(IsNear(collider.GetBounds().GetMax(), {132, 6, 32}));

    Transform& ball = Make({116, 8, 16});
    Add<SphereCollider>(ball);
    Add<Rigidbody>(ball);
    Step(150);
    EXPECT_TRUE(IsNear(ball.GetPosition(), {116, 6.5f, 16}, 0.02f));

    const auto getHeight = [&](float x, float z) {
        RaycastHit hit;
        return collider.Raycast({{x, 50, z}, {0, -1, 0}}, 100, hit) ? hit.point.y : -1;
    };
    EXPECT_FLOAT_EQ(getHeight(116, 18), 6);
    EXPECT_FLOAT_EQ(getHeight(111, 16), 3.5f);
    EXPECT_FLOAT_EQ(getHeight(99, 16), -1);

    // The hill goes, and the ball falls.
    ground.SetSamples(6, 6, 5, 5, std::vector<float>(5 * 5));
    terrain->UpdateUsers(kHeightmapChanged);
    EXPECT_FLOAT_EQ(getHeight(116, 18), 1);
    Step(150);
    EXPECT_TRUE(IsNear(ball.GetPosition(), {116, 1.5f, 16}, 0.02f));

    // Two tiles at a position that is no number have no shape, and try again with each change.
    for (int i = 0; i < 2; ++i)
        Add<TerrainCollider>(Make({std::numeric_limits<float>::quiet_NaN(), 0, 0})).SetTerrainData(terrain);
    terrain->UpdateUsers(kHeightmapChanged);
    DestroyObjectNow(terrain);
    EXPECT_EQ(collider.GetShape(), nullptr);
}
