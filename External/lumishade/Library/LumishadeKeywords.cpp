#include "External/lumishade/Library/LumishadeKeywords.h"

#include <algorithm>
#include "Runtime/GfxDevice/RenderStateTypes.h"
#include "Runtime/GfxDevice/TextureCombiners.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/GfxDevice/VertexChannelBindings.h"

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
// General keywords remain valid in the modes that only add keywords.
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
    {"front", kWords, CullFace, kCullFront},
    {"back", kWords, CullFace, kCullBack},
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

    {"zero", kWords, BlendFactor, kBlendZero},
    {"one", kWords, BlendFactor, kBlendOne},
    {"dstcolor", kWords, BlendFactor, kBlendDstColor},
    {"srccolor", kWords, BlendFactor, kBlendSrcColor},
    {"oneminusdstcolor", kWords, BlendFactor, kBlendOneMinusDstColor},
    {"srcalpha", kWords, BlendFactor, kBlendSrcAlpha},
    {"oneminussrccolor", kWords, BlendFactor, kBlendOneMinusSrcColor},
    {"dstalpha", kWords, BlendFactor, kBlendDstAlpha},
    {"oneminusdstalpha", kWords, BlendFactor, kBlendOneMinusDstAlpha},
    {"srcalphasaturate", kWords, BlendFactor, kBlendSrcAlphaSaturate},
    {"oneminussrcalpha", kWords, BlendFactor, kBlendOneMinusSrcAlpha},
    {"constantcolor", kWords, BlendFactor, kBlendConstantColor},
    {"oneminusconstantcolor", kWords, BlendFactor, kBlendOneMinusConstantColor},
    {"constantalpha", kWords, BlendFactor, kBlendConstantAlpha},
    {"oneminusconstantalpha", kWords, BlendFactor, kBlendOneMinusConstantAlpha},
    {"appsrcadd", kWords, BlendFactor, kBlendAppSrcAdd},
    {"appdstadd", kWords, BlendFactor, kBlendAppDstAdd},

    {"settexture", kGeneral | kTexture, SetTexture, 0, ScannerMode::Texture},
    {"2d", kGeneral | kTexture, TextureKind, kTextureDimension2D, ScannerMode::Texture},
    {"3d", kGeneral | kTexture, TextureKind, kTextureDimension3D, ScannerMode::Texture},
    {"cube", kGeneral | kTexture, TextureKind, kTextureDimensionCube, ScannerMode::Texture},
    {"rect", kGeneral | kTexture, TextureKind, kTextureDimensionRectangle, ScannerMode::Texture},
    {"any", kGeneral | kTexture, TextureKind, kTextureDimensionAny, ScannerMode::Texture},

    {"constantcolor", kTexture, ConstantColor},
    {"combine", kTexture, Combine},
    {"previous", kTexture, TextureSource, kCombinePrevious},
    {"texture", kTexture, TextureSource, kCombineTexture},
    {"constant", kTexture, TextureSource, kCombineConstant},
    {"primary", kTexture, TextureSource, kCombinePrimary},
    {"previous alpha", kTexture, TextureSource, kCombinePrevious | kCombineAlpha},
    {"texture alpha", kTexture, TextureSource, kCombineTexture | kCombineAlpha},
    {"constant alpha", kTexture, TextureSource, kCombineConstant | kCombineAlpha},
    {"primary alpha", kTexture, TextureSource, kCombinePrimary | kCombineAlpha},
    {"one", kTexture, One},
    {"quad", kTexture, Quad},
    {"double", kTexture, Double},
    {"lerp", kTexture, Lerp},
    {"dot3", kTexture, Dot3},
    {"dot3rgba", kTexture, Dot3RGBA},
    {"lightmapmode", kTexture, LightmapMode},
    {"texgen", kTexture, TexGen, 0, ScannerMode::TexGen},

    // With two l in the alpha test and one in the depth test; stored texts rely on both.
    {"never", kAlphaTest | kDepthTest, Comparison, kCompareNever, ScannerMode::General},
    {"less", kAlphaTest | kDepthTest, Comparison, kCompareLess, ScannerMode::General},
    {"equal", kAlphaTest | kDepthTest, Comparison, kCompareEqual, ScannerMode::General},
    {"lequal", kAlphaTest | kDepthTest, Comparison, kCompareLessEqual, ScannerMode::General},
    {"greater", kAlphaTest | kDepthTest, Comparison, kCompareGreater, ScannerMode::General},
    {"notequal", kAlphaTest | kDepthTest, Comparison, kCompareNotEqual, ScannerMode::General},
    {"gequal", kAlphaTest | kDepthTest, Comparison, kCompareGreaterEqual, ScannerMode::General},
    {"allways", kAlphaTest, Comparison, kCompareAlways, ScannerMode::General},
    {"always", kDepthTest, Comparison, kCompareAlways, ScannerMode::General},
    {"false", kDepthTest, Comparison, kCompareDisabled, ScannerMode::General},
    {"true", kDepthTest, Comparison, kCompareLessEqual, ScannerMode::General},
    {"off", kAlphaTest, Off, 0, ScannerMode::General},

    {"mode", kFog, Mode},
    {"density", kFog, Density},
    {"off", kFog, FogMode, kFogOff},
    {"linear", kFog, FogMode, kFogLinear},
    {"exp", kFog, FogMode, kFogExp},
    {"exp2", kFog, FogMode, kFogExp2},

    {"off", kDepthWrite, DepthWriteMode, kDepthWriteOff, ScannerMode::General},
    {"on", kDepthWrite, DepthWriteMode, kDepthWriteOn, ScannerMode::General},
    {"app", kDepthWrite, DepthWriteMode, kDepthWriteFirstPass, ScannerMode::General},

    {"ambient", kColorMaterial, ColorMaterialMode, kColorMaterialAmbient, ScannerMode::General},
    {"diffuse", kColorMaterial, ColorMaterialMode, kColorMaterialDiffuse, ScannerMode::General},
    {"specular", kColorMaterial, ColorMaterialMode, kColorMaterialSpecular, ScannerMode::General},
    {"emission", kColorMaterial, ColorMaterialMode, kColorMaterialEmission, ScannerMode::General},
    {"ambientanddiffuse", kColorMaterial, ColorMaterialMode, kColorMaterialAmbientAndDiffuse,
     ScannerMode::General},

    {"spheremap", kTexGen, TexGenMode, kTexGenSphereMap, ScannerMode::Texture},
    {"objectlinear", kTexGen, TexGenMode, kTexGenObjectLinear, ScannerMode::Texture},
    {"eyelinear", kTexGen, TexGenMode, kTexGenEyeLinear, ScannerMode::Texture},
    {"cubereflect", kTexGen, TexGenMode, kTexGenCubeReflect, ScannerMode::Texture},
    {"cubenormal", kTexGen, TexGenMode, kTexGenCubeNormal, ScannerMode::Texture},

    {"vertex", kChannel, Channel, kTargetVertex, ScannerMode::General},
    {"color", kChannel, Channel, kTargetColor, ScannerMode::General},
    {"color0", kChannel, Channel, kTargetColor, ScannerMode::General},
    {"normal", kChannel, Channel, kTargetNormal, ScannerMode::General},
    {"texcoord", kChannel, Channel, kTargetTexCoord, ScannerMode::General},
    {"texcoord0", kChannel, Channel, kTargetTexCoord0, ScannerMode::General},
    {"texcoord1", kChannel, Channel, kTargetTexCoord0 + 1, ScannerMode::General},
    {"texcoord2", kChannel, Channel, kTargetTexCoord0 + 2, ScannerMode::General},
    {"texcoord3", kChannel, Channel, kTargetTexCoord0 + 3, ScannerMode::General},
    {"texcoord4", kChannel, Channel, kTargetTexCoord0 + 4, ScannerMode::General},
    {"texcoord5", kChannel, Channel, kTargetTexCoord0 + 5, ScannerMode::General},
    {"texcoord6", kChannel, Channel, kTargetTexCoord0 + 6, ScannerMode::General},
    {"texcoord7", kChannel, Channel, kTargetTexCoord0 + 7, ScannerMode::General},
    {"attr0", kChannel, Channel, kTargetAttribute0, ScannerMode::General},
    {"attr1", kChannel, Channel, kTargetAttribute0 + 1, ScannerMode::General},
    {"attr2", kChannel, Channel, kTargetAttribute0 + 2, ScannerMode::General},
    {"attr3", kChannel, Channel, kTargetAttribute0 + 3, ScannerMode::General},
    {"attr4", kChannel, Channel, kTargetAttribute0 + 4, ScannerMode::General},
    {"attr5", kChannel, Channel, kTargetAttribute0 + 5, ScannerMode::General},
    {"attr6", kChannel, Channel, kTargetAttribute0 + 6, ScannerMode::General},
    {"attr7", kChannel, Channel, kTargetAttribute0 + 7, ScannerMode::General},
    {"attr8", kChannel, Channel, kTargetAttribute0 + 8, ScannerMode::General},
    {"attr9", kChannel, Channel, kTargetAttribute0 + 9, ScannerMode::General},
    {"attr10", kChannel, Channel, kTargetAttribute0 + 10, ScannerMode::General},
    {"attr11", kChannel, Channel, kTargetAttribute0 + 11, ScannerMode::General},
    {"attr12", kChannel, Channel, kTargetAttribute0 + 12, ScannerMode::General},
    {"attr13", kChannel, Channel, kTargetAttribute0 + 13, ScannerMode::General},
    {"attr14", kChannel, Channel, kTargetAttribute0 + 14, ScannerMode::General},
    {"attr15", kChannel, Channel, kTargetAttribute0 + 15, ScannerMode::General},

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
