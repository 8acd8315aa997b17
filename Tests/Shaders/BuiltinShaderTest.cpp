#include <gtest/gtest.h>

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Tests/Shaders/ShaderStage.h"

namespace {

class BuiltinShader : public testing::Test {
 protected:
    static void SetUpTestSuite() { stage = std::make_unique<ShaderStage>(); }
    static void TearDownTestSuite() { stage = nullptr; }

    static std::unique_ptr<ShaderStage> stage;
};

std::unique_ptr<ShaderStage> BuiltinShader::stage;

TEST_F(BuiltinShader, AllRunOnTheDevice) {
    EXPECT_EQ(stage->GetShaders().size(), 74u);
    for (const auto& [file, shader] : stage->GetShaders()) {
        EXPECT_TRUE(shader->IsSupported()) << file;
        // Scripts know the terrain's shaders by names of their own.
        EXPECT_TRUE(shader->GetName() == file || file.starts_with("TerrainShaders/")) << file;
    }
}

// A square that faces the viewer and the light: white shows as (0.1 + 0.25) x 2 = 0.7.
TEST_F(BuiltinShader, ProduceTheExpectedColors) {
    using Color = ColorRGBAf;
    struct Case {
        const char* shader;
        std::map<std::string, Color> properties;
        std::map<std::string, Color> textures;
        Color background;
        Color expected;
    };
    const Color black{0, 0, 0, 1}, white{1, 1, 1, 1}, red{1, 0, 0, 1}, grey{0.5f, 0.5f, 0.5f, 1};
    const std::map<std::string, Color> layers = {
        {"_Splat0", red}, {"_Splat1", {0, 1, 0, 1}}, {"_Splat2", {0, 0, 1, 1}}, {"_Splat3", white}};
    const auto withLayers = [&](std::map<std::string, Color> textures) {
        textures.insert(layers.begin(), layers.end());
        return textures;
    };
    const Case cases[] = {
        {"Normal-Diffuse", {}, {}, black, {0.7f, 0.7f, 0.7f, 1}},
        {"Normal-Diffuse", {{"_Color", red}}, {{"_MainTex", {0.5f, 1, 1, 1}}}, black, {0.35f, 0, 0, 1}},
        {"Normal-VertexLit",
         {{"_Emission", {0, 0.1f, 0, 0}}, {"_SpecColor", black}},
         {},
         black,
         {0.7f, 0.9f, 0.7f, 1}},
        {"Normal-DiffuseDetail", {}, {{"_Detail", {1, 0.5f, 0, 1}}}, black, {1, 0.7f, 0, 1}},
        {"Alpha-Diffuse", {{"_Color", {1, 1, 1, 0.5f}}}, {}, black, {0.35f, 0.35f, 0.35f, 1}},
        {"AlphaTest-Diffuse", {}, {{"_MainTex", {1, 1, 1, 0.4f}}}, red, red},
        {"Illumin-Diffuse", {{"_Color", red}}, {{"_Illum", {0, 0, 0, 1}}}, black, red},
        {"Illumin-Diffuse", {}, {{"_Illum", {1, 1, 1, 0}}}, black, {0.7f, 0.7f, 0.7f, 1}},
        {"Reflect-Diffuse", {}, {{"_SphereMap", {0, 0.4f, 0, 1}}}, black, {0.7f, 0.9f, 0.7f, 1}},
        {"Lightmap-Diffuse", {}, {{"_LightMap", {0.2f, 0.4f, 0, 1}}}, black, {0.7f, 0.9f, 0.5f, 1}},
        {"Decal", {}, {{"_DecalTex", {1, 0, 0, 0.5f}}}, black, {0.7f, 0.35f, 0.35f, 1}},
        {"Particle Add",
         {},
         {{"_MainTex", {1, 0.5f, 0, 0.5f}}},
         {0.25f, 0.25f, 0.25f, 1},
         {0.75f, 0.5f, 0.25f, 1}},
        {"Particle Multiply", {}, {{"_MainTex", {0.5f, 0, 1, 1}}}, white, {0.5f, 0, 1, 1}},
        {"Particle Multiply", {}, {{"_MainTex", {0, 0, 0, 0}}}, grey, grey},
        {"Particle MultiplyDouble", {}, {{"_MainTex", grey}}, {0.3f, 0.6f, 1, 1}, {0.3f, 0.6f, 1, 1}},
        {"Particle Alpha Blend", {}, {{"_MainTex", {1, 1, 1, 0.5f}}}, red, {1, 0.5f, 0.5f, 1}},
        {"Font", {{"_Color", red}}, {{"_MainTex", {0, 0, 0, 1}}}, black, red},
        {"Font", {{"_Color", red}}, {{"_MainTex", {1, 1, 1, 0}}}, black, black},
        {"TerrainShaders/Splats/FirstPassVertexLit",
         {},
         withLayers({{"_Control", {0, 1, 0, 0}}}),
         red,
         {0, 0.7f, 0, 1}},
        {"TerrainShaders/Splats/FirstPassVertexLit",
         {},
         withLayers({{"_Control", {0.5f, 0, 0, 0.5f}}}),
         white,
         {0.7f, 0.35f, 0.35f, 1}},
        {"TerrainShaders/Splats/AddPassVertexLit",
         {},
         withLayers({{"_Control", {0, 0, 1, 0}}}),
         {0.2f, 0, 0, 1},
         {0.2f, 0, 0.7f, 1}},
    };
    for (const Case& c : cases) {
        Material* material = Material::CreateMaterial(stage->GetShaders().at(c.shader));
        for (const auto& [name, color] : c.properties)
            material->SetColor(FastPropertyName(name), {color.r, color.g, color.b, color.a});
        std::vector<Texture2D*> textures;
        for (const auto& [name, color] : c.textures) {
            textures.push_back(ShaderStage::MakeTexture(color));
            material->SetTexture(FastPropertyName(name), textures.back());
        }
        stage->Clear(c.background, {0, 0, 1});
        stage->DrawSquare(*material);
        const ColorRGBA32 seen = stage->ReadMiddle();
        const ColorRGBA32 expected = ColorRGBA32::FromColorRGBAf(c.expected);
        EXPECT_NEAR(seen.r, expected.r, 2) << c.shader;
        EXPECT_NEAR(seen.g, expected.g, 2) << c.shader;
        EXPECT_NEAR(seen.b, expected.b, 2) << c.shader;
        DestroyObjectNow(material);
        for (Texture2D* texture : textures) DestroyObjectNow(texture);
    }
}

// A property changed between two draws shows in the second one.
TEST_F(BuiltinShader, FollowTheirMaterial) {
    Material* material = Material::CreateMaterial(stage->GetShaders().at("Normal-Diffuse"));
    Texture2D* texture = ShaderStage::MakeTexture({0, 0, 1, 1});
    stage->Clear({0, 0, 0, 1}, {0, 0, 1});
    stage->DrawSquare(*material);
    EXPECT_NEAR(stage->ReadMiddle().r, 178, 1);
    material->SetColor(FastPropertyName("_Color"), {0, 1, 1, 1});
    stage->DrawSquare(*material);
    EXPECT_EQ(stage->ReadMiddle().r, 0);
    EXPECT_NEAR(stage->ReadMiddle().g, 178, 1);
    material->SetTexture(FastPropertyName("_MainTex"), texture);
    stage->DrawSquare(*material);
    EXPECT_EQ(stage->ReadMiddle().g, 0);
    EXPECT_NEAR(stage->ReadMiddle().b, 178, 1);
    DestroyObjectNow(material);
    DestroyObjectNow(texture);
}

}  // namespace
