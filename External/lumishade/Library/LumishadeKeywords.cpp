#include "External/lumishade/Library/LumishadeKeywords.h"

#include <algorithm>

namespace Lumishade {
namespace {

using enum TokenKind;

constexpr uint32_t In(ScannerMode mode) {
    return 1u << static_cast<uint32_t>(mode);
}

constexpr uint32_t kGeneral = In(ScannerMode::General);
constexpr uint32_t kAlphaTest = In(ScannerMode::AlphaTest);
constexpr uint32_t kDepthTest = In(ScannerMode::DepthTest);
constexpr uint32_t kTexture = In(ScannerMode::Texture);
constexpr uint32_t kFog = In(ScannerMode::Fog);
constexpr uint32_t kMatrixBlock = In(ScannerMode::MatrixBlock);
constexpr uint32_t kDepthWrite = In(ScannerMode::DepthWrite);
constexpr uint32_t kColorMaterial = In(ScannerMode::ColorMaterial);
constexpr uint32_t kTexGen = In(ScannerMode::TexGen);
constexpr uint32_t kChannel = In(ScannerMode::Channel);
// The general words stay keywords in the modes that only add some of their own.
constexpr uint32_t kWords = kGeneral | kTexGen | kChannel | kMatrixBlock;

const Keyword kKeywords[] = {
    {"shader", kWords, Shader},
    {"properties", kWords, Properties},
    {"category", kWords, Category},
    {"subshader", kWords, SubShader},
    {"fallback", kWords, Fallback},
    {"pass", kWords, Pass},
    {"grabpass", kWords, GrabPass},
    {"offscreenpass", kWords, OffScreenPass},
    {"scriptpass", kWords, ScriptPass},
    {"scriptname", kWords, ScriptName},
    {"usepass", kWords, UsePass},
    {"tags", kWords, Tags},
    {"lod", kWords, LOD},
    {"name", kWords, NameCommand},
    {"texcount", kWords, TexCount},
    {"float", kWords, Float},
    {"range", kWords | kFog, Range},
    {"vector", kWords, Vector},
    {"static", kWords, Static},
    {"color", (kWords & ~kChannel) | kFog, Color},
    {"on", kWords, On},
    {"true", kWords, On},
    {"off", kWords, Off},
    {"false", kWords, Off},
    {"bindchannels", kWords, BindChannels},
    {"bind", kWords, Bind, 0, ScannerMode::Channel},
    {"bind", kTexture, Bind},
    {"shademodel", kWords, ShadeModel},
    {"flat", kWords, Flat},
    {"smooth", kWords, Smooth},
    {"separatespecular", kWords, SeparateSpecular},
    {"seperatespecular", kWords, SeparateSpecular},
    {"offset", kWords, Offset},
    {"zwrite", kWords, ZWrite, 0, ScannerMode::DepthWrite},
    {"ztest", kWords, ZTest, 0, ScannerMode::DepthTest},
    {"fog", kWords, Fog, 0, ScannerMode::Fog},
    {"colormask", kWords, ColorMask, 0, ScannerMode::ColorMask},
    {"alphatest", kWords, AlphaTest, 0, ScannerMode::AlphaTest},
    {"alphatomask", kWords, AlphaToMask},
    {"cull", kWords, Cull},
    {"front", kWords, CullFace, 1},
    {"back", kWords, CullFace, 2},
    {"material", kWords, Material},
    {"ambient", kWords, Ambient},
    {"diffuse", kWords, Diffuse},
    {"specular", kWords, Specular},
    {"emission", kWords, Emission},
    {"shininess", kWords, Shininess},
    {"matrix", kWords | kTexture, Matrix, 0, ScannerMode::Matrix},
    {"blend", kWords, Blend},
    {"blendcolor", kWords, BlendColor},
    {"lighting", kWords, Lighting},
    {"colormaterial", kWords, ColorMaterial, 0, ScannerMode::ColorMaterial},
    {"texturesize", kWords, TextureSize},
    {"texturescale", kWords, TextureScale},
    {"borderscale", kWords, BorderScale},
    {"texturename", kWords, TextureName},
    {"clearcolor", kWords, ClearColor},
    {"cleardepth", kWords, ClearDepth},
    {"program", kWords, Program},
    {"subprogram", kWords, SubProgram},
    {"local", kWords, Local},
    {"keywords", kWords, Keywords},

    {"zero", kWords, BlendFactor, 0},
    {"one", kWords, BlendFactor, 1},
    {"dstcolor", kWords, BlendFactor, 2},
    {"srccolor", kWords, BlendFactor, 3},
    {"oneminusdstcolor", kWords, BlendFactor, 4},
    {"srcalpha", kWords, BlendFactor, 5},
    {"oneminussrccolor", kWords, BlendFactor, 6},
    {"dstalpha", kWords, BlendFactor, 7},
    {"oneminusdstalpha", kWords, BlendFactor, 8},
    {"srcalphasaturate", kWords, BlendFactor, 9},
    {"oneminussrcalpha", kWords, BlendFactor, 10},
    {"constantcolor", kWords, BlendFactor, 11},
    {"oneminusconstantcolor", kWords, BlendFactor, 12},
    {"constantalpha", kWords, BlendFactor, 13},
    {"oneminusconstantalpha", kWords, BlendFactor, 14},
    {"appsrcadd", kWords, BlendFactor, 15},
    {"appdstadd", kWords, BlendFactor, 16},

    {"settexture", kGeneral | kTexture, SetTexture, 0, ScannerMode::Texture},
    {"2d", kGeneral | kTexture, TextureKind, 2, ScannerMode::Texture},
    {"3d", kGeneral | kTexture, TextureKind, 3, ScannerMode::Texture},
    {"cube", kGeneral | kTexture, TextureKind, 4, ScannerMode::Texture},
    {"rect", kGeneral | kTexture, TextureKind, 5, ScannerMode::Texture},
    {"any", kGeneral | kTexture, TextureKind, 6, ScannerMode::Texture},

    {"constantcolor", kTexture, ConstantColor},
    {"combine", kTexture, Combine},
    {"previous", kTexture, TextureSource, 0},
    {"texture", kTexture, TextureSource, 1},
    {"constant", kTexture, TextureSource, 2},
    {"primary", kTexture, TextureSource, 3},
    {"previous alpha", kTexture, TextureSource, 4},
    {"texture alpha", kTexture, TextureSource, 5},
    {"constant alpha", kTexture, TextureSource, 6},
    {"primary alpha", kTexture, TextureSource, 7},
    {"one", kTexture, One},
    {"quad", kTexture, Quad},
    {"double", kTexture, Double},
    {"lerp", kTexture, Lerp},
    {"dot3", kTexture, Dot3},
    {"dot3rgba", kTexture, Dot3RGBA},
    {"lightmapmode", kTexture, LightmapMode},
    {"texgen", kTexture, TexGen, 0, ScannerMode::TexGen},

    // With two l in the alpha test and one in the depth test; stored texts rely on both.
    {"never", kAlphaTest | kDepthTest, Comparison, 1, ScannerMode::General},
    {"less", kAlphaTest | kDepthTest, Comparison, 2, ScannerMode::General},
    {"equal", kAlphaTest | kDepthTest, Comparison, 3, ScannerMode::General},
    {"lequal", kAlphaTest | kDepthTest, Comparison, 4, ScannerMode::General},
    {"greater", kAlphaTest | kDepthTest, Comparison, 5, ScannerMode::General},
    {"notequal", kAlphaTest | kDepthTest, Comparison, 6, ScannerMode::General},
    {"gequal", kAlphaTest | kDepthTest, Comparison, 7, ScannerMode::General},
    {"allways", kAlphaTest, Comparison, 8, ScannerMode::General},
    {"always", kDepthTest, Comparison, 8, ScannerMode::General},
    {"false", kDepthTest, Comparison, 0, ScannerMode::General},
    {"true", kDepthTest, Comparison, 4, ScannerMode::General},
    {"off", kAlphaTest, Off, 0, ScannerMode::General},

    {"mode", kFog, Mode},
    {"density", kFog, Density},
    {"off", kFog, FogMode, 0},
    {"linear", kFog, FogMode, 1},
    {"exp", kFog, FogMode, 2},
    {"exp2", kFog, FogMode, 3},

    {"off", kDepthWrite, DepthWriteMode, 0, ScannerMode::General},
    {"on", kDepthWrite, DepthWriteMode, 1, ScannerMode::General},
    {"app", kDepthWrite, DepthWriteMode, 2, ScannerMode::General},

    {"ambient", kColorMaterial, ColorMaterialMode, 1, ScannerMode::General},
    {"diffuse", kColorMaterial, ColorMaterialMode, 2, ScannerMode::General},
    {"specular", kColorMaterial, ColorMaterialMode, 3, ScannerMode::General},
    {"emission", kColorMaterial, ColorMaterialMode, 4, ScannerMode::General},
    {"ambientanddiffuse", kColorMaterial, ColorMaterialMode, 5, ScannerMode::General},

    {"spheremap", kTexGen, TexGenMode, 1, ScannerMode::Texture},
    {"objectlinear", kTexGen, TexGenMode, 2, ScannerMode::Texture},
    {"eyelinear", kTexGen, TexGenMode, 3, ScannerMode::Texture},
    {"cubereflect", kTexGen, TexGenMode, 4, ScannerMode::Texture},
    {"cubenormal", kTexGen, TexGenMode, 5, ScannerMode::Texture},

    {"vertex", kChannel, Channel, 1, ScannerMode::General},
    {"color", kChannel, Channel, 2, ScannerMode::General},
    {"color0", kChannel, Channel, 2, ScannerMode::General},
    {"normal", kChannel, Channel, 3, ScannerMode::General},
    {"texcoord", kChannel, Channel, 4, ScannerMode::General},
    {"texcoord0", kChannel, Channel, 5, ScannerMode::General},
    {"texcoord1", kChannel, Channel, 6, ScannerMode::General},
    {"texcoord2", kChannel, Channel, 7, ScannerMode::General},
    {"texcoord3", kChannel, Channel, 8, ScannerMode::General},
    {"texcoord4", kChannel, Channel, 9, ScannerMode::General},
    {"texcoord5", kChannel, Channel, 10, ScannerMode::General},
    {"texcoord6", kChannel, Channel, 11, ScannerMode::General},
    {"texcoord7", kChannel, Channel, 12, ScannerMode::General},
    {"attr0", kChannel, Channel, 13, ScannerMode::General},
    {"attr1", kChannel, Channel, 14, ScannerMode::General},
    {"attr2", kChannel, Channel, 15, ScannerMode::General},
    {"attr3", kChannel, Channel, 16, ScannerMode::General},
    {"attr4", kChannel, Channel, 17, ScannerMode::General},
    {"attr5", kChannel, Channel, 18, ScannerMode::General},
    {"attr6", kChannel, Channel, 19, ScannerMode::General},
    {"attr7", kChannel, Channel, 20, ScannerMode::General},
    {"attr8", kChannel, Channel, 21, ScannerMode::General},
    {"attr9", kChannel, Channel, 22, ScannerMode::General},
    {"attr10", kChannel, Channel, 23, ScannerMode::General},
    {"attr11", kChannel, Channel, 24, ScannerMode::General},
    {"attr12", kChannel, Channel, 25, ScannerMode::General},
    {"attr13", kChannel, Channel, 26, ScannerMode::General},
    {"attr14", kChannel, Channel, 27, ScannerMode::General},
    {"attr15", kChannel, Channel, 28, ScannerMode::General},

    {"scale", kMatrixBlock, Scale},
    {"translate", kMatrixBlock, Translate},
};

char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

}  // namespace

const Keyword* FindKeyword(std::string_view text, ScannerMode mode) {
    const Keyword* longest = nullptr;
    for (const Keyword& keyword : kKeywords) {
        if (!(keyword.modes & In(mode)) || text.size() < keyword.text.size()) continue;
        const bool matches =
            std::ranges::equal(text.substr(0, keyword.text.size()), keyword.text, {}, ToLower);
        if (matches && (!longest || keyword.text.size() > longest->text.size())) longest = &keyword;
    }
    return longest;
}

}  // namespace Lumishade
