#pragma once

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Platform/Surface.h"
#include "Platform/Window.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Camera/RendererFixture.h"

// A level whose renderers have materials and can be drawn.
class DrawnRendererTest : public RendererTest {
 protected:
    static void SetUpTestSuite() {
        RendererTest::SetUpTestSuite();
        ASSERT_TRUE(Platform::OpenWindow() && Platform::CreateSurface());
        FillGraphicsCaps(gGraphicsCaps);
        gGfxDevice = new GfxDeviceGLES(Platform::kSurfaceWidth, Platform::kSurfaceHeight);
        InitializeLumishade();
        InitializeBuiltinTextures();
        ParseBuiltinShaders();
    }
    static void TearDownTestSuite() {
        delete std::exchange(gGfxDevice, nullptr);
        Platform::DestroySurface();
        Platform::CloseWindow();
        RendererTest::TearDownTestSuite();
    }
    void TearDown() override {
        RendererTest::TearDown();
        for (PPtr<Material> material : m_Materials) DestroyObjectNow(material);
    }

    Material* MakeMaterial(const std::string& tags, const std::string& passes = "Pass { }") {
        const std::string text = "Shader \"Test\" { SubShader { Tags { " + tags + " } " + passes + " } }";
        return m_Materials.emplace_back(Material::CreateMaterialFromSource(text));
    }
    TestRenderer& MakeDrawn(const std::string& label, float distance, std::vector<Material*> materials) {
        TestRenderer& renderer = MakeRenderer(label, {0, 0, distance});
        renderer.SetMaterialCount(static_cast<int32_t>(materials.size()));
        for (int32_t i = 0; i < renderer.GetMaterialCount(); ++i)
            renderer.SetMaterialAt(materials[static_cast<size_t>(i)], i);
        return renderer;
    }

 private:
    std::vector<PPtr<Material>> m_Materials;
};
