#include <gtest/gtest.h>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/Math/Vector3.h"

static const FastPropertyName s_A("_SheetTestA");
static const FastPropertyName s_B("_SheetTestB");

TEST(PropertySheet, ReadingAddsNothing) {
    PropertySheet sheet;
    EXPECT_EQ(sheet.GetFloat(s_A), 0);
    EXPECT_EQ(sheet.GetVector(s_A), Vector4f::zero);
    EXPECT_FALSE(sheet.HasProperty(s_A));
    sheet.SetVectorComponent(s_A, 2, 5);
    EXPECT_EQ(sheet.GetVector(s_A), (Vector4f{0, 0, 5, 0}));
    EXPECT_TRUE(sheet.HasProperty(s_A));
}

TEST(PropertySheet, MatricesAreVectorsToo) {
    PropertySheet sheet;
    Matrix4x4f matrix = Matrix4x4f::identity;
    matrix.Get(1, 3) = 7;
    sheet.SetMatrix(s_A, matrix);
    EXPECT_EQ(*sheet.FindMatrix(s_A), matrix);
    EXPECT_EQ(sheet.GetVector(FastPropertyName("_SheetTestA_1")), (Vector4f{0, 1, 0, 7}));
    sheet.SetBuiltinVector(kMultiplyFog, {1, 2, 3, 4});
    EXPECT_EQ(sheet.GetVector(FastPropertyName("_MultiplyFog")), (Vector4f{1, 2, 3, 4}));
}

TEST(PropertySheet, KeepsScaleAndOffsetWithoutATexture) {
    PropertySheet sheet;
    sheet.SetTextureWithScaleOffset(s_A, nullptr, {2, 3}, {4, 5});
    EXPECT_EQ(sheet.FindTexEnv(s_A)->GetMatrix().MultiplyPoint3({1, 1, 0}), (Vector3f{6, 8, 0}));
}

TEST(PropertySheet, CopiesMergesAndBlends) {
    PropertySheet source;
    source.SetFloat(s_A, 4);
    source.SetVector(s_B, 1, 1, 1, 1);
    source.SetTextureScale(s_A, 2, 2);
    PropertySheet copy;
    copy.CopyFrom(source);
    copy.SetTextureScale(s_A, 3, 3);
    EXPECT_EQ(source.FindTexEnv(s_A)->GetMatrix().Get(0, 0), 2);

    copy.SetFloat(s_A, 1);
    copy.MergeFrom(source, false);
    EXPECT_EQ(copy.GetFloat(s_A), 1);
    EXPECT_EQ(copy.FindTexEnv(s_A)->GetMatrix().Get(0, 0), 3);
    copy.MergeFrom(source, true);
    EXPECT_EQ(copy.GetFloat(s_A), 4);
    EXPECT_EQ(copy.FindTexEnv(s_A)->GetMatrix().Get(0, 0), 2);

    PropertySheet blend;
    blend.LerpProperties(source, PropertySheet(), 0.25f);
    EXPECT_EQ(blend.GetFloat(s_A), 3);
    EXPECT_EQ(blend.GetVector(s_B), (Vector4f{0.75f, 0.75f, 0.75f, 0.75f}));
}

TEST(PropertySheet, TheFirstDeclarationOfANameStaysInTheList) {
    const auto declare = [](FastPropertyName name, PropertyType type, float value) {
        return PropertyDeclaration{name, "", type, {value, 0, 0, 0}, {}};
    };
    PropertyDeclarations list = {declare(s_A, PropertyType::kFloat, 1)};
    testing::internal::CaptureStdout();
    MergePropertyDeclarations(list,
                              {declare(s_A, PropertyType::kColor, 2), declare(s_A, PropertyType::kVector, 3),
                               declare(s_B, PropertyType::kFloat, 4)});
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Global type mismatch on _SheetTestA\n");
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0].value.x, 1);

    list = {declare(s_A, PropertyType::kColor, 1), declare(s_A, PropertyType::kColor, 2)};
    EXPECT_EQ(CreateSheetFromDeclarations(list)->GetVector(s_A).x, 2);
}

TEST(PropertySheet, ShadersLookInTheirOwnSheetFirst) {
    InitializeLumishade();
    PropertySheet light;
    IntShader shader;
    GetGlobalPropertySheet(0)->SetFloat(s_A, 1);
    EXPECT_EQ(shader.GetFloat(s_A), 1);
    SetGlobalPropertySheet(1, &light);
    EXPECT_EQ(shader.GetFloat(s_A), 1);
    light.SetFloat(s_A, 2);
    EXPECT_EQ(shader.GetFloat(s_A), 2);
    {
        PropertySheet own;
        own.SetFloat(s_A, 3);
        shader.SetActiveSheet(&own);
        EXPECT_EQ(shader.GetFloat(s_A), 3);
    }
    // Destroying the sheet has detached it from the shader.
    EXPECT_EQ(shader.GetFloat(s_A), 2);
    SetGlobalPropertySheet(1, nullptr);
    EXPECT_EQ(shader.GetMatrix(s_B), Matrix4x4f::identity);
    EXPECT_EQ(shader.GetTexEnvDimensionAndTexGen(s_B).dimension, -1);
}

TEST(TexEnv, MatrixComesFromScaleOffsetAndRotation) {
    TexEnv texEnv;
    texEnv.SetScale(1.0000005f, 1);
    texEnv.SetOffset(0, 0.0000005f);
    EXPECT_TRUE(texEnv.IsIdentity());

    texEnv.SetScale(2, 1);
    texEnv.SetOffset(0.5f, 0);
    EXPECT_FALSE(texEnv.IsIdentity());
    EXPECT_EQ(texEnv.GetMatrix().MultiplyPoint3({0.1f, 0.3f, 0}), (Vector3f{0.7f, 0.3f, 0}));
    // Rotated after scale and offset: (u, v) becomes (v, -(2u + 0.5)).
    texEnv.SetRotation(90);
    const Vector3f turned = texEnv.GetMatrix().MultiplyPoint3({0.1f, 0.3f, 0});
    EXPECT_NEAR(turned.x, 0.3f, 1e-6f);
    EXPECT_NEAR(turned.y, -0.7f, 1e-6f);
    texEnv.SetScaleOffsetComponent(3, 1);
    EXPECT_NEAR(texEnv.GetMatrix().MultiplyPoint3({0.1f, 0.3f, 0}).x, 1.3f, 1e-6f);
    texEnv.SetRotation(0);
    EXPECT_EQ(texEnv.GetMatrix().MultiplyPoint3({0.1f, 0.3f, 0}), (Vector3f{0.7f, 1.3f, 0}));
    texEnv.ResetMatrix();
    EXPECT_TRUE(texEnv.IsIdentity());
}
