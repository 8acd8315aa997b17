#include <gtest/gtest.h>

#include <cstdio>

#include "External/lumishade/Library/LumishadeErrors.h"
#include "External/lumishade/Library/LumishadeScanner.h"

using Lumishade::Token;
using Lumishade::TokenKind;

// Lists a text's tokens, each followed by its value or number; names and strings show their content.
static std::string Scan(const std::string& text) {
    std::string result;
    PushIncludeFile(text.c_str(), false);
    for (Token token = LumishadeLex(); !token.Is(TokenKind::kEnd); token = LumishadeLex()) {
        if (!result.empty()) result += ' ';
        char number[32];
        switch (token.kind) {
            case TokenKind::kName:
                result += "name:" + token.content;
                break;
            case TokenKind::kPropertyReference:
                result += "property:" + token.content;
                break;
            case TokenKind::kString:
                result += "string:" + token.content;
                break;
            case TokenKind::kNumber:
                std::snprintf(number, sizeof number, "%g", token.number);
                result += number;
                break;
            case TokenKind::kCharacter:
                result += token.character;
                break;
            default:
                result += "<" + token.text + "=" + std::to_string(token.value) + ">";
        }
    }
    PopIncludeFile();
    return result;
}

TEST(Scanner, WordsDependOnTheMode) {
    struct Case {
        const char* text;
        const char* tokens;
    };
    const Case cases[] = {
        {"SUBSHADER SubShader subshaders", "<SUBSHADER=0> <SubShader=0> name:subshaders"},
        {"#include _a1#", "name:#include name:_a1#"},
        {"1 -2 3. .5 -.5 1e5 - 5 1.2.3", "1 -2 3 0.5 -0.5 1 name:e5 - 5 1.2 0.3"},
        {"[_A] [ _A] [] \"a\\\" \"b", "property:_A [ name:_A ] [ ] string:a\\ \" name:b"},
        {"ZTest True ZTest False ZTest Always true",
         "<ZTest=0> <True=4> <ZTest=0> <False=0> <ZTest=0> <Always=8> <true=0>"},
        {"AlphaTest Always Allways 1", "<AlphaTest=0> name:Always <Allways=8> 1"},
        {"ColorMask 0 ColorMask RGB ColorMask rr0 ColorMask Off rgbx a",
         "<ColorMask=0> <0=0> <ColorMask=0> <RGB=14> <ColorMask=0> <rr0=8> <ColorMask=0> name:Off name:rgbx "
         "<a=1>"},
        {"2D \"x\" color } color", "<2D=2> string:x name:color } <color=0>"},
        {"2.5 3d", "2.5 <3d=3>"},
        {"SetTexture [_A] { combine previous alpha * texture  alpha }",
         "<SetTexture=0> property:_A { <combine=0> <previous alpha=4> * <texture=1> name:alpha }"},
        {"SetTexture [_A] { Matrix [_M] combine } combine",
         "<SetTexture=0> property:_A { <Matrix=0> property:_M <combine=0> } name:combine"},
        {"any \"\" { matrix { scale (1, 2) } lightmapmode } scale",
         "<any=6> string: { <matrix=0> { <scale=0> ( 1 , 2 ) } <lightmapmode=0> } name:scale"},
        {"Matrix [_M] Fog { Mode Exp2 Range 1 } exp2",
         "<Matrix=0> property:_M <Fog=0> { <Mode=0> <Exp2=3> <Range=0> 1 } name:exp2"},
        {"Bind \"Vertex\", TexCoord1 texcoord1", "<Bind=0> string:Vertex , <TexCoord1=6> name:texcoord1"},
        {"2d \"\" { TexGen CubeNormal combine }", "<2d=2> string: { <TexGen=0> <CubeNormal=5> <combine=0> }"},
        {"/**/a/*/*/b//c\nd", "name:a name:b name:d"},
    };
    for (const Case& c : cases) EXPECT_EQ(Scan(c.text), c.tokens) << c.text;
}

// After these two words the scanner looks for the next word that it knows, and echoes what lies before it.
TEST(Scanner, DepthWriteAndColorMaterialSearchForTheirWord) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(Scan("ZWrite Xon ZWrite\nOnx"), "<ZWrite=0> <on=1> <ZWrite=0> <On=1> name:x");
    EXPECT_EQ(Scan("ColorMaterial AmbientAndDiffuse"), "<ColorMaterial=0> <AmbientAndDiffuse=5>");
    EXPECT_EQ(Scan("ZWrite nothing"), "<ZWrite=0>");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), " X\n  nothing");
}

TEST(Scanner, CountsLines) {
    struct Case {
        const char* text;
        int line;
    };
    const Case cases[] = {
        {"a", 1},
        {"\r\n\n\r\n\ra", 4},
        {"// comment\na", 2},
        {"/* \r\n \n\r *\n*/a", 5},
        {"/*\r*/a", 2},
        {"\"x\n\n\" a", 1},
        {"#line 40\na", 40},
        {"#LINE 1 2\n\na", 13},
        {"#line xa", 0},
        {"#lines\na", 2},
        {"#line 99999999999999999999\na", 999'999'999},
    };
    for (const Case& c : cases) {
        PushIncludeFile(c.text, false);
        Token token = LumishadeLex();
        while (!token.Is(TokenKind::kEnd) && token.text != "a") token = LumishadeLex();
        EXPECT_EQ(token.text, "a") << c.text;
        EXPECT_EQ(GetLumishadeLine(), c.line) << c.text;
        PopIncludeFile();
    }
}

TEST(Scanner, ReportsAnOpenCommentOnce) {
    ClearLumishadeErrors();
    SetLumishadeShaderName("Name");
    testing::internal::CaptureStdout();
    EXPECT_EQ(Scan("a\n/* b"), "name:a");
    const std::string report = testing::internal::GetCapturedStdout();
    EXPECT_EQ(
        report.find(
            "Lumishade error: Syntax error in Name: Block comment not closed (EOF in comment) at line 2"),
        0u);
    EXPECT_TRUE(HasLumishadeErrors());
}
