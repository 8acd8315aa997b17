#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/LightmapSettings.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Tests/Camera/SceneFixture.h"

using Journal = std::vector<std::string>;

// A cube of size 2 that logs its callbacks and draws.
class TestRenderer : public Renderer {
    ENGINE_CLASS(TestRenderer, Renderer, 913)

    using Renderer::Renderer;

    void Render(int32_t subset) override { journal.push_back(label + std::to_string(subset)); }
    AABB GetLocalAABB() const override { return {Vector3f::zero, Vector3f::one}; }
    void OnBecameVisible() override {
        journal.push_back(label + " appears");
        if (onBecameVisible) onBecameVisible();
    }
    void OnBecameInvisible() override { journal.push_back(label + " disappears"); }

    std::string label;
    std::function<void()> onBecameVisible;
    static inline Journal journal;
};

// A level with renderers.
class RendererTest : public SceneTest {
 protected:
    static void SetUpTestSuite() {
        SceneTest::SetUpTestSuite();
        CreateHiddenTransform();
    }
    static void TearDownTestSuite() { DestroyHiddenTransform(); }

    void SetUp() override {
        SceneTest::SetUp();
        MakeManager<Orvel::Scene>(kSceneSlot);
        MakeManager<LightmapSettings>(kLightmapSettingsSlot);
        MakeManager<QualitySettings>(kQualitySettingsSlot);
        TestRenderer::journal.clear();
    }
    void TearDown() override {
        SceneTest::TearDown();
        for (int slot : {kSceneSlot, kLightmapSettingsSlot, kQualitySettingsSlot})
            DestroyObjectNow(PeekManagerBySlot(slot));
    }

    TestRenderer& MakeRenderer(const std::string& label, const Vector3f& position) {
        return Make<TestRenderer>(position, [&](TestRenderer& renderer) { renderer.label = label; });
    }
    // Returns and clears the log.
    static Journal TakeJournal() { return std::exchange(TestRenderer::journal, {}); }
};
