#include <gtest/gtest.h>

#include <functional>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"

using Lumishade::Pass;
using Lumishade::SubShader;

namespace {

class ShaderParser : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        InitializeLumishade();
        ParseBuiltinShaders();
    }

    // Returns the errors that parsing the text reports.
    static std::string ErrorOf(const std::string& text) {
        testing::internal::CaptureStdout();
        const bool isShader = ParseShader(text) != nullptr;
        const std::string output = testing::internal::GetCapturedStdout();
        return isShader ? "" : output;
    }

    static std::unique_ptr<IntShader> ParseState(const std::string& commands) {
        return ParseShader("Shader \"S\" { SubShader { Pass { " + commands + " } } }");
    }
};

TEST_F(ShaderParser, EveryTextStartsFromTheBuiltInState) {
    const std::unique_ptr<IntShader> shader = ParseState("");
    ASSERT_TRUE(shader);
    const Lumishade::RenderState& state = shader->GetPass(0, 0)->state;
    EXPECT_EQ(state.fogMode, kFogModeFromProperty);
    EXPECT_EQ(state.fogModeValue.property.GetName(), "_FogMode");
    EXPECT_EQ(state.fogEnd.property.GetName(), "_FogEnd");
    EXPECT_EQ(state.cullMode, kCullBack);
    EXPECT_EQ(state.depthTest, kCompareLessEqual);
    EXPECT_EQ(state.depthWrite, kDepthWriteFirstPass);
    EXPECT_EQ(GetErrorShader()->GetSubShader(0)->GetPasses().size(), 2u);
    EXPECT_EQ(GetErrorShader()->GetPass(0, 1)->state.cullMode, kCullFront);
    EXPECT_EQ(GetErrorShader()->GetPass(0, 1)->state.ambient.components[0].value, 0.5f);
}

TEST_F(ShaderParser, StateCommandsSetTheirFields) {
    using State = Lumishade::RenderState;
    struct Case {
        const char* commands;
        std::function<std::vector<float>(const State&)> fields;
        std::vector<float> expected;
    };
    const auto blend = [](const State& s) {
        return std::vector<float>{static_cast<float>(s.blendSource), static_cast<float>(s.blendDestination)};
    };
    const auto alpha = [](const State& s) {
        return std::vector<float>{static_cast<float>(s.alphaTest), s.alphaReference.value};
    };
    const auto number = [](auto field) {
        return [field](const State& s) { return std::vector<float>{static_cast<float>(s.*field)}; };
    };
    const auto color = [](ColorOrProperty State::*field) {
        return [field](const State& s) {
            std::vector<float> values;
            for (const FloatOrProperty& component : (s.*field).components) values.push_back(component.value);
            return values;
        };
    };
    const Case cases[] = {
        {"Blend SrcAlpha OneMinusSrcAlpha", blend, {5, 10}},
        {"Blend One One Blend Off", blend, {1, 0}},
        {"AlphaTest Allways 0.5", alpha, {8, 0.5f}},
        {"AlphaTest Greater .25 AlphaTest Off", alpha, {0, 0.25f}},
        {"ZTest True", number(&State::depthTest), {4}},
        {"ZTest False", number(&State::depthTest), {0}},
        {"ZWrite Off", number(&State::depthWrite), {0}},
        {"Cull Off", number(&State::cullMode), {0}},
        {"ColorMask GA", number(&State::colorMask), {5}},
        {"ColorMaterial AmbientAndDiffuse", number(&State::colorMaterial), {5}},
        {"Fog { Mode Off }", number(&State::fogMode), {0}},
        {"Material { Ambient (1,1,1,1) } Material { Diffuse (1,0,0) }", color(&State::diffuse), {1, 0, 0, 1}},
        {"Material { Ambient (1,2,3,4) } Material { Diffuse (1,0,0) }", color(&State::ambient), {1, 2, 3, 4}},
        {"Color (.5,.25,0)", color(&State::color), {0.5f, 0.25f, 0, 1}},
        {"Offset -1, 2",
         [](const State& s) {
             return std::vector{s.offsetFactor.value, s.offsetUnits.value};
         },
         {-1, 2}},
    };
    for (const Case& c : cases) {
        const std::unique_ptr<IntShader> shader = ParseState(c.commands);
        ASSERT_TRUE(shader) << c.commands;
        EXPECT_EQ(c.fields(shader->GetPass(0, 0)->state), c.expected) << c.commands;
    }
}

TEST_F(ShaderParser, CombineExpressionsBecomeCodes) {
    struct Case {
        const char* combine;
        CombinerCode color;
        CombinerCode alpha;
    };
    const Case cases[] = {
        {"texture", 0x01010000, 0x01010000},
        {"texture * primary, texture", 0x01010103, 0x01050004},
        {"texture * primary double", 0x02010103, 0x02010103},
        {"previous lerp(texture) constant", 0x01008102, 0x01008102},
        {"texture lerp(constant) previous", 0x01018200, 0x01018200},
        {"one - texture * previous", 0x01090100, 0x01090100},
        {"texture alpha dot3 previous quad", 0x04050600, 0x04050600},
        {"texture + - previous", 0x01010300, 0x01010300},
        {"texture * constant - primary alpha", 0x0101E207, 0x0101E207},
        {"texture * constant + - primary", 0x0101C203, 0x0101C203},
    };
    // Without a device every combination passes.
    for (const Case& c : cases) {
        const std::unique_ptr<IntShader> shader =
            ParseState("SetTexture [_T] { combine " + std::string(c.combine) + " }");
        ASSERT_TRUE(shader) << c.combine;
        EXPECT_EQ(shader->GetPass(0, 0)->stages[0].color, c.color) << c.combine;
        EXPECT_EQ(shader->GetPass(0, 0)->stages[0].alpha, c.alpha) << c.combine;
    }
    const std::unique_ptr<IntShader> plain = ParseState("SetTexture [_T] SetTexture [_T] { Matrix [_M] }");
    EXPECT_EQ(plain->GetPass(0, 0)->stages[0].alpha, 0x01050004u);
    EXPECT_EQ(plain->GetPass(0, 0)->stages[1].matrix.GetName(), "_M");
}

TEST_F(ShaderParser, StateIsInheritedByNestedBlocksOnly) {
    const std::unique_ptr<IntShader> shader = ParseShader(R"(
        Shader "Nested" {
            Category {
                Cull Front  ZTest Less  LOD 250.7
                Tags { "Queue" = "Geometry" }
                Category {
                    ZTest Greater
                    SubShader { Lighting On  Tags { "QUEUE" = "Overlay" "A" = "1" "a" = "2" }
                        Pass { Name "Base" Cull Off }
                        Pass { } }
                }
                SubShader { Pass { } }
            }
        })");
    ASSERT_TRUE(shader);
    ASSERT_EQ(shader->GetSubShaders().size(), 2u);
    const Pass& first = *shader->GetPass(0, 0);
    EXPECT_EQ(first.name, "BASE");
    EXPECT_EQ(first.state.cullMode, kCullOff);
    EXPECT_EQ(first.state.depthTest, kCompareGreater);
    EXPECT_TRUE(first.state.lighting);
    EXPECT_EQ(*first.FindTag("queue"), "Geometry");
    EXPECT_EQ(*first.FindTag("A"), "2");
    EXPECT_EQ(shader->GetPass(0, 1)->name, "");
    EXPECT_EQ(shader->GetPass(0, 1)->state.cullMode, kCullFront);
    EXPECT_EQ(shader->GetPass(1, 0)->state.depthTest, kCompareLess);
    EXPECT_FALSE(shader->GetPass(1, 0)->state.lighting);
    EXPECT_EQ(shader->GetSubShader(1)->lod, 250);
}

TEST_F(ShaderParser, PropertiesFillTheSheets) {
    const std::unique_ptr<IntShader> shader = ParseShader(R"(
        Shader "Properties" {
            Properties {
                _Color ("Color", Color) = (1, .5, 0)
                _Shine ("Shine", Range (0.1, 2)) = 0.7
                _Number ("Number", Float) = 3
                _Vector ("Vector", Float) = (1,2,3,4)
                _Shared ("Shared", static Float) = 5
                _Sphere ("Sphere", 2D) = "black" { TexGen SphereMap Matrix { Scale (2,3,1) Translate (.5,0,0) } }
                _Light ("Light", 2D) = "lightmap" { LightmapMode }
                _Color ("Color again", Color) = (0, 0, 1, 1)
                _MainTex ("Texture", 2D) = "white"
            }
            SubShader { Pass { } }
        })");
    ASSERT_TRUE(shader);
    const PropertySheet& sheet = shader->GetDefaultSheet();
    EXPECT_EQ(sheet.GetVector(FastPropertyName("_Color")), (Vector4f{1, 0.5f, 0, 1}));
    EXPECT_EQ(sheet.GetFloat(FastPropertyName("_Shine")), 0.7f);
    EXPECT_EQ(sheet.GetFloat(FastPropertyName("_Number")), 3);
    EXPECT_EQ(sheet.GetVector(FastPropertyName("_Vector")), (Vector4f{1, 2, 3, 4}));
    EXPECT_FALSE(sheet.HasProperty(FastPropertyName("_Shared")));
    EXPECT_EQ(shader->GetStaticSheet().GetFloat(FastPropertyName("_Shared")), 5);
    const TexEnv* sphere = sheet.FindTexEnv(FastPropertyName("_Sphere"));
    ASSERT_TRUE(sphere);
    EXPECT_EQ(sphere->GetTexGen(), kTexGenSphereMap);
    EXPECT_EQ(sphere->GetDimension(), kTextureDimension2D);
    EXPECT_EQ(sphere->GetMatrix().Get(1, 1), 3);
    EXPECT_EQ(sphere->GetMatrix().Get(0, 3), 0.5f);
    EXPECT_FALSE(sphere->IsIdentity());
    EXPECT_TRUE(sheet.FindTexEnv(FastPropertyName("_MainTex"))->IsIdentity());
}

TEST_F(ShaderParser, RejectsInvalidSource) {
    struct Case {
        const char* text;
        const char* error;
    };
    const Case cases[] = {
        {"", "Syntax error in :  at line 1"},
        {"\nShadr", "Syntax error in : Shadr at line 2"},
        {"Shader \"S\" { SubShader { Pass { }", "Syntax error in S:  at line 1"},
        {"Shader \"S { }", "Syntax error in : \" at line 1"},
        {"Shader \"S\" { SubShader { } }", "Syntax error in S: } at line 1"},
        {"Shader \"S\" { SubShader { Pass { } Cull Off } }", "Syntax error in S: Cull at line 1"},
        {"Shader \"S\" { SubShader { Pass { SetTexture [_T] { } Cull Off } } }",
         "Syntax error in S: Cull at line 1"},
        {"Shader \"S\" { SubShader { Pass { AlphaTest Always 1 } } }", "Syntax error in S: Always at line 1"},
        {"Shader \"S\" { SubShader { Pass { ColorMask Off } } }", "Syntax error in S: Off at line 1"},
        {"Shader \"S\" { Properties { color (\"\", Float) = 1 } }", "Syntax error in S: color at line 1"},
        {"Shader \"S\" { Properties {\n_T (\"\", 2D) = \"\"\n_C (\"\", Color) = (1,1,1) } }",
         "Syntax error in S: Color at line 3"},
        {"Shader \"S\" { SubShader { Pass { } } } /* open",
         "Block comment not closed (EOF in comment) at line 1"},
        {"Shader \"S\" { SubShader { Pass { BindChannels { Bind \"Color\", normal } } } }",
         "Invalid channel binding (COLOR to 3)"},
        {"Shader \"S\" { SubShader { ScriptPass { } } }",
         "Syntax error in S: No ScriptName given in ScriptPass at line 1"},
        {"Shader \"S\" { SubShader { Pass { Program \"\" { \"garbage in here\" } } } }",
         "Unrecognized program string: garbage in ..."},
        {"Shader \"S\" { }", "Shader 'S': no subshaders can run on this graphics card"},
        {"Shader \"S\" { SubShader { Pass { Blend ConstantColor Zero } } }", "no subshaders can run"},
        {"Shader \"S\" { SubShader { Pass { Program \"\" { SubProgram \"x\" { \"!!ARBfp1.0\" } } } } }",
         "no subshaders can run"},
        {"Shader \"S\" { SubShader { UsePass \"Nowhere\" } }",
         "UsePass: unable to separate shader/passname part in 'Nowhere'"},
    };
    for (const Case& c : cases)
        EXPECT_NE(ErrorOf(c.text).find(c.error), std::string::npos) << c.text << "\n" << ErrorOf(c.text);

    EXPECT_EQ(ErrorOf("Shader \"S\" { Fallback Off }"), "");
    EXPECT_FALSE(ParseShader("Shader \"S\" { Fallback Off }"));
    // A failed text leaves nothing behind.
    EXPECT_TRUE(ParseState(""));
    EXPECT_EQ(gCurrentShader, nullptr);

    std::string deep = "Shader \"S\" {";
    for (int i = 0; i < 100'000; ++i) deep += "Category {";
    EXPECT_NE(ErrorOf(deep).find("Syntax error in S: Category at line 1"), std::string::npos);
}

TEST_F(ShaderParser, RenderQueues) {
    struct Case {
        const char* text;
        int32_t value;
    };
    const Case cases[] = {{"Transparent", 3000}, {"Geometry+1", 2001}, {"Overlay-10", 3990},
                          {"Geometry 5", 2005},  {"Background", 1000}, {"Transparent+1x", 3001},
                          {"Geometry+", -1},     {"Opaque", -1}};
    for (const Case& c : cases) {
        int32_t value = -1;
        EXPECT_EQ(ParseRenderQueue(c.text, value), c.value != -1) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
}

TEST_F(ShaderParser, ChoosesTheSubShaderWithinTheLevelOfDetail) {
    const std::unique_ptr<IntShader> shader = ParseShader(R"(Shader "LOD" {
        SubShader { LOD 300 Pass { Tags { "LightMode" = "Pixel" } } }
        SubShader { LOD 200 Tags { "Queue" = "transparent+1" "IgnoreProjector" = "TRUE" } Pass { } }
        SubShader { LOD 100 Tags { "Queue" = "Foo" } Pass { Tags { "LightMode" = "never" "LightTexCount" = "123" } } } })");
    ASSERT_TRUE(shader);
    shader->ChooseSubShader();
    EXPECT_EQ(shader->GetChosenSubShader(), 0);
    shader->SetMaximumLOD(250);
    EXPECT_EQ(shader->GetChosenSubShader(), 1);
    EXPECT_EQ(shader->GetRenderQueue(), 3001);
    EXPECT_TRUE(shader->IgnoresProjectors());
    EXPECT_EQ(shader->GetPass(1, 0)->GetLightMode(), kLightModeVertexOrNone);

    testing::internal::CaptureStdout();
    shader->SetMaximumLOD(50);
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_EQ(shader->GetChosenSubShader(), 2);
    EXPECT_EQ(shader->GetRenderQueue(), 2000);
    EXPECT_NE(output.find("Undefined Queue: 'Foo'"), std::string::npos);
    EXPECT_NE(output.find("Invalid lightMode: never"), std::string::npos);
    EXPECT_NE(output.find("Invalid character in LightTexCount - must be 0, 1, or 2"), std::string::npos);
    EXPECT_EQ(shader->GetPass(2, 0)->GetLightMode(), kLightModeVertexOnly);
}

TEST_F(ShaderParser, ShadowPassesMayFail) {
    const char* program = R"(Pass { Tags { "LightMode" = "ShadowCaster" } Program "" { "!!GLSL" } })";
    const std::unique_ptr<IntShader> shader =
        ParseShader(std::string("Shader \"S\" { SubShader { Pass { } ") + program + "} }");
    ASSERT_TRUE(shader);
    EXPECT_EQ(shader->GetSubShader(0)->GetPasses().size(), 2u);
    EXPECT_EQ(shader->GetSubShader(0)->GetSupportedPassCount(), 1);
}

TEST_F(ShaderParser, BindsChannels) {
    struct Case {
        const char* pass;
        uint32_t targets;
        uint32_t sources;
    };
    const Case cases[] = {
        {"", 1u << 1, 1u << 0},
        {"Lighting On ColorMaterial AmbientAndDiffuse", 1u << 1 | 1u << 2 | 1u << 3, 7},
        {"SetTexture [_Plain] { } SetTexture [_Sphere] { }", 1u << 1 | 1u << 3 | 1u << 5, 1 | 2 | 8},
        {"BindChannels { Bind \"Vertex\", vertex Bind \"texcoord1\", texcoord } "
         "SetTexture [_Plain] { } SetTexture [_Sphere] { } SetTexture [_Plain] { }",
         1u << 1 | 1u << 5 | 1u << 7, 1 | 16},
    };
    for (const Case& c : cases) {
        const std::unique_ptr<IntShader> shader =
            ParseShader(std::string("Shader \"S\" { Properties { _Plain (\"\", 2D) = \"\" { } "
                                    "_Sphere (\"\", 2D) = \"\" { TexGen SphereMap } } SubShader { Pass { ") +
                        c.pass + " } } }");
        ASSERT_TRUE(shader) << c.pass;
        const VertexChannelBindings& bindings = shader->GetSubShader(0)->GetChannelBindings();
        EXPECT_EQ(bindings.GetTargetMask(), c.targets) << c.pass;
        EXPECT_EQ(bindings.GetSourceMask(), c.sources) << c.pass;
    }
}

}  // namespace
