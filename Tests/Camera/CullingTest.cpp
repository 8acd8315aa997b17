#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/Camera/RendererFixture.h"

IMPLEMENT_ENGINE_CLASS(TestRenderer)

static const TestMessageHandlers s_Handlers(&Renderer::InitializeClass);

class CullingTest : public RendererTest {
 protected:
    // Looks along +z from `x`, ten units wide, up to 100 units far.
    static CullingParameters LookFrom(float x) {
        Matrix4x4f projection, view;
        projection.SetOrtho(-5, 5, -5, 5, 0, 100);
        view.SetScale({1, 1, -1});
        view.Translate({-x, 0, 0});
        CullingParameters parameters;
        parameters.position = {x, 0, 0};
        parameters.worldToClip = projection * view;
        return parameters;
    }
    static std::string See(Culler& culler, const CullingParameters& parameters) {
        Renderer::ProcessPendingUpdates();
        culler.Cull(parameters);
        std::string seen;
        for (const VisibleRenderNode* visible : culler.GetVisibleNodes())
            if (visible->sceneNode) seen += static_cast<TestRenderer*>(visible->sceneNode->renderer)->label;
        return seen;
    }
};

TEST_F(CullingTest, FindsWhatIsAtLeastPartlyInside) {
    MakeRenderer("a", {0, 0, 10});
    MakeRenderer("b", {5.9f, 0, 10});
    MakeRenderer("c", {6.1f, 0, 10});
    MakeRenderer("d", {0, 0, -2});
    MakeRenderer("e", {0, 0, 100.9f});
    TestRenderer& far = MakeRenderer("f", {0, 0, 60});
    far.GetGameObject()->SetLayer(8);
    Culler culler;
    EXPECT_EQ(See(culler, LookFrom(0)), "abef");

    CullingParameters parameters = LookFrom(0);
    parameters.layerFarPlaneOffsets[8] = -42;
    EXPECT_EQ(See(culler, parameters), "abe") << "layer 8 ends at 58";
    parameters.layerFarPlaneOffsets[8] = -40;
    EXPECT_EQ(See(culler, parameters), "abef");
    parameters.cullingMask = 1u << 8;
    EXPECT_EQ(See(culler, parameters), "f");
    parameters.cullingMask = 0;
    EXPECT_EQ(See(culler, parameters), "");
}

TEST_F(CullingTest, VisibilityIsNotifiedForTheFirstAndLastCamera) {
    TestRenderer& renderer = MakeRenderer("a", {0, 0, 10});
    Culler left, right;
    See(left, LookFrom(0));
    See(right, LookFrom(2));
    EXPECT_EQ(TakeJournal(), (Journal{"a appears"}));
    See(left, LookFrom(50));
    EXPECT_EQ(TakeJournal(), Journal());
    EXPECT_TRUE(renderer.IsVisibleInScene());
    right.Flush();
    EXPECT_EQ(TakeJournal(), (Journal{"a disappears"}));

    See(left, LookFrom(0));
    renderer.SetEnabled(false);
    EXPECT_EQ(TakeJournal(), (Journal{"a appears", "a disappears"}));
    EXPECT_EQ(See(left, LookFrom(0)), "");
    renderer.SetEnabled(true);
    EXPECT_FALSE(renderer.IsVisibleInScene());
    EXPECT_EQ(See(left, LookFrom(0)), "a");
}

TEST_F(CullingTest, CallbacksMayChangeTheScene) {
    TestRenderer& first = MakeRenderer("a", {0, 0, 10});
    TestRenderer& second = MakeRenderer("b", {0, 0, 10});
    MakeRenderer("c", {0, 0, 10});
    Culler culler, other;
    first.onBecameVisible = [&] {
        second.SetEnabled(false);
        FindSibling<Transform>(first)->SetPosition({90, 0, 10});
        See(other, LookFrom(0));
        FlushAllCullers();
    };
    testing::internal::CaptureStdout();
    EXPECT_EQ(See(culler, LookFrom(0)), "") << "everything was flushed meanwhile";
    EXPECT_NE(testing::internal::GetCapturedStdout().find("Flushing Culler"), std::string::npos);
    first.onBecameVisible = nullptr;
    EXPECT_EQ(See(culler, LookFrom(0)), "c");
    EXPECT_EQ(See(culler, LookFrom(90)), "a");
}

TEST_F(CullingTest, RenderersOutliveTheirScene) {
    MakeRenderer("a", {0, 0, 10});
    Culler culler;
    EXPECT_EQ(See(culler, LookFrom(0)), "a");
    DestroyObjectNow(&GetScene());
    MakeManager<Orvel::Scene>(kSceneSlot);
    EXPECT_EQ(See(culler, LookFrom(0)), "a");
}

// The stored form of a scene.
class SceneData {
 public:
    void AddCount(int32_t count) { AddInts({count}); }
    void AddBox(const Vector3f& center, const Vector3f& extent, std::initializer_list<int32_t> integers) {
        Append(&center, sizeof center);
        Append(&extent, sizeof extent);
        AddInts(integers);
    }
    void AddInts(std::initializer_list<int32_t> integers) {
        Append(integers.begin(), integers.size() * sizeof(int32_t));
    }
    void ReadInto(Orvel::Scene& scene) { ReadObjectFromVector(scene, m_Bytes); }

 private:
    void Append(const void* data, size_t size) {
        const auto* bytes = static_cast<const uint8_t*>(data);
        m_Bytes.insert(m_Bytes.end(), bytes, bytes + size);
    }
    std::vector<uint8_t> m_Bytes;
};

TEST_F(CullingTest, HiddenCellsAreSkipped) {
    const Vector3f half = {50, 100, 100};
    SceneData data;
    data.AddCount(3);
    data.AddBox({}, {}, {1, 2});
    data.AddBox({-50, 0, 0}, half, {-1, -1});
    data.AddBox({50, 0, 0}, half, {-1, -1});
    // From the left half only the left cell is visible; the right half has no visibility data.
    data.AddCount(3);
    data.AddBox({}, {100, 100, 100}, {1, 2, 0, 0});
    data.AddBox({-50, 0, 0}, half, {-1, -1, 0, 1});
    data.AddBox({50, 0, 0}, half, {-1, -1, 1, 0});
    data.AddCount(1);
    data.AddInts({1});
    MakeRenderer("l", {-3, 0, 10});
    MakeRenderer("m", {0, 0, 10});
    MakeRenderer("r", {3, 0, 10});
    Renderer::ProcessPendingUpdates();
    data.ReadInto(GetScene());

    Culler culler;
    CullingParameters parameters = LookFrom(-1);
    EXPECT_EQ(See(culler, parameters), "mlr");
    parameters.useVisibilityTree = true;
    EXPECT_EQ(See(culler, parameters), "ml");
    parameters.position.x = 1;
    EXPECT_EQ(See(culler, parameters), "mlr");
}

TEST_F(CullingTest, DamagedTreesAreRepaired) {
    SceneData data;
    data.AddCount(2);
    data.AddBox({}, {}, {1, 77});
    data.AddBox({}, {100, 100, 100}, {1, 0});
    data.AddCount(1);
    data.AddBox({}, {100, 100, 100}, {0, -9, 2, 0x7FFFFFFF});
    data.AddCount(1);
    data.AddInts({-5});
    testing::internal::CaptureStdout();
    data.ReadInto(GetScene());
    EXPECT_NE(testing::internal::GetCapturedStdout().find("damaged"), std::string::npos);
    MakeRenderer("a", {0, 0, 10});
    Culler culler;
    CullingParameters parameters = LookFrom(0);
    parameters.useVisibilityTree = true;
    EXPECT_EQ(See(culler, parameters), "a");
}
