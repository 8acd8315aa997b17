#include <cstring>
#include <random>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Graphics/TextureAtlas.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GfxDevice/DeviceTest.h"

namespace {

constexpr ColorRGBA32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};

class TextureObjectTest : public DeviceTest {
 protected:
    struct Engine : EngineTest {
        using EngineTest::SetUpTestSuite;
    };
    static void SetUpTestSuite() {
        Engine::SetUpTestSuite();
        DeviceTest::SetUpTestSuite();
    }
    void SetUp() override {
        DeviceTest::SetUp();
        gGfxDevice = device.get();
        UseCombiners({{0x01010000, 0x01050004}});
    }
    void TearDown() override {
        for (const InstanceID texture : m_Textures)
            if (Object* object = InstanceIDToObject(texture)) DestroyObjectNow(object);
        gGfxDevice = nullptr;
        DeviceTest::TearDown();
    }
    template <class T = Texture2D>
    T& Make() {
        T* texture = NewObject<T>();
        m_Textures.push_back(texture->GetInstanceID());
        return *texture;
    }
    // The lower half red, the upper half green.
    Texture2D& MakeHalves(int32_t width, int32_t height, TextureFormat format, bool hasMipMap) {
        Texture2D& texture = Make();
        EXPECT_TRUE(texture.Initialize(width, height, format, hasMipMap));
        for (int32_t y = 0; y < height; ++y)
            for (int32_t x = 0; x < width; ++x)
                texture.SetPixel(0, x, y, y < height / 2 ? ColorRGBAf{1, 0, 0, 1} : ColorRGBAf{0, 1, 0, 1});
        texture.SetFilterMode(kFilterPoint);
        texture.Apply(true);
        return texture;
    }
    void Show(const Texture& texture) {
        device->SetTexture(0, texture.GetGLTextureName(), texture.GetDimension());
        Draw(MakeQuad(-1, -1, 1, 1));
    }

 private:
    std::vector<InstanceID> m_Textures;
};

TEST_F(TextureObjectTest, PixelsReachTheScreenAndAreReadBack) {
    Texture2D& texture = MakeHalves(4, 4, kTextureFormatARGB32, true);
    EXPECT_EQ(texture.GetMipLevelCount(), 3);
    Show(texture);
    EXPECT_EQ(ReadPixel(100, 100), kRed);
    EXPECT_EQ(ReadPixel(100, 400), kGreen);

    // Two rows from below the middle of the screen and two from above, half of them beside the texture.
    Texture2D& copy = Make();
    copy.Initialize(4, 4, kTextureFormatRGB24, false);
    copy.ReadPixels(0, {10, 238, 4, 4}, 2, 0, true);
    EXPECT_EQ(copy.GetPixel(0, 1, 1), (ColorRGBAf{0, 0, 0, 1}));
    EXPECT_EQ(copy.GetPixel(0, 2, 1), (ColorRGBAf{1, 0, 0, 1}));
    EXPECT_EQ(copy.GetPixel(0, 3, 2), (ColorRGBAf{0, 1, 0, 1}));

    const std::vector<uint8_t> file = copy.EncodeToPNG();
    ASSERT_TRUE(texture.LoadImage(file.data(), file.size()));
    EXPECT_EQ(texture.GetFormat(), kTextureFormatRGB24);
    EXPECT_EQ(texture.GetPixel(0, 3, 2).g, 1);
    EXPECT_FALSE(texture.LoadImage("nonsense", 8));
    EXPECT_EQ(texture.GetDataWidth(), 8);
    EXPECT_EQ(texture.GetFormat(), kTextureFormatRGB24);
}

TEST_F(TextureObjectTest, PixelRectangles) {
    Texture2D& texture = MakeHalves(4, 2, kTextureFormatARGB32, true);
    std::vector<ColorRGBAf> colors;
    ASSERT_TRUE(texture.GetPixels({1, 0, 2, 2}, colors, 0));
    ASSERT_EQ(colors.size(), 4u);
    EXPECT_EQ(colors[3], (ColorRGBAf{0, 1, 0, 1}));
    ASSERT_TRUE(texture.GetPixels({1, 0, 1, 1}, colors, 1));
    EXPECT_NEAR(colors[0].r, 0.5f, 0.01f);
    EXPECT_TRUE(texture.SetPixels({0, 1, 1, 1}, {{0, 0, 1, 1}}, 0));
    EXPECT_EQ(texture.GetPixel(0, 0, 1).b, 1);
    EXPECT_FALSE(texture.SetPixels({0, 0, 2, 2}, colors, 0));
    for (const RectInt& outside : {RectInt{3, 0, 2, 1}, RectInt{-1, 0, 1, 1}, RectInt{0, 0, 1, -1},
                                   RectInt{2147483647, 0, 2147483647, 1}})
        EXPECT_FALSE(texture.GetPixels(outside, colors, 0));
    EXPECT_FALSE(texture.GetPixels({0, 0, 1, 1}, colors, 3));

    // Positions beyond the edges follow the wrap mode.
    EXPECT_EQ(texture.GetPixel(0, 4, -1).b, 1);
    texture.SetWrapMode(kTextureWrapClamp);
    EXPECT_EQ(texture.GetPixel(0, 4, -1).r, 1);

    EXPECT_FALSE(texture.Resize(8, 8, kTextureFormatDXT1, false));
    EXPECT_FALSE(texture.Resize(0, 8, kTextureFormatRGB24, false));
    EXPECT_EQ(texture.GetDataWidth(), 4);
    EXPECT_TRUE(texture.Resize(8, 8, kTextureFormatRGB24, false));
}

TEST_F(TextureObjectTest, DataFilesKeepCompressedTextures) {
    // One block of pure blue.
    Texture2D& texture = Make();
    texture.Initialize(4, 4, kTextureFormatDXT1, false);
    std::vector<uint8_t> stored;
    WriteObjectToVector(texture, stored);
    const uint16_t blue[] = {0x001F, 0};
    std::memcpy(stored.data() + stored.size() - 8, blue, 4);
    Texture2D& loaded = Make();
    loaded.SetWrapMode(kTextureWrapClamp);
    ReadObjectFromVector(loaded, stored);
    loaded.OnDataReady(kDataReadyFromFile);
    EXPECT_EQ(loaded.GetWrapMode(), kTextureWrapRepeat);
    EXPECT_EQ(loaded.GetPixel(0, 1, 1).b, 1);
    Show(loaded);
    EXPECT_EQ(ReadPixel(100, 100), kBlue);

    // Damaged data must be harmless.
    testing::internal::CaptureStdout();
    std::mt19937 random(1);
    for (int i = 0; i < 1000; ++i) {
        std::vector<uint8_t> damaged = stored;
        damaged[random() % damaged.size()] = random();
        damaged[random() % damaged.size()] = random();
        ReadObjectFromVector(loaded, damaged);
        loaded.OnDataReady(kDataReadyFromFile);
        EXPECT_GE(loaded.GetDataWidth(), 1);
    }
    EXPECT_NE(testing::internal::GetCapturedStdout().find("The data of the texture"), std::string::npos);
}

TEST_F(TextureObjectTest, MasterLimitLeavesTheLargestLevelsOut) {
    Texture2D& texture = MakeHalves(8, 8, kTextureFormatRGB24, true);
    Texture2D& withoutLevels = MakeHalves(8, 8, kTextureFormatRGB24, false);
    SetMasterTextureLimit(2);
    EXPECT_EQ(texture.GetGLWidth(), 2);
    EXPECT_EQ(texture.GetDataWidth(), 8);
    EXPECT_EQ(withoutLevels.GetGLWidth(), 8);
    Show(texture);
    EXPECT_EQ(ReadPixel(100, 20), kRed);
    SetMasterTextureLimit(0);
    EXPECT_EQ(texture.GetGLWidth(), 8);
}

TEST_F(TextureObjectTest, PaddedTexturesNotifyTheirUsers) {
    Texture2D& texture = MakeHalves(6, 3, kTextureFormatRGB24, true);
    PropertySheet sheet;
    const FastPropertyName name("_MainTex");
    sheet.SetTexture(name, &texture);
    EXPECT_EQ(sheet.FindTexEnv(name)->GetUVScale(), (Vector2f{1, 1}));
    gGraphicsCaps.hasNonPowerOfTwoTextures = false;
    texture.Apply(true);
    gGraphicsCaps.hasNonPowerOfTwoTextures = true;
    EXPECT_EQ(texture.GetGLWidth(), 8);
    EXPECT_EQ(texture.GetGLHeight(), 4);
    EXPECT_EQ(sheet.FindTexEnv(name)->GetUVScale(), (Vector2f{0.75f, 0.75f}));
    sheet.FindTexEnv(name)->ApplyToUnit(0);
    Draw(MakeQuad(-1, -1, 1, 1));
    EXPECT_EQ(ReadPixel(310, 470), kGreen);
    texture.Apply(true);
    EXPECT_EQ(sheet.FindTexEnv(name)->GetUVScale(), (Vector2f{1, 1}));
}

TEST_F(TextureObjectTest, RenderTexturesAreMadeOnDemand) {
    RenderTexture& texture = Make<RenderTexture>();
    texture.SetWidth(64);
    texture.SetHeight(32);
    texture.SetDepth(20);
    EXPECT_EQ(texture.GetDepth(), 24);
    EXPECT_FALSE(texture.IsCreated());
    ASSERT_TRUE(RenderTexture::SetActive(&texture));
    EXPECT_EQ(GetActiveRenderTexture(), &texture);
    device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 1, 1}, 1);
    EXPECT_EQ(ReadPixel(63, 31), kBlue);
    RenderTexture::SetActive(nullptr);
    Show(texture);
    EXPECT_EQ(ReadPixel(100, 100), kBlue);

    // A texture that cannot be created leaves the target unchanged.
    RenderTexture& cube = Make<RenderTexture>();
    cube.SetCubemap(true);
    RenderTexture::SetActive(&texture);
    EXPECT_FALSE(RenderTexture::SetActive(&cube));
    EXPECT_EQ(GetActiveRenderTexture(), &texture);
    // Destroying the active texture selects the screen.
    DestroyObjectNow(&texture);
    EXPECT_EQ(GetActiveRenderTexture(), nullptr);
    EXPECT_TRUE(device->IsScreenTarget());
}

TEST_F(TextureObjectTest, TemporaryBuffersAreReusedThenDestroyed) {
    RenderBufferManager manager;
    RenderTexture* first = manager.GetTempBuffer(64, 64, kDepth16Bits);
    RenderTexture* second = manager.GetTempBuffer(64, 64, kDepth16Bits);
    ASSERT_TRUE(first && second);
    EXPECT_NE(first, second);
    const InstanceID firstID = first->GetInstanceID();
    manager.ReleaseTempBuffer(first);
    EXPECT_NE(manager.GetTempBuffer(64, 32, kDepth16Bits), first);
    EXPECT_EQ(manager.GetTempBuffer(64, 64, kDepth16Bits), first);
    manager.ReleaseTempBuffer(first);
    for (int frame = 0; frame < 5; ++frame) manager.GarbageCollect();
    EXPECT_TRUE(InstanceIDToObject(firstID));
    manager.GarbageCollect();
    EXPECT_FALSE(InstanceIDToObject(firstID));

    Platform::SetOrientation(Platform::kLandscapeLeft);
    const RenderTexture* wholePicture = manager.GetTempBuffer(0, 0, kDepthNone);
    EXPECT_EQ(wholePicture->GetDataWidth(), 480);
    EXPECT_EQ(wholePicture->GetDataHeight(), 320);
    manager.Cleanup();
    EXPECT_EQ(Object::FindAllDerivedObjects(RenderTexture::kClassID, nullptr), 0);
}

TEST_F(TextureObjectTest, AtlasHoldsAllTextures) {
    std::vector<Texture2D*> textures;
    for (const int32_t size : {4, 30, 16, 16})
        textures.push_back(&MakeHalves(size, size, kTextureFormatRGB24, false));
    Texture2D& atlas = Make();
    std::vector<Rectf> places;
    ASSERT_TRUE(PackTextures(atlas, textures, 2, 64, places));
    ASSERT_EQ(places.size(), 4u);
    for (size_t i = 0; i < places.size(); ++i) {
        const float width = atlas.GetDataWidth(), height = atlas.GetDataHeight();
        const auto getPixel = [&](int32_t x, int32_t y) {
            return ColorRGBA32::FromColorRGBAf(
                atlas.GetPixel(0, places[i].x * width + x, places[i].y * height + y));
        };
        const int32_t last = textures[i]->GetDataWidth() - 1;
        EXPECT_EQ(getPixel(0, 0), kRed);
        EXPECT_EQ(getPixel(last, last), kGreen);
        EXPECT_FLOAT_EQ(places[i].width * width, last + 1);
        // The padding around it is empty.
        EXPECT_TRUE(places[i].x == 0 || getPixel(-1, 0).a == 0);
        EXPECT_TRUE(places[i].y == 0 || getPixel(0, -1).a == 0);
    }
    EXPECT_FALSE(PackTextures(atlas, textures, 2, 32, places));
    EXPECT_FALSE(PackTextures(atlas, {nullptr}, 2, 32, places));
}

TEST_F(TextureObjectTest, CubemapsKeepSixFaces) {
    Cubemap& cubemap = Make<Cubemap>();
    ASSERT_TRUE(cubemap.Initialize(4, 4, kTextureFormatARGB32, true, 6));
    cubemap.SetPixel(5, 1, 1, {1, 0, 0, 1});
    cubemap.Apply(true);
    EXPECT_EQ(cubemap.GetPixel(5, 1, 1).r, 1);
    EXPECT_EQ(cubemap.GetPixel(4, 1, 1).r, 0);
    EXPECT_EQ(cubemap.GetPixel(6, 1, 1).r, 0);
}

TEST_F(TextureObjectTest, BuiltinTexturesAreGlobalProperties) {
    DrawIntoTexture();
    InitializeBuiltinTextures();
    const auto show = [&](const char* name, int x) {
        TexEnv* texEnv = GetGlobalPropertySheet()->FindTexEnv(FastPropertyName(name));
        EXPECT_TRUE(texEnv) << name;
        if (!texEnv) return ColorRGBA32{};
        texEnv->ApplyToUnit(0);
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 0}, 1);
        Draw(MakeQuad(-1, -1, 1, 1));
        return ReadPixel(x, 240);
    };
    EXPECT_EQ(show("white", 5), (ColorRGBA32{255, 255, 255, 255}));
    EXPECT_EQ(show("black", 5), (ColorRGBA32{0, 0, 0, 0}));
    EXPECT_EQ(show("lightmap", 5), (ColorRGBA32{255, 255, 255, 255}));
    EXPECT_EQ(show("grey", 5), show("gray", 5));
    EXPECT_EQ(show("bump", 5).b, 255);
    EXPECT_NEAR(show("greyscaleRamp", 80).r, 64, 2);
    EXPECT_EQ(show("_2DFalloff", 0).a, 0);
    EXPECT_GT(show("_2DFalloff", 160).a, 240);
    // Light at half the range, less what would be left at its end.
    EXPECT_NEAR(GetAttenuationTexture(kAttenuationRamp)->GetPixelBilinear(0, 0.25f, 0.5f).a,
                (1 / 7.25f - 1 / 26.0f) * 26 / 25, 0.01f);
}

}  // namespace
