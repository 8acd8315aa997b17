#include "Runtime/GfxDevice/DeviceLight.h"
#include "Tests/GfxDevice/DeviceTest.h"

namespace {

constexpr ColorRGBA32 kBlack{0, 0, 0, 255}, kWhite{255, 255, 255, 255}, kRed{255, 0, 0, 255},
    kGreen{0, 255, 0, 255};

// World space is left-handed, so the view matrix flips z.
Matrix4x4f MakeView() {
    Matrix4x4f view = Matrix4x4f::identity;
    view.SetScale({1, 1, -1});
    return view;
}

class FixedFunctionTest : public DeviceTest {
 protected:
    void SetUp() override {
        DeviceTest::SetUp();
        device->SetWorldMatrix(MakeView());
        Matrix4x4f projection;
        projection.SetOrtho(-1, 1, -1, 1, -1, 1);
        device->SetProjectionMatrix(projection);
    }
};

TEST_F(FixedFunctionTest, ClearIgnoresTheWriteMasks) {
    device->SetColorMask(kColorWriteRed);
    device->SetDepthState(kDepthWriteOff, kCompareLessEqual);
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 1, 0, 1}, 1);
    EXPECT_EQ(ReadPixel(10, 10), kGreen);
    // The masks are still in force.
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_EQ(ReadPixel(10, 10), (ColorRGBA32{255, 255, 0, 255}));

    device->SetScissorRect({0, 0, 20, 20});
    device->SetScissorEnabled(true);
    device->Clear(kClearColorBuffer, {1, 0, 0, 1}, 1);
    EXPECT_EQ(ReadPixel(19, 19), kRed);
    EXPECT_NE(ReadPixel(20, 19), kRed);
}

TEST_F(FixedFunctionTest, TheScreenStaysOpaque) {
    VBO& quad = MakeQuad(-1, -1, 1, 1);
    device->SetColorMask(kColorWriteAll);
    device->SetColor({0, 1, 0, 0});
    const auto checkAlpha = [&](uint8_t alpha) {
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {1, 0, 0, 0}, 1);
        EXPECT_EQ(ReadPixel(10, 10), (ColorRGBA32{255, 0, 0, alpha}));
        Draw(quad);
        EXPECT_EQ(ReadPixel(10, 10), (ColorRGBA32{0, 255, 0, alpha}));
    };
    checkAlpha(255);
    DrawIntoTexture();
    checkAlpha(0);
    device->SetRenderTarget(nullptr);
    checkAlpha(255);
}

TEST_F(FixedFunctionTest, FrontFacesAreClockwise) {
    VBO& quad = MakeQuad(-1, -1, 1, 1);
    const struct {
        CullMode cullMode;
        bool isMirrored, isUserFlipped, isSeen;
    } cases[] = {{kCullBack, false, false, true},   {kCullBack, true, false, false},
                 {kCullBack, false, true, false},   {kCullBack, true, true, true},
                 {kCullFront, false, false, false}, {kCullOff, true, false, true}};
    for (const auto& c : cases) {
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        device->SetCullMode(c.cullMode);
        device->SetMirrorFlip(c.isMirrored);
        device->SetUserBackfaceFlip(c.isUserFlipped);
        Draw(quad);
        EXPECT_EQ(ReadPixel(5, 5), c.isSeen ? kWhite : kBlack)
            << c.cullMode << c.isMirrored << c.isUserFlipped;
    }
}

TEST_F(FixedFunctionTest, DepthAlphaAndBlendFunctions) {
    const auto drawAt = [&](float z, const ColorRGBAf& color) {
        Matrix4x4f place = Matrix4x4f::identity;
        place.SetTranslate({0, 0, z});
        device->SetWorldMatrix(MakeView() * place);
        device->SetColor(color);
        Draw(MakeQuad(-1, -1, 1, 1));
    };
    // Whether a nearer, an equally far and a farther surface pass.
    const bool passes[9][3] = {{true, true, true},   {false, false, false}, {true, false, false},
                               {false, true, false}, {true, true, false},   {false, false, true},
                               {true, false, true},  {false, true, true},   {true, true, true}};
    for (int32_t index = kCompareDisabled; index <= kCompareAlways; ++index) {
        const auto function = static_cast<CompareFunction>(index);
        for (int order = 0; order < 3; ++order) {
            device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 0.5f);
            device->SetDepthState(kDepthWriteOff, function);
            drawAt(0.5f * (order - 1), {1, 1, 1, 1});
            EXPECT_EQ(ReadPixel(5, 5) == kWhite, passes[function][order]) << function << " " << order;
            // The same comparisons for an alpha of 0, 0.2 and 0.4 with 0.2.
            device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
            device->SetDepthState(kDepthWriteOff, kCompareDisabled);
            device->SetAlphaTest(function, 0.2f);
            drawAt(0, {1, 1, 1, 0.2f * order});
            EXPECT_EQ(ReadPixel(5, 5).r == 255, passes[function][order]) << function << " alpha " << order;
            device->SetAlphaTest(kCompareDisabled, 0);
        }
    }

    // Half of the new colour over the old one, then the sum of both.
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0.2f, 0, 1}, 1);
    device->SetBlendFunc(kBlendSrcAlpha, kBlendOneMinusSrcAlpha);
    drawAt(0, {1, 0, 0, 0.6f});
    EXPECT_EQ(ReadPixel(5, 5).r, 153);
    EXPECT_EQ(ReadPixel(5, 5).g, 20);
    device->SetBlendFunc(kBlendOne, kBlendOne);
    drawAt(0, {0.2f, 0, 0, 1});
    EXPECT_EQ(ReadPixel(5, 5).r, 204);
}

TEST_F(FixedFunctionTest, PolygonOffsetAddsTheBias) {
    VBO& quad = MakeQuad(-1, -1, 1, 1);
    device->SetDepthState(kDepthWriteOn, kCompareLess);
    Draw(quad);
    device->SetColor({1, 0, 0, 1});
    Draw(quad);
    EXPECT_EQ(ReadPixel(5, 5), kWhite);
    device->SetPolygonOffsetBias(0, -1);
    device->SetPolygonOffset(0, 0);
    Draw(quad);
    EXPECT_EQ(ReadPixel(5, 5), kRed);
}

TEST_F(FixedFunctionTest, FogGrowsWithDistance) {
    Matrix4x4f far = Matrix4x4f::identity;
    far.SetTranslate({0, 0, 0.5f});
    device->SetWorldMatrix(MakeView() * far);
    device->EnableFog(kFogLinear, 0, 1, 1, {0, 0, 0, 1});
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_NEAR(ReadPixel(160, 240).r, 128, 1);
    device->DisableFog();
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_EQ(ReadPixel(160, 240), kWhite);
}

class LightingTest : public FixedFunctionTest {
 protected:
    void SetUp() override {
        FixedFunctionTest::SetUp();
        device->SetLighting(true);
        device->SetMaterial({1, 1, 1, 1}, {1, 1, 1, 1}, {0, 0, 0, 1}, {0, 0, 0, 1}, 0);
        device->SetAmbient({0, 0, 0, 1});
        device->SetNormalization(kNormalsUnchanged);
    }
    void SetLight(const Vector4f& position, float brightness = 1) {
        DeviceLight light;
        light.position = position;
        light.diffuse = light.specular = {brightness, brightness, brightness, 1};
        device->SetLight(0, light);
        device->EnableLight(0);
    }
};

TEST_F(LightingTest, HalfBrightLightsAreDoubledByTheShader) {
    UploadPixel(2, {1, 1, 1, 1});
    UseCombiners({{0x02010103, 0x01050004}});
    device->SetTexture(0, 2, kTextureDimension2D);
    device->SetAmbient({0.1f, 0.1f, 0.1f, 1});
    SetLight({0, 0, 1, 0}, 0.25f);
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_NEAR(ReadPixel(5, 5).r, 0.7f * 255, 1);
}

TEST_F(LightingTest, TexturesAndFogSeeAtMostFullLight) {
    constexpr CombinerStage kTexture{0x01010000, 0x01050004}, kLitTexture{0x02010103, 0x01050004};
    UploadPixel(2, {0.2f, 0.2f, 0.2f, 1});
    for (int unit = 0; unit < 4; ++unit) device->SetTexture(unit, 2, kTextureDimension2D);
    device->SetAmbient({0.7f, 0.7f, 0.7f, 1});
    SetLight({0, 0, 1, 0});
    const std::vector<CombinerStage> cases[] = {{kLitTexture}, {kTexture, kLitTexture}};
    for (const auto& stages : cases) {
        UseCombiners(stages, {}, true);
        Draw(MakeQuad(-1, -1, 1, 1));
        EXPECT_NEAR(ReadPixel(5, 5).r, 0.4f * 255, 1) << stages.size();
    }
    UseCombiners({}, {}, true);
    device->EnableFog(kFogLinear, -1, 1, 1, {0, 0, 0, 1});
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_NEAR(ReadPixel(5, 5).r, 128, 1);
}

TEST_F(LightingTest, LightsStayInTheWorldWhileTheCameraMoves) {
    // The light shines to the right and away from the viewer, under whatever angle the camera looks.
    VBO& quad = MakeQuad(-0.5f, -0.5f, 0.5f, 0.5f);
    for (const float sine : {0.0f, 0.6f, -0.6f}) {
        Matrix4x4f turn = Matrix4x4f::identity;
        turn.Get(0, 0) = turn.Get(2, 2) = 0.8f;
        turn.Get(0, 2) = sine;
        turn.Get(2, 0) = -sine;
        if (sine == 0) turn = Matrix4x4f::identity;
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        device->SetWorldMatrix(MakeView() * turn);
        SetLight({0.8f, 0, 0.6f, 0});
        Draw(quad);
        EXPECT_NEAR(ReadPixel(160, 240).r, 0.6f * 255, 1) << sine;
    }
    device->DisableLight(0);
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
    Draw(quad);
    EXPECT_EQ(ReadPixel(160, 240), kBlack);
}

TEST_F(LightingTest, PointLightsFadeAndSpotsHaveACone) {
    DeviceLight light;
    light.position = {0, 0, -1, 1};
    light.diffuse = {1, 1, 1, 1};
    light.quadraticAttenuation = 1;
    device->SetLight(0, light);
    device->EnableLight(0);
    Draw(MakeQuad(-0.01f, -0.01f, 0.01f, 0.01f));
    EXPECT_NEAR(ReadPixel(160, 240).r, 128, 1);

    // 45 degrees to each side reach as far as the light is high.
    light.quadraticAttenuation = 0;
    light.spotDirection = {0, 0, 1};
    light.spotAngle = 90;
    device->SetLight(0, light);
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
    Draw(MakeQuad(0.89f, 0, 0.9f, 0.01f));
    Draw(MakeQuad(-0.9f, 0.6f, -0.89f, 0.61f));
    EXPECT_GT(ReadPixel(303, 241).r, 100);
    EXPECT_EQ(ReadPixel(16, 385), kBlack);
}

TEST_F(LightingTest, VertexColorsBecomeTheMaterial) {
    SetLight({0, 0, 1, 0});
    device->SetColorMaterial(kColorMaterialAmbientAndDiffuse);
    Draw(MakeQuad(-1, -1, 1, 1, &kRed));
    EXPECT_EQ(ReadPixel(5, 5), kRed);
    // Disabling it restores the material's colours, although they were not set again.
    device->SetColorMaterial(kColorMaterialOff);
    device->SetMaterial({1, 1, 1, 1}, {1, 1, 1, 1}, {0, 0, 0, 1}, {0, 0, 0, 1}, 0);
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_EQ(ReadPixel(5, 5), kWhite);
}

}  // namespace
