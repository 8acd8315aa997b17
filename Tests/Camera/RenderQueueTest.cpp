#include "Runtime/Camera/RenderQueue.h"

#include "Tests/Camera/DrawingFixture.h"

// Logs the queue that it is called for.
class QueueWitness : public Renderable {
 public:
    void Render(int32_t queue, Shader*, const std::string&) override {
        TestRenderer::journal.push_back("at " + std::to_string(queue));
        if (onRender) onRender();
    }
    void PreCull() override {}

    std::function<void()> onRender;
};

class RenderQueueTest : public DrawnRendererTest {
 protected:
    // Returns the draws, in order, of a camera at the origin that looks along +z.
    Journal Draw(bool isOrthographic = false) {
        Renderer::ProcessPendingUpdates();
        CullingParameters parameters;
        Matrix4x4f view;
        view.SetScale({1, 1, -1});
        parameters.worldToClip.SetOrtho(-5, 5, -5, 5, 0, 100);
        parameters.worldToClip.MultiplyAssign(view);
        Culler culler;
        culler.Cull(parameters);
        TestRenderer::journal.clear();
        m_Queue.BuildRenderQueue(culler.GetVisibleNodes(),
                                 {Vector3f::zero, view, isOrthographic, nullptr, ""});
        return TakeJournal();
    }

    RenderQueue m_Queue;
};

TEST_F(RenderQueueTest, TransparentObjectsAreDrawnFromFarToNear) {
    Material* glass = MakeMaterial("\"Queue\" = \"Transparent\"");
    Material* water = MakeMaterial("\"Queue\" = \"Transparent\"");
    Material* stone = MakeMaterial("\"Queue\" = \"Geometry\"");
    Material* sky = MakeMaterial("\"Queue\" = \"Background\"");
    MakeDrawn("near", 5, {glass});
    MakeDrawn("far", 30, {glass});
    MakeDrawn("middle", 10, {water});
    MakeDrawn("near stone", 3, {stone});
    MakeDrawn("far stone", 40, {stone});
    MakeDrawn("near sky", 4, {sky});
    MakeDrawn("far sky", 50, {sky});
    const Journal expected = {"far sky0", "near sky0", "near stone0", "far stone0",
                              "far0",     "middle0",   "near0"};
    EXPECT_EQ(Draw(), expected);
    EXPECT_EQ(Draw(true), expected);
}

TEST_F(RenderQueueTest, OpaqueObjectsAreSortedByMaterialAndPass) {
    Material* first = MakeMaterial("", "Pass { } Pass { Blend One One }");
    Material* second = MakeMaterial("");
    MakeDrawn("a", 5, {second, first});
    MakeDrawn("b", 6, {first});
    MakeDrawn("c", 7, {second});
    // Later passes come last. Instance IDs decrease in order of creation.
    EXPECT_EQ(Draw(), (Journal{"a0", "c0", "b0", "a1", "b0", "a1"}));
}

TEST_F(RenderQueueTest, PassesAreChosenByLightMode) {
    const auto makeMode = [this](const std::string& mode) {
        return MakeMaterial("", "Pass { Tags { \"LightMode\" = \"" + mode + "\" } }");
    };
    float distance = 1;
    for (const char* mode : {"Vertex", "VertexOrNone", "PixelOrNone", "None", "Pixel", "Always"})
        MakeDrawn(mode, distance++, {makeMode(mode)});
    MakeDrawn("soft", distance,
              {MakeMaterial("", "Pass { Tags { \"RequireOptions\" = \"SoftVegetation\" } }")});
    GetQualitySettings().SetSoftVegetation(false);
    const auto drawSorted = [this] {
        Journal drawn = Draw();
        std::sort(drawn.begin(), drawn.end());
        return drawn;
    };
    EXPECT_EQ(drawSorted(), (Journal{"Always0", "None0", "PixelOrNone0", "VertexOrNone0"}));
    Make<Light>(Vector3f::zero, [](Light& light) { light.SetType(kLightDirectional); });
    GetQualitySettings().SetSoftVegetation(true);
    EXPECT_EQ(drawSorted(), (Journal{"Always0", "Vertex0", "VertexOrNone0", "soft0"}));
}

TEST_F(RenderQueueTest, RenderablesAreDrawnBetweenTheQueues) {
    QueueWitness witness, killer;
    GetRenderManager().AddRenderable(witness, 2501);
    GetRenderManager().AddRenderable(witness, 9000);
    GetRenderManager().AddRenderable(witness, 2000);
    EXPECT_EQ(Draw(), (Journal{"at 2000", "at 2501", "at 9000"}));

    MakeDrawn("stone", 5, {MakeMaterial("")});
    TestRenderer& glass = MakeDrawn("glass", 5, {MakeMaterial("\"Queue\" = \"Transparent\"")});
    MakeDrawn("lost", 6, {MakeMaterial("\"Queue\" = \"Transparent\"")});
    EXPECT_EQ(Draw(), (Journal{"at 2000", "stone0", "at 2501", "lost0", "glass0", "at 9000"}));

    // Scripts may destroy what is still to be drawn, and draw with the same camera again.
    GetRenderManager().RemoveRenderable(witness);
    GetRenderManager().AddRenderable(killer, 2700);
    killer.onRender = [&] {
        DestroyObjectNow(glass.GetMaterial(0));
        glass.GetGameObject()->BecomeInactive(kDeactivate);
        m_Queue.BuildRenderQueue({}, {});
    };
    EXPECT_EQ(Draw(), (Journal{"stone0", "at 2700", "glass disappears", "lost0"}));
}
