#include "Tests/GfxDevice/DeviceTest.h"

namespace {

constexpr CombinerStage kTextureAlone{0x01010000, 0x01050004};

class TextureTest : public DeviceTest {
 protected:
    void SetUp() override {
        DeviceTest::SetUp();
        device->SetCullMode(kCullOff);
    }
    ColorRGBA32 DrawAndRead(int x = 160, int y = 240) {
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 0}, 1);
        Draw(MakeQuad(-1, -1, 1, 1));
        return ReadPixel(x, y);
    }
};

TEST_F(TextureTest, CombinerFunctions) {
    DrawIntoTexture();
    const ColorRGBAf texture{0.2f, 0.4f, 0.6f, 0.8f}, constant{0.4f, 0.4f, 0.4f, 0.2f},
        primary{0.6f, 0.8f, 1, 0.6f};
    UploadPixel(2, texture);
    device->SetTexture(0, 2, kTextureDimension2D);
    device->SetColor(primary);
    const struct {
        CombinerCode color, alpha;
        float red, green, resultAlpha;
    } cases[] = {
        {0x01010000, 0x01050004, 0.2f, 0.4f, 0.8f},     // texture, texture alpha
        {0x01050000, 0x01090004, 0.8f, 0.8f, 0.2f},     // texture alpha, one - texture alpha
        {0x02010103, 0x01050103, 0.24f, 0.64f, 0.48f},  // texture * primary, doubled
        {0x01010202, 0x01050206, 0.6f, 0.8f, 1},        // texture + constant
        {0x01010303, 0x01050307, 0.3f, 0.7f, 0.9f},     // texture +- primary
        {0x01030401, 0x01050406, 0.4f, 0.4f, 0.6f},     // primary - texture
        {0x01028601, 0x01068605, 0.36f, 0.4f, 0.32f},   // constant lerp(constant alpha) texture
        {0x01098102, 0x01050000, 0.72f, 0.52f, 0.8f},   // one - texture lerp(texture) constant
        {0x04020000, 0x01050000, 1, 1, 0.8f},           // constant, quadrupled
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.color);
        UseCombiners({{c.color, c.alpha}}, constant);
        const ColorRGBA32 pixel = DrawAndRead();
        EXPECT_NEAR(pixel.r, c.red * 255, 2);
        EXPECT_NEAR(pixel.g, c.green * 255, 2);
        EXPECT_NEAR(pixel.a, c.resultAlpha * 255, 2);
    }
    // The second unit goes on from the first.
    UploadPixel(4, {1, 0.5f, 0, 1});
    device->SetTexture(1, 4, kTextureDimension2D);
    UseCombiners({kTextureAlone, {0x01000101, 0x01000101}});
    EXPECT_NEAR(DrawAndRead().g, 0.2f * 255, 1);
}

TEST_F(TextureTest, RefusesCombinersThatItCannotRun) {
    const auto create = [&](std::vector<CombinerStage> stages) {
        return device->CreateTextureCombiners(stages);
    };
    EXPECT_TRUE(create(std::vector<CombinerStage>(8, kTextureAlone)));
    EXPECT_FALSE(create(std::vector<CombinerStage>(9, kTextureAlone)));
    EXPECT_TRUE(create({{0x01018202, 0x01050004}}));
    EXPECT_FALSE(create({{0x0101A202, 0x01050004}}));
    EXPECT_FALSE(create({{0x01010000, 0x0101E202}}));
    EXPECT_FALSE(create({{0x01010000, 0x01050004, false}}));

    const int32_t textureUnits = gGraphicsCaps.textureUnits;
    gGraphicsCaps.textureUnits = 2;
    const auto withoutLight = create({kTextureAlone, {0x01010000, 0x01050004, false, true}, kTextureAlone});
    ASSERT_TRUE(withoutLight);
    EXPECT_EQ(withoutLight->units[1].stage, 2);
    gGraphicsCaps.textureUnits = textureUnits;
}

TEST_F(TextureTest, EveryFormatReachesTheDevice) {
    DrawIntoTexture();
    UseCombiners({kTextureAlone});
    for (const TextureFormat format :
         {kTextureFormatAlpha8, kTextureFormatARGB4444, kTextureFormatRGB24, kTextureFormatRGBA32,
          kTextureFormatARGB32, kTextureFormatRGBAFloat, kTextureFormatRGB565, kTextureFormatBGR24,
          kTextureFormatLuminanceAlpha16}) {
        SCOPED_TRACE(format);
        // An odd width exposes wrong row alignment.
        Image image(3, 2, format);
        for (int i = 0; i < 6; ++i) SetImagePixel(image, i % 3, i / 3, {1, 1, 1, 1});
        SetImagePixel(image, 2, 0, {0, 0, 0, 0});
        device->UploadTexture(2, {image});
        device->SetTextureSampling(2, {kFilterPoint, kTextureWrapClamp, 1, false});
        device->SetTexture(0, 2, kTextureDimension2D);
        const auto shows = [&](const ColorRGBA32& pixel) {
            return format == kTextureFormatAlpha8 ? pixel.a : pixel.r;
        };
        EXPECT_EQ(shows(DrawAndRead(300, 50)), 0);
        EXPECT_EQ(shows(DrawAndRead(160, 50)), 255);
        EXPECT_EQ(shows(DrawAndRead(20, 400)), 255);
    }
}

TEST_F(TextureTest, SmallTexturesUseTheirMipLevelsAndBias) {
    UseCombiners({kTextureAlone});
    const Image levels[] = {Image(2, 2, kTextureFormatRGB24), Image(1, 1, kTextureFormatRGB24)};
    for (int i = 0; i < 4; ++i) SetImagePixel(levels[0], i % 2, i / 2, {1, 0, 0, 1});
    SetImagePixel(levels[1], 0, 0, {0, 1, 0, 1});
    device->UploadTexture(2, {levels[0], levels[1]});
    device->SetTextureSampling(2, {kFilterBilinear, kTextureWrapRepeat, 1, true});
    device->SetTexture(0, 2, kTextureDimension2D);
    EXPECT_EQ(DrawAndRead().r, 255);
    device->SetTextureLODBias(0, 20);
    EXPECT_EQ(DrawAndRead().g, 255);
    device->SetTextureLODBias(0, 0);
}

TEST_F(TextureTest, CoordinatesAreMadeFromPositions) {
    Image image(2, 1, kTextureFormatRGB24);
    SetImagePixel(image, 1, 0, {1, 1, 1, 1});
    device->UploadTexture(2, {image});
    device->SetTextureSampling(2, {kFilterPoint, kTextureWrapClamp, 1, false});
    device->SetTexture(0, 2, kTextureDimension2D);
    UseCombiners({kTextureAlone});
    // Moved to the right by 0.5: its own middle, or that of the eye's space, is where the texture changes.
    Matrix4x4f world = Matrix4x4f::identity, half = Matrix4x4f::identity;
    world.SetTranslate({0.5f, 0, 0});
    half.SetTranslate({0.5f, 0, 0});
    device->SetWorldMatrix(world);
    const struct {
        TexGenMode mode;
        int32_t edge;
    } cases[] = {{kTexGenObjectLinear, 240}, {kTexGenEyeLinear, 160}};
    for (const auto& c : cases) {
        device->SetTextureMatrix(0, c.mode, false, half);
        EXPECT_EQ(DrawAndRead(c.edge - 3, 240).r, 0) << c.mode;
        EXPECT_EQ(DrawAndRead(c.edge + 3, 240).r, 255) << c.mode;
    }
    // Normals of a flat surface all show the middle of a ball's picture, which the matrix moves.
    for (const float offset : {-0.1f, 0.1f}) {
        half.SetTranslate({offset, 0, 0});
        device->SetTextureMatrix(0, kTexGenSphereMap, false, half);
        EXPECT_EQ(DrawAndRead(100, 240).r, offset < 0 ? 0 : 255);
    }
}

TEST_F(TextureTest, RenderTexturesAreUprightInEveryOrientation) {
    for (const int orientation : {1, 3}) {
        Platform::SetOrientation(Platform::Orientation(orientation));
        RenderSurface surface;
        ASSERT_TRUE(device->CreateRenderSurface(6, 64, 32, kDepth16Bits, surface));
        device->SetTextureSampling(6, {kFilterPoint, kTextureWrapClamp, 1, false});
        device->SetRenderTarget(&surface);
        EXPECT_EQ(device->GetViewport(), (RectInt{0, 0, 64, 32}));
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 1, 1}, 1);
        UseCombiners({});
        Draw(MakeQuad(0, 0, 1, 1));
        EXPECT_EQ(ReadPixel(40, 20).r, 255);
        EXPECT_EQ(ReadPixel(20, 20).r, 0);
        device->SetRenderTarget(nullptr);
        EXPECT_EQ(device->GetViewport(), (RectInt{0, 0, 320, 480}));

        // The upper right quarter of the picture as the player sees it.
        device->SetTexture(0, 6, kTextureDimensionRectangle);
        UseCombiners({kTextureAlone});
        const int width = orientation == 1 ? 320 : 480, height = 800 - width;
        EXPECT_EQ(DrawAndRead(width - 10, height - 10).r, 255);
        EXPECT_EQ(DrawAndRead(10, height - 10).r, 0);
        device->DestroyRenderSurface(surface);
        device->DeleteTexture(6);
    }
}

TEST_F(TextureTest, RenderTexturesTellDistantThingsApart) {
    DrawIntoTexture();
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 1, 1}, 1);
    UseCombiners({});
    VBO& quad = MakeQuad(-1, -1, 1, 1);
    // A depth buffer of 16 bits cannot tell these distances apart.
    for (const float distance : {0.2f, 0.20001f}) {
        Matrix4x4f place;
        place.SetTranslate({0, 0, distance});
        device->SetWorldMatrix(place);
        device->SetColor({1, distance == 0.2f ? 1.0f : 0.0f, 1, 1});
        Draw(quad);
    }
    EXPECT_EQ(ReadPixel(160, 240).g, 255) << "the farther quad is hidden";
}

TEST_F(TextureTest, TheScreenIsReadAsThePlayerSeesIt) {
    for (const int orientation : {1, 2, 3, 4}) {
        SCOPED_TRACE(orientation);
        Platform::SetOrientation(Platform::Orientation(orientation));
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        const int width = orientation < 3 ? 320 : 480, height = 800 - width;
        // One point in the lower left corner of the picture, 20 points wide and 10 high.
        Draw(MakeQuad(-1, -1, -1 + 40.0f / width, -1 + 20.0f / height));
        EXPECT_EQ(ReadPixel(19, 9).r, 255);
        EXPECT_EQ(ReadPixel(20, 9).r, 0);
        EXPECT_EQ(ReadPixel(19, 10).r, 0);
        const Platform::Picture seen = Platform::TakePicture();
        ASSERT_EQ(seen.size.width, width);
        std::vector<uint8_t> read(seen.pixels.size());
        ASSERT_TRUE(device->ReadPixelsRGBA(0, 0, width, height, read.data()));
        EXPECT_EQ(read, seen.pixels);
    }
    // Pixels outside the screen are left unchanged.
    uint8_t pixels[8] = {1, 2, 3, 4, 5, 6, 7, 8};
    device->ReadPixelsRGBA(479, 0, 2, 1, pixels);
    EXPECT_EQ(pixels[0], 0);
    EXPECT_EQ(pixels[4], 5);
}

}  // namespace
