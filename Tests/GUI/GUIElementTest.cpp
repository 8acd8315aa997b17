#include <cmath>

#include "Runtime/Camera/RenderLayers/GUILayer.h"
#include "Runtime/GUI/GUIText.h"
#include "Runtime/GUI/GUITexture.h"
#include "Tests/Camera/SceneFixture.h"
#include "Tests/GUI/TestFont.h"

// On a screen of 480 x 320.
class GUIElementTest : public SceneTest {
 protected:
    void SetUp() override {
        SceneTest::SetUp();
        m_Font = &MakeTestFont();
    }
    void TearDown() override {
        SceneTest::TearDown();
        ApplyGUIElementChanges();
        DestroyObjectNow(m_Font);
    }

    GUITexture& MakeTexture(const Vector3f& position, const Rectf& inset, uint32_t layer = 0) {
        GUITexture& texture = Make<GUITexture>(position);
        FindSibling<Transform>(texture)->SetLocalScale({0, 0, 1});
        texture.SetPixelInset(inset);
        texture.GetGameObject()->SetLayer(layer);
        texture.GetGameObject()->BecomeActive();
        return texture;
    }
    GUIText& MakeText(const Vector3f& position, const char* words) {
        GUIText& text = Make<GUIText>(position);
        text.SetFont(m_Font);
        text.SetText(words);
        return text;
    }
    // A camera that covers a part of the screen, with its layer.
    GUILayer& MakeLayer(const Rectf& part) {
        Camera& camera = Make<Camera>();
        camera.SetNormalizedViewportRect(part);
        GUILayer* layer = NewObject<GUILayer>();
        camera.GetGameObject()->AttachComponent(*layer);
        return *layer;
    }

 private:
    Font* m_Font = nullptr;
};

TEST_F(GUIElementTest, ElementsCoverPixelsOfTheScreen) {
    GUITexture& texture = MakeTexture({0.5f, 0.5f, 0}, {-32, -32, 64, 64});
    EXPECT_EQ(texture.GetScreenRect(nullptr), (Rectf{208, 128, 64, 64}));
    FindSibling<Transform>(texture)->SetLocalScale({0.5f, 1, 1});
    EXPECT_EQ(texture.GetScreenRect(nullptr), (Rectf{88, -32, 304, 384}));

    GUIText& text = MakeText({0.5f, 0.5f, 0}, "ab");
    text.anchor = kLowerCenter;
    text.pixelOffset = {10.4f, 0};
    const Rectf rect = text.GetScreenRect(nullptr);
    EXPECT_EQ(rect, (Rectf{240, 160, 20, 12.4f}));
    EXPECT_TRUE(text.HitTest({240, 160}, nullptr));
    EXPECT_FALSE(text.HitTest({260, 160}, nullptr));
    text.SetText("");
    EXPECT_EQ(text.GetScreenRect(nullptr), Rectf());
}

TEST_F(GUIElementTest, TheFrontElementIsHit) {
    const GUILayer& layer = MakeLayer({0, 0, 1, 1});
    const GUITexture& back = MakeTexture({0, 0, 0}, {0, 0, 100, 100});
    const GUITexture& lost = MakeTexture({0, 0, NAN}, {200, 0, 100, 100});
    const GUITexture& front = MakeTexture({0, 0, 1}, {50, 0, 100, 100});
    MakeTexture({0, 0, 2}, {0, 0, 100, 100}, 2);
    EXPECT_EQ(layer.HitTest({10, 10}), nullptr) << "before anything was drawn";
    ApplyGUIElementChanges();
    EXPECT_EQ(layer.HitTest({10, 10}), &back);
    EXPECT_EQ(layer.HitTest({60, 10}), &front);
    EXPECT_EQ(layer.HitTest({210, 10}), &lost);
    EXPECT_EQ(layer.HitTest({10, 100}), nullptr);
    FindSibling<Camera>(layer)->SetCullingMask(~1u);
    EXPECT_EQ(layer.HitTest({10, 10}), nullptr);
}

TEST_F(GUIElementTest, TheTextOfAButtonIsInFrontOfItsPicture) {
    const GUILayer& layer = MakeLayer({0, 0, 1, 1});
    for (const bool isTextOlder : {false, true}) {
        GUITexture* picture = isTextOlder ? nullptr : NewObject<GUITexture>();
        GUIText& text = MakeText({0, 0.5f, 0}, "ab");
        FindSibling<Transform>(text)->SetLocalScale({0, 0, 1});
        const GUITexture& between = MakeTexture({0.5f, 0.5f, 0}, {0, -50, 100, 100});
        if (isTextOlder) picture = NewObject<GUITexture>();
        picture->SetPixelInset({0, -50, 100, 100});
        text.GetGameObject()->AttachComponent(*picture);
        text.GetGameObject()->BecomeActive();
        ApplyGUIElementChanges();
        EXPECT_EQ(layer.HitTest({5, 155}), &text) << isTextOlder;
        EXPECT_EQ(layer.HitTest({5, 130}), picture);
        EXPECT_EQ(layer.HitTest({250, 130}), &between);
    }
}

TEST_F(GUIElementTest, ElementsAreHitWhereACameraShowsThem) {
    const GUILayer& layer = MakeLayer({0.5f, 0, 0.5f, 1});
    const GUITexture& texture = MakeTexture({0.5f, 0.5f, 0}, {-10, -10, 20, 20});
    ApplyGUIElementChanges();
    EXPECT_EQ(layer.HitTest({360, 160}), &texture);
    EXPECT_EQ(layer.HitTest({369, 160}), &texture);
    EXPECT_EQ(layer.HitTest({371, 160}), nullptr);
    EXPECT_EQ(layer.HitTest({239, 160}), nullptr);
    EXPECT_EQ(layer.HitTest({480, 160}), nullptr);

    GUIText& text = MakeText({0.5f, 1, 0}, "ab");
    text.GetGameObject()->BecomeActive();
    ApplyGUIElementChanges();
    EXPECT_EQ(layer.HitTest({361, 310}), &text);
    EXPECT_EQ(layer.HitTest({379, 310}), &text);
    EXPECT_EQ(layer.HitTest({359, 310}), nullptr);
}
