#include <gtest/gtest.h>

#include <functional>

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Graphics/TextureRect.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/MaterialPropertyBlock.h"
#include "Runtime/Shaders/Shader.h"

namespace {

const FastPropertyName kColor("_Color");
const FastPropertyName kTexture("_MainTex");
const FastPropertyName kShared("_Shared");

class MaterialTest : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        if (GetClassCount() == 0) RegisterAllClasses();
    }

    static Material* MakeMaterial() {
        return Material::CreateMaterialFromSource(
            "Shader \"Test\" { Properties { _Color (\"\", Color) = (1, 0, 0) _MainTex (\"\", 2D) = \"white\" "
            "{} "
            "_Shared (\"\", static Float) = 2 } SubShader { Tags { \"Queue\" = \"Overlay\" } Pass { } } }");
    }
    static std::string Said(const std::function<void()>& act) {
        testing::internal::CaptureStdout();
        act();
        return testing::internal::GetCapturedStdout();
    }
};

TEST_F(MaterialTest, KeepsWhatScriptsSetOverAShaderChange) {
    Material* material = MakeMaterial();
    EXPECT_EQ(material->GetRenderQueue(), 4000);
    EXPECT_EQ(material->GetColor(kColor), (Vector4f{1, 0, 0, 1}));
    material->SetColor(kColor, {0, 1, 0, 1});
    material->SetFloat(FastPropertyName("_Undeclared"), 3);
    EXPECT_EQ(material->GetFloat(FastPropertyName("_Undeclared")), 3);

    material->SetShader(nullptr);
    EXPECT_EQ(material->GetRenderQueue(), 2000);
    material->SetRenderQueue(3000);
    material->SetShader(MakeMaterial()->GetShader());
    EXPECT_EQ(material->GetRenderQueue(), 3000);
    EXPECT_EQ(material->GetColor(kColor), (Vector4f{0, 1, 0, 1}));
    EXPECT_EQ(material->GetFloat(FastPropertyName("_Undeclared")), 0);
}

TEST_F(MaterialTest, TheRenderQueueFollowsTheLevelOfDetail) {
    Material* material = Material::CreateMaterialFromSource(
        "Shader \"Glass\" { SubShader { LOD 200 Tags { \"Queue\" = \"Transparent\" } Pass { } } "
        "SubShader { LOD 100 Pass { } } }");
    EXPECT_EQ(material->GetRenderQueue(), 3000);
    material->GetShader()->GetParsedShader().SetMaximumLOD(100);
    EXPECT_EQ(material->GetRenderQueue(), 2000);
}

TEST_F(MaterialTest, AnOwnerGetsOneCopy) {
    Material* material = MakeMaterial();
    material->SetColor(kColor, {0, 0, 1, 1});
    Object* owner = MakeMaterial();
    Material* copy = GetInstantiatedMaterial(material, owner);
    EXPECT_NE(copy, material);
    EXPECT_EQ(copy->GetName(), "Test (Instance)");
    EXPECT_EQ(GetInstantiatedMaterial(copy, owner), copy);
    copy->SetColor(kColor, {1, 1, 1, 1});
    EXPECT_EQ(material->GetColor(kColor), (Vector4f{0, 0, 1, 1}));
}

TEST_F(MaterialTest, TexturesHaveToFitTheirProperty) {
    Material* material = MakeMaterial();
    Cubemap* cube = NewObject<Cubemap>();
    EXPECT_NE(
        Said([&] {
            material->SetTexture(kTexture, cube);
        }).find("Error assigning cubemap texture to 2D texture property '_MainTex': Dimensions must match"),
        std::string::npos);
    EXPECT_EQ(material->GetTexture(kTexture), cube);
    EXPECT_NE(Said([&] {
                  material->BuildProperties();
              }).find("The material had textures of the wrong type assigned. Texture bindings cleared"),
              std::string::npos);
    EXPECT_EQ(material->GetTexture(kTexture), nullptr);

    // Rectangle textures publish their texel size.
    TextureRect* rectangle = NewObject<TextureRect>();
    rectangle->Initialize(100, 50, kTextureFormatRGBA32, false);
    Said([&] { material->SetTexture(kTexture, rectangle); });
    EXPECT_EQ(material->GetColor(FastPropertyName("_MainTex_TexelSize")), (Vector4f{0.01f, 0.02f, 100, 50}));
}

TEST_F(MaterialTest, StaticPropertiesReachEveryMaterialOfTheShader) {
    Material* first = MakeMaterial();
    Shader* shader = first->GetShader();
    EXPECT_EQ(first->GetFloat(kShared), 2);
    shader->SetStaticFloat(kShared, 5);
    EXPECT_EQ(first->GetFloat(kShared), 5);
    // The parsed default value is unchanged.
    EXPECT_EQ(shader->GetStaticFloat(kShared), 2);
    shader->SetStaticColor(kColor, {1, 1, 1, 1});
    EXPECT_EQ(first->GetColor(kColor), (Vector4f{1, 0, 0, 1}));
}

TEST_F(MaterialTest, InvalidSourceFallsBackToTheErrorShader) {
    Material* material = MakeMaterial();
    Shader* shader = material->GetShader();
    Said([&] { EXPECT_FALSE(shader->SetScriptText("Shader \"Broken\" {")); });
    EXPECT_FALSE(shader->IsSupported());
    EXPECT_EQ(shader->GetName(), "Default");
    EXPECT_EQ(material->GetPassCount(), 2);
    EXPECT_TRUE(shader->SetScriptText("Shader \"Whole\" { SubShader { Pass { } Pass { } Pass { } } }"));
    EXPECT_EQ(material->GetPassCount(), 3);
    ShaderClearAll();
    EXPECT_EQ(shader->GetName(), "Whole");
    EXPECT_FALSE(material->SetPass(3));
    EXPECT_FALSE(material->SetPass(-1));
}

TEST_F(MaterialTest, PropertyBlocksAreSmall) {
    Material* material = MakeMaterial();
    MaterialPropertyBlock block;
    for (int i = 0; i < 11; ++i) EXPECT_TRUE(block.AddFloat(kShared, static_cast<float>(i)));
    EXPECT_FALSE(block.AddVector(kColor, {0, 0, 0, 0}));
    EXPECT_TRUE(block.AddFloat(kShared, 12));
    EXPECT_FALSE(block.AddFloat(kShared, 13));
    block.ApplyTo(material->GetProperties());
    EXPECT_EQ(material->GetFloat(kShared), 12);

    block.Clear();
    EXPECT_TRUE(block.AddMatrix(kTexture, Matrix4x4f::identity));
    EXPECT_TRUE(block.AddVector(kColor, {0, 1, 0, 1}));
    block.ApplyTo(material->GetProperties());
    EXPECT_EQ(material->GetMatrix(kTexture), Matrix4x4f::identity);
    EXPECT_EQ(material->GetColor(kColor), (Vector4f{0, 1, 0, 1}));
}

}  // namespace
