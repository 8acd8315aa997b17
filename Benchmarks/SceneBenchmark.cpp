#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdlib>
#include <set>
#include <unordered_map>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Serialize/TestDataFile.h"

// The cost of a scene: loading its objects, moving them, and notifying their components.

static const MessageIdentifier kOnBenchmark("OnBenchmark", kEngineMessage);

namespace {

class Engine : public EngineTest {
 public:
    static void Start() { SetUpTestSuite(); }
    void TestBody() override {}
};

class Listener : public Component {
    ENGINE_CLASS(Listener, Component, 150)

    using Component::Component;
    void OnBenchmark() { ++m_Count; }

    int m_Count = 0;
};
IMPLEMENT_ENGINE_CLASS(Listener)
const TestMessageHandlers s_ListenerHandlers([] {
    AddMessageHandler<Listener, &Listener::OnBenchmark>(kOnBenchmark);
});

Transform& MakeGameObject() {
    GameObject* gameObject = NewObject<GameObject>();
    Transform* transform = NewObject<Transform>();
    gameObject->AttachComponent(*transform);
    return *transform;
}

}  // namespace

static constexpr int32_t kSceneSize = 100000;

static TemporaryFile WriteScene() {
    const std::string name = "scene-benchmark" + std::to_string(getpid());
    PathNamePersistentManager manager(2);
    std::vector<Transform*> transforms;
    TestDataFile file;
    for (int32_t i = 0; i < kSceneSize; ++i) {
        Transform* transform = transforms.emplace_back(&MakeGameObject());
        manager.MakeObjectPersistent(transform->GetGameObject()->GetInstanceID(), 2 * i + 1, name);
        manager.MakeObjectPersistent(transform->GetInstanceID(), 2 * i + 2, name);
    }
    {
        const PersistentManager::ActiveFile active(manager, manager.PathNameToFileIndex(name, false));
        for (int32_t i = 0; i < kSceneSize; ++i) {
            file.Add(2 * i + 1, *transforms[i]->GetGameObject());
            file.Add(2 * i + 2, *transforms[i]);
        }
    }
    file.types = {transforms[0]->GetGameObject(), transforms[0]};
    const std::vector<uint8_t> bytes = file.Encode();
    for (Transform* transform : transforms) DestroyObjectNow(transform->GetGameObject());
    return TemporaryFile(name, bytes);
}

static void LoadGameObjects(benchmark::State& state) {
    Engine::Start();
    static const TemporaryFile file = WriteScene();
    for (auto _ : state) {
        PathNamePersistentManager manager(2);
        if (!manager.LoadAllObjectsOfFile(file.GetPath())) std::abort();

        state.PauseTiming();
        std::set<InstanceID> instanceIDs;
        manager.GetLoadedInstanceIDsAtPath(file.GetPath(), instanceIDs);
        if (instanceIDs.size() != 2 * kSceneSize) std::abort();
        for (const InstanceID instanceID : instanceIDs) DestroyObjectNow(InstanceIDToObject(instanceID));
        state.ResumeTiming();
    }
}
BENCHMARK(LoadGameObjects)->Unit(benchmark::kMillisecond);

// The baseline of loading: the same objects, allocated and put into a hash map.
static void CreateGameObjectsPlainly(benchmark::State& state) {
    Engine::Start();
    for (auto _ : state) {
        std::unordered_map<InstanceID, Object*> objects;
        for (InstanceID instanceID = 0; instanceID < 2 * kSceneSize; instanceID += 2) {
            objects[instanceID] = new GameObject(kCreateUnregistered);
            objects[instanceID + 1] = new Transform(kCreateUnregistered);
        }

        state.PauseTiming();
        for (const auto& [instanceID, object] : objects) delete object;
        objects.clear();
        state.ResumeTiming();
    }
}
BENCHMARK(CreateGameObjectsPlainly)->Unit(benchmark::kMillisecond);

static constexpr int kTransformCount = 10000;
static constexpr int kChildrenOfEach = 10;

static void MoveHierarchy(benchmark::State& state) {
    Engine::Start();
    std::vector<Transform*> transforms = {&MakeGameObject()};
    for (int i = 1; i <= kTransformCount; ++i) {
        transforms.push_back(&MakeGameObject());
        transforms[i]->SetParent(transforms[(i - 1) / kChildrenOfEach], false);
        transforms[i]->SetLocalPosition(Vector3f(1, 2, 3));
    }
    float x = 0;
    for (auto _ : state) {
        transforms[0]->SetLocalPosition(Vector3f(++x, 0, 0));
        for (const Transform* transform : transforms)
            benchmark::DoNotOptimize(transform->GetLocalToWorldMatrix());
    }
    DestroyObjectNow(transforms[0]->GetGameObject());
}
BENCHMARK(MoveHierarchy)->Unit(benchmark::kMicrosecond);

// The baseline of a moved hierarchy: the bare products of contiguous matrices.
static void MultiplyMatricesPlainly(benchmark::State& state) {
    Matrix4x4f local;
    local.SetTRS(Vector3f(1, 2, 3), Quaternionf::identity, Vector3f::one);
    std::vector<Matrix4x4f> locals(kTransformCount + 1, local);
    std::vector<Matrix4x4f> worlds(kTransformCount + 1, local);
    for (auto _ : state) {
        for (int i = 1; i <= kTransformCount; ++i) worlds[i] = worlds[(i - 1) / kChildrenOfEach] * locals[i];
        benchmark::DoNotOptimize(worlds.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(MultiplyMatricesPlainly)->Unit(benchmark::kMicrosecond);

static void SendMessageToTenComponents(benchmark::State& state) {
    Engine::Start();
    GameObject* gameObject = NewObject<GameObject>();
    for (int i = 0; i < 10; ++i) gameObject->AttachComponent(*NewObject<Listener>());
    for (auto _ : state) gameObject->DispatchMessage(kOnBenchmark, MessageData());
    DestroyObjectNow(gameObject);
}
BENCHMARK(SendMessageToTenComponents);
