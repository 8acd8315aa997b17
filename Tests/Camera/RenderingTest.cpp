#include <functional>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Camera/ImageFilters.h"
#include "Runtime/Camera/LightmapSettings.h"
#include "Runtime/Camera/Scene.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Tests/Camera/SceneFixture.h"

static const MessageIdentifier kOnPreCull("OnPreCull", kScriptMessage);
static const MessageIdentifier kOnPreRender("OnPreRender", kScriptMessage);

// A stand-in for a script on the camera's game object.
class CameraScript : public Component {
    ENGINE_CLASS(CameraScript, Component, 152)
    using Component::Component;
    void OnPreCull() {
        if (onPreCull) onPreCull();
    }
    void OnPreRender() {
        if (onPreRender) onPreRender();
    }
    std::function<void()> onPreCull, onPreRender;
};
IMPLEMENT_ENGINE_CLASS(CameraScript)
static const TestMessageHandlers s_Handlers([] {
    AddMessageHandler<CameraScript, &CameraScript::OnPreCull>(kOnPreCull);
    AddMessageHandler<CameraScript, &CameraScript::OnPreRender>(kOnPreRender);
});

static void PrintTo(const ColorRGBA32& color, std::ostream* stream) {
    *stream << "(" << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ")";
}

static constexpr ColorRGBA32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255},
    kBlack{0, 0, 0, 255};

static ColorRGBA32 ReadPixel(int32_t x, int32_t y) {
    ColorRGBA32 pixel;
    EXPECT_TRUE(gGfxDevice->ReadPixelsRGBA(x, y, 1, 1, &pixel.r));
    return pixel;
}

// Cameras that fill their parts of a real screen with a colour.
class RenderingTest : public SceneTest {
 protected:
    static void SetUpTestSuite() {
        SceneTest::SetUpTestSuite();
        ASSERT_TRUE(Platform::OpenWindow());
        ASSERT_TRUE(Platform::CreateSurface());
        FillGraphicsCaps(gGraphicsCaps);
        gGfxDevice = new GfxDeviceGLES(Platform::kSurfaceWidth, Platform::kSurfaceHeight);
        InitializeLumishade();
        InitializeBuiltinTextures();
    }
    static void TearDownTestSuite() {
        delete std::exchange(gGfxDevice, nullptr);
        Platform::DestroySurface();
        Platform::CloseWindow();
    }
    void SetUp() override {
        SceneTest::SetUp();
        MakeManager<Scene>(kSceneSlot);
        MakeManager<LightmapSettings>(kLightmapSettingsSlot);
        MakeManager<QualitySettings>(kQualitySettingsSlot);
        GetRenderManager().SetWindowRects({0, 0, 320, 480});
    }

    Camera& MakeCamera(const ColorRGBA32& color, float depth = 0, const Rectf& rect = {0, 0, 1, 1}) {
        return Make<Camera>(Vector3f::zero, [&](Camera& camera) {
            camera.SetBackgroundColor(ColorRGBAf::FromColorRGBA32(color));
            camera.SetDepth(depth);
            camera.SetNormalizedViewportRect(rect);
        });
    }
    static CameraScript& AddScript(Camera& camera) {
        CameraScript* script = NewObject<CameraScript>();
        camera.GetGameObject()->AttachComponent(*script);
        return *script;
    }
};

// Paints the next of red, green and blue over what it reads.
class ColorFilter : public ImageFilter {
 public:
    explicit ColorFilter(int32_t sortIndex = 0) : m_SortIndex(sortIndex) {}
    void RenderImage(RenderTexture* source, RenderTexture* destination) override {
        RenderTexture::SetActive(source);
        const ColorRGBAf color = ColorRGBAf::FromColorRGBA32(ReadPixel(0, 0));
        RenderTexture::SetActive(destination);
        gGfxDevice->Clear(kClearColorBuffer, {color.b, color.r, color.g, 1}, 1);
        if (onRender) onRender();
    }
    int32_t GetSortIndex() override { return m_SortIndex; }
    std::function<void()> onRender;

 private:
    int32_t m_SortIndex;
};

TEST_F(RenderingTest, ImageFiltersAreChainedToTheScreen) {
    Camera& camera = MakeCamera(kRed);
    ColorFilter filters[4];
    for (const ColorRGBA32& expected : {kGreen, kBlue, kRed, kGreen}) {
        camera.GetImageFilters().AddFilter(filters[camera.GetImageFilters().GetFilters().size()]);
        GetRenderManager().RenderCameras();
        EXPECT_EQ(ReadPixel(5, 470), expected) << camera.GetImageFilters().GetFilters().size() << " filters";
    }
    // A filter removed while the chain runs is gone from the next frame on.
    filters[0].onRender = [&] { camera.GetImageFilters().RemoveFilter(filters[3]); };
    GetRenderManager().RenderCameras();
    EXPECT_EQ(ReadPixel(5, 5), kRed);
    EXPECT_EQ(camera.GetImageFilters().GetFilters().size(), 3u);
}

TEST_F(RenderingTest, ImageFiltersAreSorted) {
    CameraImageFilterChain chain;
    ColorFilter first(5), second(1), third(5);
    for (ColorFilter* filter : {&first, &second, &third}) chain.AddFilter(*filter);
    EXPECT_EQ(chain.GetFilters(), (std::vector<ImageFilter*>{&second, &first, &third}));
}

// A grab pass makes the camera render into a texture, which still has to reach the screen.
TEST_F(RenderingTest, ImageCopyRequestAddsTheCopyFilter) {
    GetRenderBufferManager().RequestCameraImageCopy(true);
    Camera& camera = MakeCamera(kGreen, 0, {0.25f, 0.25f, 0.5f, 0.5f});
    gGfxDevice->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 1, 1}, 1);
    GetRenderManager().RenderCameras();
    EXPECT_EQ(camera.GetImageFilters().GetFilters().size(), 1u);
    EXPECT_EQ(ReadPixel(82, 122), kGreen);
    EXPECT_EQ(ReadPixel(237, 357), kGreen);
    EXPECT_EQ(ReadPixel(78, 122), kBlack) << "what no camera covers";
    GetRenderBufferManager().RequestCameraImageCopy(false);
    GetRenderManager().RenderCameras();
    EXPECT_TRUE(camera.GetImageFilters().GetFilters().empty());
}

TEST_F(RenderingTest, ManualRenderRestoresTheRenderState) {
    Camera& screen = MakeCamera(kRed, 0, {0, 0, 0.5f, 1});
    ColorFilter filter;
    screen.GetImageFilters().AddFilter(filter);
    RenderTexture* texture = NewObject<RenderTexture>();
    Camera& mirror = MakeCamera(kBlue);
    mirror.SetTargetTexture(texture);
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), std::vector<Camera*>{&screen});
    AddScript(screen).onPreRender = [&] {
        const RectInt viewport = gGfxDevice->GetViewport();
        RenderTexture* target = RenderTexture::GetActive();
        mirror.Render(false, nullptr, "");
        EXPECT_EQ(GetRenderManager().GetCurrentCamera(), &screen);
        EXPECT_EQ(gGfxDevice->GetViewport(), viewport);
        EXPECT_EQ(RenderTexture::GetActive(), target);
        EXPECT_EQ(gGfxDevice->GetProjectionMatrix(), screen.GetProjectionMatrix());
        // This would recurse without end.
        screen.Render(false, nullptr, "");
    };
    GetRenderManager().RenderCameras();
    EXPECT_EQ(ReadPixel(5, 5), kGreen);
    RenderTexture::SetActive(texture);
    EXPECT_EQ(ReadPixel(5, 5), kBlue);
    RenderTexture::SetActive(nullptr);
    DestroyObjectNow(texture);
}

TEST_F(RenderingTest, ScriptsMaySwitchAndDestroyCamerasWhileTheyDraw) {
    Camera& first = MakeCamera(kRed);
    Camera& second = MakeCamera(kGreen, 1);
    Camera& third = MakeCamera(kBlue, 2);
    AddScript(first).onPreRender = [&] { first.SetDepth(5); };
    AddScript(third).onPreCull = [&] { third.SetEnabled(false); };
    GetRenderManager().RenderCameras();
    EXPECT_EQ(ReadPixel(5, 5), kGreen) << "the third was switched off before it drew";
    EXPECT_EQ(GetRenderManager().GetScreenCameras(), (std::vector<Camera*>{&second, &first}));

    for (const bool beforeCulling : {true, false}) {
        const DestructionScope scope;
        Camera& doomed = MakeCamera(kBlue, 7);
        CameraScript& script = AddScript(doomed);
        (beforeCulling ? script.onPreCull : script.onPreRender) = [&] { DestroyObjectNow(&doomed); };
        GetRenderManager().RenderCameras();
        EXPECT_EQ(GetRenderManager().GetScreenCameras().size(), 2u);
        EXPECT_EQ(ReadPixel(5, 5), kRed);
    }
}
