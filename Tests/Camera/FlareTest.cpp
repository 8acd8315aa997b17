#include "Runtime/Camera/RenderLayers/Flare.h"

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Camera/RenderLayers/FlareLayer.h"
#include "Runtime/Camera/RenderLayers/FlareManager.h"
#include "Runtime/Camera/RenderLayers/LensFlare.h"
#include "Runtime/Dynamics/BoxCollider.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Tests/Camera/SceneFixture.h"

TEST(FlareImages, RectsFollowTheTextureLayout) {
    // Half a texel of a texture of 64 x 32.
    constexpr Vector2f kInset{1 / 128.0f, 1 / 64.0f};
    const struct {
        int32_t layout;
        uint32_t image;
        float left, top, right, bottom;  // in texels
    } cases[] = {
        {0, 0, 0.5f, 0.5f, 63.5f, 15.5f},   {0, 1, 0.5f, 16.5f, 31.5f, 23.5f},
        {0, 4, 32.5f, 24.5f, 63.5f, 31.5f}, {1, 0, 0, 0, 63.5f, 15.5f},
        {1, 1, 0, 16, 31.5f, 23.5f},        {1, 2, 0, 24, 31.5f, 31.5f},
        {1, 3, 32.5f, 16.5f, 47.5f, 19.5f}, {1, 10, 48.5f, 28.5f, 63.5f, 31.5f},
        {2, 0, 0.5f, 0.5f, 63.5f, 31.5f},   {3, 3, 32.5f, 16.5f, 63.5f, 31.5f},
        {5, 6, 32.5f, 8.5f, 47.5f, 15.5f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE("layout " + std::to_string(c.layout) + ", image " + std::to_string(c.image));
        const Rectf rect = Flare::GetImageRect(static_cast<FlareTextureLayout>(c.layout), c.image, kInset);
        EXPECT_NEAR(rect.x * 64, c.left, 1e-4f);
        EXPECT_NEAR(rect.y * 32, c.top, 1e-4f);
        EXPECT_NEAR((rect.x + rect.width) * 64, c.right, 1e-4f);
        EXPECT_NEAR((rect.y + rect.height) * 32, c.bottom, 1e-4f);
    }
}

constexpr int32_t kTransparentFXLayer = 1;

static const TestMessageHandlers s_Handlers([] { Collider::InitializeClass(); });

// A camera that looks along +z and shows flares, ten times a second.
class FlareTest : public SceneTest {
 protected:
    void SetUp() override {
        SceneTest::SetUp();
        MakeManager<PhysicsManager>(kPhysicsManagerSlot);
        m_Camera = &MakeFlareCamera();
    }

    Camera& MakeFlareCamera() {
        Camera& camera = Make<Camera>();
        camera.GetGameObject()->AttachComponent(*NewObject<FlareLayer>());
        return camera;
    }
    LensFlare& MakeFlare(const Vector3f& position, float brightness = 1) {
        return Make<LensFlare>(position, [=](LensFlare& flare) { flare.SetBrightness(brightness); });
    }
    void MakeWall(const Vector3f& position, int32_t layer) {
        Make<BoxCollider>(position).GetGameObject()->SetLayer(layer);
    }
    static std::vector<FlareManager::VisibleFlare> ShowFrame(const Camera& camera) {
        GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + 0.1);
        GetFlareManager().UpdateVisibility(camera);
        return GetFlareManager().GetVisibleFlares(camera);
    }
    // Renders a frame and returns the visibility of the only flare.
    float ShowFrame() {
        const auto flares = ShowFrame(*m_Camera);
        return flares.empty() ? 0 : flares[0].visibility;
    }

    Camera* m_Camera;
};

TEST_F(FlareTest, FadeInQuicklyAndOutSlowly) {
    MakeFlare({0, 0, 10});
    MakeWall({0, 0, 5}, kTransparentFXLayer);
    Make<BoxCollider>({0, 0, 5}).SetIsTrigger(true);
    for (float expected : {0.3f, 0.6f, 0.9f, 1.0f, 1.0f}) EXPECT_FLOAT_EQ(ShowFrame(), expected);
    MakeWall({0, 0, 5}, 0);
    for (float expected : {0.85f, 0.7f, 0.55f, 0.4f, 0.25f, 0.1f, 0.0f, 0.0f})
        EXPECT_NEAR(ShowFrame(), expected, 1e-5f);
}

TEST_F(FlareTest, AreVisibleWhileTheirSourceIs) {
    m_Camera->SetFar(100);
    const struct {
        const char* what;
        Vector3f position;
        bool isDirectional;
        int32_t layer;
        bool isSeen;
    } cases[] = {
        {"lamp ahead", {1, 2, 50}, false, 0, true},
        {"lamp behind the far plane", {1, 2, 101}, false, 0, false},
        {"lamp beside the view", {50, 0, 20}, false, 0, false},
        {"lamp on a layer without flares", {1, 2, 50}, false, kTransparentFXLayer, false},
        {"lamp where the camera is", {0, 0, 0}, false, 0, false},
        {"sun ahead", {0, -0.28f, -0.96f}, true, 0, true},
        {"sun beside the view", {-0.96f, 0, -0.28f}, true, 0, false},
    };
    FlareManager& manager = GetFlareManager();
    for (const auto& c : cases) {
        const int32_t handle = manager.AddFlare();
        FlareSource source;
        source.position = c.position;
        source.isDirectional = c.isDirectional;
        source.layerMask = 1u << c.layer;
        manager.UpdateFlare(handle, source);
        EXPECT_EQ(ShowFrame() > 0, c.isSeen) << c.what;
        manager.RemoveFlare(handle);
    }
}

TEST_F(FlareTest, VisibilityIsPerCamera) {
    LensFlare& first = MakeFlare({0, 0, 10}, 1);
    ShowFrame(*m_Camera);
    MakeFlare({0, 1, 10}, 2);
    ShowFrame(*m_Camera);
    MakeFlare({1, 0, 10}, 3);
    const Camera& late = MakeFlareCamera();
    const auto expectFlares = [&](const Camera& camera, const std::map<float, float>& expected) {
        std::map<float, float> visibilities;
        for (const auto& flare : ShowFrame(camera)) visibilities[flare.source.brightness] = flare.visibility;
        EXPECT_EQ(visibilities.size(), expected.size());
        for (const auto& [brightness, visibility] : expected)
            EXPECT_FLOAT_EQ(visibilities[brightness], visibility) << "the flare of brightness " << brightness;
    };
    expectFlares(*m_Camera, {{1, 0.9f}, {2, 0.6f}, {3, 0.3f}});
    first.SetEnabled(false);
    expectFlares(*m_Camera, {{2, 0.9f}, {3, 0.6f}});
    expectFlares(late, {{2, 0.3f}, {3, 0.3f}});
    first.SetEnabled(true);
    expectFlares(*m_Camera, {{1, 0.3f}, {2, 1}, {3, 0.9f}});

    // A re-enabled layer starts with invisible flares. Without a layer there are none.
    FlareLayer& layer = *FindSibling<FlareLayer>(*m_Camera);
    layer.SetEnabled(false);
    expectFlares(*m_Camera, {});
    layer.SetEnabled(true);
    expectFlares(*m_Camera, {{1, 0.3f}, {2, 0.3f}, {3, 0.3f}});
}

TEST_F(FlareTest, TakeANewColorAtOnce) {
    LensFlare& flare = MakeFlare({0, 0, 10});
    flare.SetColor({1, 0, 0, 0});
    EXPECT_EQ(ShowFrame(*m_Camera).at(0).source.color, (ColorRGBAf{1, 0, 0, 0}));
}
