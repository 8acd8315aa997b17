#include "Runtime/Camera/LightSelection.h"

#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Camera/Culler.h"
#include "Tests/Camera/SceneFixture.h"

static const TestMessageHandlers s_Handlers(&Light::InitializeClass);

// A box with a side of 2 that cameras see. The scale is part of its matrix, as for a queued mesh.
class BoxRenderer : public BaseRenderer {
 public:
    explicit BoxRenderer(const Vector3f& position = Vector3f::zero, float scale = 1) {
        m_Visible.worldMatrix.SetTranslate(position);
        m_Visible.worldMatrix.Scale(Vector3f::one * scale);
        m_Visible.bounds = {Vector3f::zero, Vector3f::one};
        m_Node.bounds = {position, Vector3f::one * scale};
        m_Node.renderer = this;
        m_Node.visibleNode = &m_Visible;
    }
    void Render(int32_t) override {}
    Matrix4x4f GetWorldMatrix() const override { return m_Visible.worldMatrix; }
    AABB GetWorldAABB() const override { return m_Node.bounds; }
    AABB GetLocalAABB() const override { return m_Visible.bounds; }
    void UpdateTransformInfo(VisibleRenderNode&) const override {}
    uint32_t GetLayer() const override { return 4; }
    bool IsIntermediate() const override { return true; }
    int32_t GetMaterialCount() const override { return 1; }
    PPtr<Material> GetMaterial(int32_t) const override { return {}; }

    // Returns the selected lights with their fades.
    std::vector<SelectedLight> Select() {
        std::vector<SelectedLight> lights(3);  // of other renderers
        m_Block = SelectLightsForRenderer(m_Node, lights);
        EXPECT_EQ(m_Block.firstLight, 3u);
        EXPECT_EQ(m_Block.firstLight + m_Block.lightCount, lights.size());
        lights.erase(lights.begin(), lights.begin() + 3);
        return lights;
    }
    const ColorRGBAf& GetAmbient() const { return m_Block.ambient; }

 private:
    SceneNode m_Node;
    VisibleRenderNode m_Visible;
    LightBlock m_Block;
};

class LightSelectionTest : public SceneTest {
 protected:
    Light& MakeLight(LightType type, float intensity, const Vector3f& position = Vector3f::zero) {
        return Make<Light>(position, [=](Light& light) {
            light.SetType(type);
            light.SetIntensity(intensity);
        });
    }
    Light& MakeSun(float intensity) { return MakeLight(kLightDirectional, intensity); }
};

TEST_F(LightSelectionTest, ImportantLightsComeFirst) {
    Light& always = MakeSun(0.1f);
    always.SetRenderMode(kLightAlwaysPixel);
    Light& last = MakeSun(8);
    last.SetRenderMode(kLightAlwaysVertex);
    Light& red = MakeSun(1);
    red.SetColor({1, 0, 0, 1});
    Light& white = MakeSun(1);
    Light& otherLayer = MakeSun(1);
    otherLayer.SetCullingMask(~(1u << 4));
    MakeSun(1).SetEnabled(false);
    EXPECT_EQ(BoxRenderer().Select(),
              (std::vector<SelectedLight>{{&always, 1}, {&white, 1}, {&red, 1}, {&last, 1}}));
}

// Drivers compile a program for each sequence of kinds, so it does not depend on which is the brightest.
TEST_F(LightSelectionTest, LightsOfOneKindStandTogether) {
    Light& torch = MakeLight(kLightPoint, 4);
    Light& sun = MakeSun(1);
    Light& candle = MakeLight(kLightPoint, 0.1f);
    EXPECT_EQ(BoxRenderer().Select(), (std::vector<SelectedLight>{{&sun, 1}, {&torch, 1}, {&candle, 1}}));
}

// The device has eight units.
TEST_F(LightSelectionTest, SurplusLightsBecomeAmbient) {
    for (int i = 0; i < 10; ++i) MakeSun(1 - 0.1f * static_cast<float>(i));
    BoxRenderer box;
    const std::vector<SelectedLight> lights = box.Select();
    ASSERT_EQ(lights.size(), 8u);
    EXPECT_EQ(lights[6].fade, 1);
    // Half way between the light before and the one after it.
    EXPECT_NEAR(lights[7].fade, 0.5f, 0.01f);
    EXPECT_NEAR(box.GetAmbient().r, 0.3f * (1 - lights[7].fade) + 0.2f + 0.1f, 0.0001f);
}

TEST_F(LightSelectionTest, LightsReachAsFarAsTheirRangeAndCone) {
    const auto reaches = [](const Vector3f& position, float scale = 1) {
        return BoxRenderer(position, scale).Select().size() == 1;
    };
    Light& lamp = MakeLight(kLightPoint, 1);
    lamp.SetRange(5);
    EXPECT_TRUE(reaches({5.9f, 0, 0}));
    EXPECT_FALSE(reaches({6.1f, 0, 0}));
    EXPECT_FALSE(reaches({5, 5, 0})) << "the boxes of both overlap";
    EXPECT_TRUE(reaches({14.9f, 0, 0}, 10));
    EXPECT_FALSE(reaches({14, 14, 0}, 10));
    lamp.SetRange(0);
    EXPECT_FALSE(reaches({0, 0, 0}));

    lamp.SetType(kLightSpot);
    lamp.SetRange(20);
    lamp.SetSpotAngle(30);
    EXPECT_TRUE(reaches({0, 0, 10}));
    EXPECT_FALSE(reaches({0, 0, -10}));
    EXPECT_FALSE(reaches({6, 0, 10}));
    FindSibling<Transform>(lamp)->SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, kPI / 2));
    EXPECT_TRUE(reaches({10, 0, 0}));
    EXPECT_FALSE(reaches({0, 0, 10}));
}

TEST_F(LightSelectionTest, LightFallsOffToItsRange) {
    Light& lamp = MakeLight(kLightPoint, 20);
    EXPECT_EQ(lamp.GetIntensity(), 8) << "the most that there is";
    EXPECT_FLOAT_EQ(LightAttenuatedColor(lamp, {0, 0, 10}).g, 8.0f / 26);
    EXPECT_FLOAT_EQ(LightAttenuatedColor(lamp, {0, 0, 0}).g, 8);
    lamp.SetAttenuate(false);
    EXPECT_FLOAT_EQ(LightAttenuatedColor(lamp, {0, 0, 10}).g, 8);
}
