#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Math/Vector2.h"

// A device without a window, whose screen is read back. Each test has a new one with a black screen.
class DeviceTest : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        ASSERT_TRUE(Platform::OpenWindow());
        ASSERT_TRUE(Platform::CreateSurface());
        FillGraphicsCaps(gGraphicsCaps);
    }
    static void TearDownTestSuite() {
        Platform::DestroySurface();
        Platform::CloseWindow();
    }

    void SetUp() override {
        device = std::make_unique<GfxDeviceGLES>(Platform::kSurfaceWidth, Platform::kSurfaceHeight);
        device->SetScissorEnabled(false);
        device->Clear(kClearColorBuffer | kClearDepthBuffer, {0, 0, 0, 1}, 1);
        device->SetPolygonOffset(0, 0);
        device->SetLighting(false);
        device->SetDepthState(kDepthWriteOn, kCompareLessEqual);
        device->SetCullMode(kCullBack);
        device->SetBlendFunc(kBlendOne, kBlendZero);
        device->DisableFog();
        device->SetAlphaTest(kCompareDisabled, 0);
        device->SetColor({1, 1, 1, 1});
        UseCombiners({});
        bindings.Bind(kChannelVertex, kTargetVertex);
        bindings.Bind(kChannelNormal, kTargetNormal);
        bindings.Bind(kChannelColor, kTargetColor);
        for (int unit = 0; unit < 8; ++unit) bindings.Bind(kChannelTexCoord0, kTargetTexCoord0 + unit);
    }
    void TearDown() override {
        for (VBO* vbo : m_VBOs) device->DeleteVBO(vbo);
        device->DeleteTextureCombiners(m_Combiners);
        device->DestroyRenderSurface(m_Surface);
        Platform::SetOrientation(Platform::kPortrait);
    }

    // Unlike the screen, a texture has alpha.
    void DrawIntoTexture() {
        constexpr uint32_t kName = 101;
        ASSERT_TRUE(device->CreateRenderSurface(kName, Platform::kSurfaceWidth, Platform::kSurfaceHeight,
                                                kDepth16Bits, m_Surface));
        device->SetRenderTarget(&m_Surface);
    }

    // A rectangle in the plane z = 0 that faces a viewer who looks along +z in world space.
    VBO& MakeQuad(float left, float bottom, float right, float top, const ColorRGBA32* color = nullptr) {
        const Vector3f positions[] = {{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}};
        const Vector3f normals[] = {{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {0, 0, -1}};
        const Vector2f texCoords[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        const ColorRGBA32 colors[] = {color ? *color : ColorRGBA32{}, color ? *color : ColorRGBA32{},
                                      color ? *color : ColorRGBA32{}, color ? *color : ColorRGBA32{}};
        const uint16_t indices[] = {0, 1, 2, 0, 2, 3};
        VertexStreamDesc stream;
        stream.channels[kChannelVertex] = positions;
        stream.channels[kChannelNormal] = normals;
        stream.channels[kChannelTexCoord0] = texCoords;
        if (color) stream.channels[kChannelColor] = colors;
        stream.indices = indices;
        stream.vertexCount = 4;
        stream.indexCount = 6;
        VBO& vbo = *m_VBOs.emplace_back(device->CreateVBO());
        vbo.UpdateVertexData(stream);
        vbo.UpdateIndexData(stream);
        return vbo;
    }
    void Draw(VBO& vbo) { vbo.DrawVBO(bindings, kQuad); }

    // One texture unit for each colour and alpha code, all with the same constant colour.
    void UseCombiners(const std::vector<CombinerStage>& stages, const ColorRGBAf& constant = {},
                      bool isLit = false) {
        device->DeleteTextureCombiners(m_Combiners);
        m_Combiners = device->CreateTextureCombiners(stages, isLit);
        ASSERT_TRUE(m_Combiners);
        device->SetTextureCombiners({m_Combiners.get(), nullptr, 0, 0, {}},
                                    std::vector<ColorRGBAf>(m_Combiners->units.size(), constant));
    }
    void UploadPixel(uint32_t name, const ColorRGBAf& color) {
        Image image(1, 1, kTextureFormatRGBA32);
        SetImagePixel(image, 0, 0, color);
        device->UploadTexture(name, {image});
        device->SetTextureSampling(name, {});
    }

    // The screen, or the texture that is drawn into.
    ColorRGBA32 ReadPixel(int x, int y) {
        ColorRGBA32 pixel;
        EXPECT_TRUE(device->ReadPixelsRGBA(x, y, 1, 1, &pixel.r));
        return pixel;
    }

    static constexpr DrawRange kQuad{0, 6, 0, 2, 0, 4};
    std::unique_ptr<GfxDeviceGLES> device;
    VertexChannelBindings bindings;

 private:
    std::vector<VBO*> m_VBOs;
    std::unique_ptr<TextureCombiners> m_Combiners;
    RenderSurface m_Surface;
};

inline void PrintTo(const ColorRGBA32& color, std::ostream* stream) {
    *stream << "(" << +color.r << ", " << +color.g << ", " << +color.b << ", " << +color.a << ")";
}
