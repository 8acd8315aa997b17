#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

#include <memory>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/BoxCollider.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Tests/BaseClasses/EngineFixture.h"

// 500 boxes that lie on each other and stay awake: one fixed step of the engine, which also moves their
// transforms, beside one step of the library on its own.

static constexpr int kBoxCount = 500;

// Piles of five.
static Vector3f GetPlace(int box) {
    const int pile = box / 5;
    return {static_cast<float>(pile % 10) * 1.5f, 0.5f + static_cast<float>(box % 5),
            static_cast<float>(pile / 10) * 1.5f};
}

namespace {

class Engine : public EngineTest {
 public:
    static void Start() { SetUpTestSuite(); }
    void TestBody() override {}
};

class Boxes {
 public:
    Boxes() {
        Engine::Start();
        m_Manager = NewObject<PhysicsManager>();
        AccessManagerContext().m_Managers[kPhysicsManagerSlot] = m_Manager;
        m_Manager->SetSleepVelocity(0);
        m_Manager->OnDataReady(kDataReadyAtRunTime);
        Add<BoxCollider>(MakeGameObject({0, -0.5f, 0})).SetSize({100, 1, 100});
        for (int i = 0; i < kBoxCount; ++i) {
            GameObject& box = MakeGameObject(GetPlace(i));
            Add<Rigidbody>(box);
            Add<BoxCollider>(box);
        }
        for (int i = 0; i < 100; ++i) m_Manager->PhysicsFixedStep();
    }
    ~Boxes() {
        for (GameObject* gameObject : m_GameObjects) DestroyObjectNow(gameObject);
        DestroyObjectNow(m_Manager);
    }
    PhysicsManager& GetManager() { return *m_Manager; }

 private:
    GameObject& MakeGameObject(const Vector3f& position) {
        GameObject& gameObject = *m_GameObjects.emplace_back(NewObject<GameObject>());
        Add<Transform>(gameObject).SetPosition(position);
        return gameObject;
    }
    template <class T>
    static T& Add(GameObject& gameObject) {
        T* component = NewObject<T>();
        gameObject.AttachComponent(*component);
        return *component;
    }

    PhysicsManager* m_Manager;
    std::vector<GameObject*> m_GameObjects;
};

}  // namespace

static void StepOfEngine(benchmark::State& state) {
    Boxes boxes;
    for (auto _ : state) boxes.GetManager().PhysicsFixedStep();
}
BENCHMARK(StepOfEngine)->Unit(benchmark::kMillisecond);

static void StepOfLibrary(benchmark::State& state) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    btBoxShape ground(btVector3(50, 0.5f, 50)), box(btVector3(0.5f, 0.5f, 0.5f));
    btVector3 inertia;
    box.calculateLocalInertia(1, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    const auto add = [&](float mass, btCollisionShape& shape, const Vector3f& place) {
        bodies.push_back(std::make_unique<btRigidBody>(mass, nullptr, &shape, inertia));
        bodies.back()->setWorldTransform(
            btTransform(btQuaternion::getIdentity(), btVector3(place.x, place.y, place.z)));
        bodies.back()->setSleepingThresholds(0, 0);
        world.addRigidBody(bodies.back().get());
    };
    add(0, ground, {0, -0.5f, 0});
    for (int i = 0; i < kBoxCount; ++i) add(1, box, GetPlace(i));
    for (int i = 0; i < 100; ++i) world.stepSimulation(0.02f, 0);
    for (auto _ : state) world.stepSimulation(0.02f, 0);
    for (const auto& body : bodies) world.removeRigidBody(body.get());
}
BENCHMARK(StepOfLibrary)->Unit(benchmark::kMillisecond);

static void RaycastBetweenBoxes(benchmark::State& state) {
    Boxes boxes;
    int i = 0;
    for (auto _ : state) {
        const float z = static_cast<float>(++i % 100) * 0.15f;
        RaycastHit hit;
        benchmark::DoNotOptimize(boxes.GetManager().Raycast({{-5, 1, z}, {1, 0, 0}}, 1000, 0xFFFFFFFF, hit));
    }
}
BENCHMARK(RaycastBetweenBoxes);
