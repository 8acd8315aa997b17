#include <benchmark/benchmark.h>

#include <cstdlib>

#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Tests/BaseClasses/EngineFixture.h"

// A call from a script into the engine: through a binding made by template, and through one written out by
// hand.

static Vector3f Move(const TextAsset& asset, const Vector3f& offset) {
    return offset + Vector3f{1, 1, static_cast<float>(asset.GetInstanceID())};
}

static Vector3f MoveByHand(const ManagedWrapper* wrapper, const Vector3f* offset) {
    if (!wrapper || !wrapper->nativeObject) {
        mono_runtime_set_pending_exception(
            mono_exception_from_name(mono_get_corlib(), "System", "NullReferenceException"), true);
        return {};
    }
    return Move(static_cast<const TextAsset&>(*static_cast<Object*>(wrapper->nativeObject)), *offset);
}

static const InternalCalls s_Calls([] {
    AddInternalCall("CallLoops::INTERNAL_CALL_MoveByHand", reinterpret_cast<const void*>(&MoveByHand));
    Bind<"CallLoops::INTERNAL_CALL_MoveByTemplate", &Move>();
});

namespace {
class Engine : EngineTest {
    void TestBody() override {}

 public:
    static void Start() {
        RegisterAOTModules();
        if (!ScriptRuntimeStartup(SCRIPT_ASSEMBLY_FOLDER, BENCHMARK_SCRIPT_FOLDER)) std::abort();
        SetUpTestSuite();
        NewObject<MonoManager>()->AddMissingScripts();
    }
};
}  // namespace

static void StartEngineOnce() {
    static const bool isRunning = (Engine::Start(), true);
    (void)isRunning;
}

static void RunLoop(benchmark::State& state, const char* loop) {
    StartEngineOnce();
    static TextAsset* const asset = NewObject<TextAsset>();

    MonoMethod* method = mono_class_get_method_from_name(FindScriptClass("", "CallLoops"), loop, 2);
    int32_t count = 10000;
    void* arguments[] = {GetOrCreateManagedWrapper(asset), &count};
    for (auto _ : state) mono_runtime_invoke(method, nullptr, arguments, nullptr);
    state.SetItemsProcessed(state.iterations() * count);
}

static void CallBoundByTemplate(benchmark::State& state) {
    RunLoop(state, "RunByTemplate");
}
BENCHMARK(CallBoundByTemplate);

static void CallBoundByHand(benchmark::State& state) {
    RunLoop(state, "RunByHand");
}
BENCHMARK(CallBoundByHand);

constexpr int kScriptCount = 10000;

namespace {
// Game objects with one script each, past their first frame.
class Scripts {
 public:
    explicit Scripts(const char* className) {
        StartEngineOnce();
        for (int i = 0; i < kScriptCount; ++i) {
            Component* script =
                AddComponentByName(*CreateGameObject("Scripted", {"Transform"}), className, nullptr);
            if (!script) std::abort();
            m_Scripts.push_back(static_cast<MonoBehaviour*>(script));
        }
        GetBehaviourManager().Update();
    }
    ~Scripts() {
        for (MonoBehaviour* script : m_Scripts) DestroyObjectNow(script->GetGameObject());
    }

    const std::vector<MonoBehaviour*>& Get() const { return m_Scripts; }

 private:
    std::vector<MonoBehaviour*> m_Scripts;
};
}  // namespace

// A frame's updates of many scripts that do nothing, and the same calls made one by one.
static void UpdateScripts(benchmark::State& state) {
    const Scripts scripts("Idle");
    for (auto _ : state) GetBehaviourManager().Update();
}
BENCHMARK(UpdateScripts);

static void InvokeScriptsOneByOne(benchmark::State& state) {
    const Scripts scripts("Idle");
    MonoMethod* update = scripts.Get().front()->GetCallback(kScriptUpdate);
    for (auto _ : state)
        for (const MonoBehaviour* script : scripts.Get())
            mono_runtime_invoke(update, script->GetInstance(), nullptr, nullptr);
}
BENCHMARK(InvokeScriptsOneByOne);

// Scripts that each call transform.Rotate, the most common line of a game.
static void RotateByScripts(benchmark::State& state) {
    const Scripts scripts("Spinner");
    for (auto _ : state) GetBehaviourManager().Update();
}
BENCHMARK(RotateByScripts);

// The baseline: the same mathematics on an array of rotations.
static void RotatePlainly(benchmark::State& state) {
    std::vector<Quaternionf> rotations(kScriptCount, Quaternionf::identity);
    const Vector3f angles = Vector3f(1, 2, 3) * kRadiansPerDegree;
    for (auto _ : state) {
        for (Quaternionf& rotation : rotations)
            rotation = QuaternionNormalize(rotation * EulerToQuaternion(angles));
        benchmark::DoNotOptimize(rotations.data());
    }
}
BENCHMARK(RotatePlainly);
