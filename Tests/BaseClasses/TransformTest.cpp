#include "Runtime/BaseClasses/Transform.h"

#include <array>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/BaseClasses/EngineFixture.h"

// Records the last "OnTransformChanged" it got.
class ChangeListener : public Component {
    ENGINE_CLASS(ChangeListener, Component, 151)
    using Component::Component;
    void OnTransformChanged(TransformChange changes) { m_LastChanges = changes; }
    TransformChange m_LastChanges = {};
};
IMPLEMENT_ENGINE_CLASS(ChangeListener)
static const TestMessageHandlers s_ListenerHandlers([] {
    AddMessageHandler<ChangeListener, &ChangeListener::OnTransformChanged>(kOnTransformChanged);
});

class TransformTest : public EngineTest {
 protected:
    static Transform& Make(const std::string& name, Transform* parent = nullptr) {
        GameObject* gameObject = NewObject<GameObject>();
        gameObject->SetName(name);
        Transform* transform = NewObject<Transform>();
        gameObject->AttachComponent(*transform);
        transform->SetParent(parent, false);
        return *transform;
    }
    static void Destroy(Transform& transform) { DestroyObjectNow(transform.GetGameObject()); }
    static ChangeListener& Listen(Transform& transform) {
        ChangeListener* listener = NewObject<ChangeListener>();
        transform.GetGameObject()->AttachComponent(*listener);
        return *listener;
    }
};

static void ExpectNear(const Vector3f& actual, const Vector3f& expected) {
    EXPECT_LT(Magnitude(actual - expected), 0.0001f) << actual.x << ", " << actual.y << ", " << actual.z;
}

static const Quaternionf kQuarterTurnAboutZ = QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2);

TEST_F(TransformTest, WorldPoseComesFromAllParents) {
    Transform& parent = Make("parent");
    Transform& child = Make("child", &parent);
    parent.SetLocalTRS({0, 0, 5}, kQuarterTurnAboutZ, {2, 1, 1});
    child.SetLocalPosition({1, 0, 0});

    ExpectNear(child.GetPosition(), {0, 2, 5});
    ExpectNear(child.GetLocalToWorldMatrix().GetPosition(), {0, 2, 5});
    const Vector3f point{0.3f, -2, 7};
    ExpectNear(child.InverseTransformPoint(child.TransformPoint(point)), point);
    ExpectNear(child.GetWorldToLocalMatrix().MultiplyPoint3(child.TransformPoint(point)), point);
    ExpectNear(child.GetLossyScale(), {2, 1, 1});

    // The cached matrix follows a change of the parent.
    parent.SetLocalPosition({1, 0, 5});
    ExpectNear(child.GetLocalToWorldMatrix().GetPosition(), {1, 2, 5});

    // The cached matrix is exactly the product of the local ones.
    child.SetLocalTRS(point, {0.1f, -0.7f, 0.3f, 0.6f}, {0.3f, -1.7f, 2.9f});
    Matrix4x4f product;
    product.SetTRS(child.GetLocalPosition(), child.GetLocalRotation(), child.GetLocalScale());
    MultiplyMatrices3x4(parent.GetLocalToWorldMatrix(), product, product);
    EXPECT_EQ(child.GetLocalToWorldMatrix(), product);
    Destroy(parent);
}

TEST_F(TransformTest, ScaleKindsAndMirrors) {
    struct Case {
        Vector3f scale;
        int32_t ownType, worldType;
    };
    const Case cases[] = {
        {{1, 1, 1}, 0, 0}, {{1, 1, 1.0000005f}, 0, 0}, {{2, 2, 2}, 2, 2},    {{-1, -1, -1}, 10, 10},
        {{1, 2, 1}, 4, 4}, {{1, -2, 1}, 12, 12},       {{-1, -1, 1}, 12, 4}, {{-1, 1, 1}, 12, 12},
    };
    Transform& transform = Make("t");
    for (const Case& c : cases) {
        transform.SetLocalScale(c.scale);
        Matrix4x4f matrix;
        EXPECT_EQ(transform.CalculateTransformMatrix(matrix), c.ownType)
            << c.scale.x << c.scale.y << c.scale.z;
        EXPECT_EQ(transform.CalculateLocalToWorld(matrix), c.worldType)
            << c.scale.x << c.scale.y << c.scale.z;
    }
    Destroy(transform);
}

TEST_F(TransformTest, ReparentingRefusesCycles) {
    Transform& a = Make("a");
    Transform& b = Make("b", &a);
    Transform& c = Make("c", &b);
    EXPECT_FALSE(a.SetParent(&c, true));
    EXPECT_FALSE(a.SetParent(&a, true));
    EXPECT_EQ(c.GetDepth(), 2);

    a.SetLocalTRS({1, 2, 3}, kQuarterTurnAboutZ, {2, 2, 2});
    c.SetLocalPosition({1, 1, 0});
    const Vector3f position = c.GetPosition();
    const Vector3f scale = c.GetLossyScale();
    EXPECT_TRUE(c.SetParent(nullptr, true));
    ExpectNear(c.GetPosition(), position);
    ExpectNear(c.GetLossyScale(), scale);
    EXPECT_EQ(b.GetChildCount(), 0);
    Destroy(c);

    const InstanceID childID = b.GetInstanceID();
    Destroy(a);
    EXPECT_EQ(InstanceIDToObject(childID), nullptr) << "children go with their parent";
}

TEST_F(TransformTest, ReparentingKeepsTheShape) {
    const Quaternionf turns[] = {Quaternionf::identity, kQuarterTurnAboutZ,
                                 QuaternionNormalize({0.1f, -0.7f, 0.3f, 0.6f})};
    Transform& hero = Make("hero");
    Transform& hand = Make("hand", &hero);
    for (const Vector3f& scale : {Vector3f{2, 2, 2}, {-1, 1, 1}, {3, -3, 3}, {-1, -1, 1}, {-1, -1, -1}}) {
        hero.SetLocalTRS({1, 2, 3}, turns[2], scale);
        for (size_t i = 0; i < 9; ++i) {
            const Quaternionf& turn = turns[i % 3];
            // The last two are flat.
            const Vector3f size = std::array<Vector3f, 3>{{{8, 0.1f, 1}, {8, 0, 1}, {8, 1, 0}}}[i / 3];
            SCOPED_TRACE(testing::Message()
                         << scale.x << ", " << scale.y << ", " << turn.x << ", " << size.y);
            Transform& beam = Make("beam");
            beam.SetLocalTRS({4, 5, 6}, turn, size);
            for (Transform* parent : {&hand, static_cast<Transform*>(nullptr)}) {
                hand.SetLocalRotation(turn);
                const Matrix4x4f before = beam.GetLocalToWorldMatrix();
                beam.SetParent(parent, true);
                const Matrix4x4f after = beam.GetLocalToWorldMatrix();
                for (int axis = 0; axis < 3; ++axis) ExpectNear(after.GetAxis(axis), before.GetAxis(axis));
            }
            Destroy(beam);
        }
    }

    // What is hung on something of no size appears when that grows.
    Transform& label = Make("label");
    label.SetLocalScale({2, 3, 4});
    for (const Vector3f& scale : {Vector3f{0, 0, 0}, {0, 1, 1}}) {
        hero.SetLocalTRS({}, turns[0], scale);
        label.SetParent(&hero, true);
        EXPECT_EQ(label.GetLocalScale(), Vector3f(2, 3, 4));
        label.SetParent(nullptr, true);
        EXPECT_EQ(label.GetLocalScale(), Vector3f(2, 3, 4));
    }
    Destroy(label);
    Destroy(hero);
}

TEST_F(TransformTest, ListenersAreNotifiedOfChangesToAncestors) {
    Transform& parent = Make("parent");
    Transform& child = Make("child", &parent);
    ChangeListener& atParent = Listen(parent);
    ChangeListener& atChild = Listen(child);
    parent.SetLocalRotation(kQuarterTurnAboutZ);
    EXPECT_EQ(atParent.m_LastChanges, kRotationChanged);
    EXPECT_EQ(atChild.m_LastChanges, kRotationChanged | kPositionChanged);
    atChild.m_LastChanges = {};
    parent.RotateAroundLocal(Vector3f::zero, 1);
    parent.SetPositionSilently({9, 9, 9});
    EXPECT_EQ(atChild.m_LastChanges, 0);
    Destroy(parent);
}

TEST_F(TransformTest, PathsFindByName) {
    Transform& player = Make("Player");
    Transform& camera = Make("Camera", &player);
    Transform& weapon = Make("Weapon", &camera);
    Transform& other = Make("PlayerCamera");

    struct Case {
        const char* path;
        Transform* expected;
    };
    const Case fromCamera[] = {{"Weapon", &weapon}, {"..", &player}, {"../Camera/Weapon", &weapon},
                               {"weapon", nullptr}, {"", nullptr},   {"/Player", &player},
                               {"Weapon/", nullptr}};
    for (const Case& c : fromCamera) EXPECT_EQ(camera.FindChildByPath(c.path), c.expected) << c.path;
    const Case fromRoots[] = {{"/Player/Camera", &camera},
                              {"Camera/Weapon", &weapon},
                              {"/Camera", nullptr},
                              {"PlayerCamera", &other},
                              {"", nullptr},
                              {"/", nullptr}};
    for (const Case& c : fromRoots) EXPECT_EQ(FindActiveTransformByPath(c.path), c.expected) << c.path;

    camera.GetGameObject()->BecomeInactive(kDeactivate);
    EXPECT_EQ(FindActiveTransformByPath("Player/Camera"), nullptr);
    Destroy(player);
    Destroy(other);
}
