// One frame of 50 particle systems with 200 particles each: ageing and moving them, and building their quads.
// The baseline only moves as many points and writes as many vertices.

#include <benchmark/benchmark.h>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Filters/Particles/EllipsoidParticleEmitter.h"
#include "Runtime/Filters/Particles/ParticleAnimator.h"
#include "Runtime/Filters/Particles/ParticleQuads.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"
#include "Tests/BaseClasses/EngineFixture.h"

static constexpr int kSystems = 50;
static constexpr int kParticles = 200;
static constexpr float kFrame = 1.0f / 30;

static ParticleView MakeView() {
    ParticleView view;
    view.toCamera.SetTranslate({0, 0, -10});
    view.sizeLimitPerDistance = 0.25f;
    return view;
}

namespace {

struct Level : EngineTest {
    Level() {
        SetUpTestSuite();
        for (int i = 0; i < kSystems; ++i) {
            GameObject* gameObject = gameObjects.emplace_back(NewObject<GameObject>());
            gameObject->AttachComponent(*NewObject<Transform>());
            auto* emitter = NewObject<EllipsoidParticleEmitter>();
            emitter->minEmission = emitter->maxEmission = kParticles;
            emitter->minEnergy = emitter->maxEnergy = 1;
            gameObject->AttachComponent(*emitter);
            gameObject->AttachComponent(*NewObject<ParticleAnimator>());
            emitters.push_back(emitter);
        }
        for (int i = 0; i < 60; ++i) PassFrame();
    }
    ~Level() override {
        for (GameObject* gameObject : gameObjects) DestroyObjectNow(gameObject);
    }
    void TestBody() override {}

    static void PassFrame() {
        GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + kFrame);
        ParticleEmitter::UpdateAllEmitters();
    }

    std::vector<GameObject*> gameObjects;
    std::vector<ParticleEmitter*> emitters;
};

}  // namespace

static void AnimateAndShowParticles(benchmark::State& state) {
    Level level;
    const ParticleView view = MakeView();
    const ParticleRenderer renderer(kCreateUnregistered);
    std::vector<ParticleVertex> vertices(kParticles * 4 * 2);
    size_t count = 0;
    for (auto _ : state) {
        Level::PassFrame();
        for (ParticleEmitter* emitter : level.emitters) {
            BuildParticleQuads(emitter->AccessParticles(), view, renderer, 1, vertices.data());
            benchmark::ClobberMemory();
            count += emitter->AccessParticles().GetCount();
        }
    }
    state.counters["particles"] = static_cast<double>(count / static_cast<size_t>(state.iterations()));
}
BENCHMARK(AnimateAndShowParticles)->Unit(benchmark::kMicrosecond);

static void MoveAndWriteSquaresPlainly(benchmark::State& state) {
    std::vector<Vector3f> positions(kSystems * kParticles), velocities(positions.size());
    std::vector<ParticleVertex> vertices(kParticles * 4);
    for (auto _ : state) {
        for (size_t i = 0; i < positions.size(); ++i) {
            positions[i] += velocities[i] * kFrame;
            ParticleVertex* corners = &vertices[i % kParticles * 4];
            for (int corner = 0; corner < 4; ++corner)
                corners[corner] = {positions[i], Vector3f::zAxis, {255, 255, 255, 255}, 0, 0};
        }
        benchmark::ClobberMemory();
    }
}
BENCHMARK(MoveAndWriteSquaresPlainly)->Unit(benchmark::kMicrosecond);
