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

constexpr uint32_t kInGeneral = In(ScannerMode::kGeneral);
constexpr uint32_t kInAlphaTest = In(ScannerMode::kAlphaTest);
constexpr uint32_t kInDepthTest = In(ScannerMode::kDepthTest);
constexpr uint32_t kInTexture = In(ScannerMode::kTexture);
constexpr uint32_t kInFog = In(ScannerMode::kFog);
constexpr uint32_t kInMatrixBlock = In(ScannerMode::kMatrixBlock);
constexpr uint32_t kInDepthWrite = In(ScannerMode::kDepthWrite);
constexpr uint32_t kInColorMaterial = In(ScannerMode::kColorMaterial);
constexpr uint32_t kInTexGen = In(ScannerMode::kTexGen);
constexpr uint32_t kInChannel = In(ScannerMode::kChannel);
// General keywords remain valid in the modes that only add keywords.
constexpr uint32_t kWords = kInGeneral | kInTexGen | kInChannel | kInMatrixBlock;

const Keyword kKeywordTable[] = {
    {"shader", kWords, kShader},
    {"properties", kWords, kProperties},
    {"category", kWords, kCategory},
    {"subshader", kWords, kSubShader},
    {"fallback", kWords, kFallback},
    {"pass", kWords, kPass},
    {"grabpass", kWords, kGrabPass},
    {"offscreenpass", kWords, kOffScreenPass},
    {"scriptpass", kWords, kScriptPass},
    {"scriptname", kWords, kScriptName},
    {"usepass", kWords, kUsePass},
    {"tags", kWords, kTags},
    {"lod", kWords, kLOD},
    {"name", kWords, kNameCommand},
    {"texcount", kWords, kTexCount},
    {"float", kWords, kFloat},
    {"range", kWords | kInFog, kRange},
    {"vector", kWords, kVector},
    {"static", kWords, kStatic},
    {"color", (kWords & ~kInChannel) | kInFog, kColor},
    {"on", kWords, kOn},
    {"true", kWords, kOn},
    {"off", kWords, kOff},
    {"false", kWords, kOff},
    {"bindchannels", kWords, kBindChannels},
    {"bind", kWords, kBind, 0, ScannerMode::kChannel},
    {"bind", kInTexture, kBind},
    {"shademodel", kWords, kShadeModel},
    {"flat", kWords, kFlat},
    {"smooth", kWords, kSmooth},
    {"separatespecular", kWords, kSeparateSpecular},
    {"seperatespecular", kWords, kSeparateSpecular},
    {"offset", kWords, kOffset},
    {"zwrite", kWords, kZWrite, 0, ScannerMode::kDepthWrite},
    {"ztest", kWords, kZTest, 0, ScannerMode::kDepthTest},
    {"fog", kWords, kFog, 0, ScannerMode::kFog},
    {"colormask", kWords, kColorMask, 0, ScannerMode::kColorMask},
    {"alphatest", kWords, kAlphaTest, 0, ScannerMode::kAlphaTest},
    {"alphatomask", kWords, kAlphaToMask},
    {"cull", kWords, kCull},
    {"front", kWords, kCullFace, kCullFront},
    {"back", kWords, kCullFace, kCullBack},
    {"material", kWords, kMaterial},
    {"ambient", kWords, kAmbient},
    {"diffuse", kWords, kDiffuse},
    {"specular", kWords, kSpecular},
    {"emission", kWords, kEmission},
    {"shininess", kWords, kShininess},
    {"matrix", kWords | kInTexture, kMatrix, 0, ScannerMode::kMatrix},
    {"blend", kWords, kBlend},
    {"blendcolor", kWords, kBlendColor},
    {"lighting", kWords, kLighting},
    {"colormaterial", kWords, kColorMaterial, 0, ScannerMode::kColorMaterial},
    {"texturesize", kWords, kTextureSize},
    {"texturescale", kWords, kTextureScale},
    {"borderscale", kWords, kBorderScale},
    {"texturename", kWords, kTextureName},
    {"clearcolor", kWords, kClearColor},
    {"cleardepth", kWords, kClearDepth},
    {"program", kWords, kProgram},
    {"subprogram", kWords, kSubProgram},
    {"local", kWords, kLocal},
    {"keywords", kWords, kKeywords},

    {"zero", kWords, kBlendFactor, kBlendZero},
    {"one", kWords, kBlendFactor, kBlendOne},
    {"dstcolor", kWords, kBlendFactor, kBlendDstColor},
    {"srccolor", kWords, kBlendFactor, kBlendSrcColor},
    {"oneminusdstcolor", kWords, kBlendFactor, kBlendOneMinusDstColor},
    {"srcalpha", kWords, kBlendFactor, kBlendSrcAlpha},
    {"oneminussrccolor", kWords, kBlendFactor, kBlendOneMinusSrcColor},
    {"dstalpha", kWords, kBlendFactor, kBlendDstAlpha},
    {"oneminusdstalpha", kWords, kBlendFactor, kBlendOneMinusDstAlpha},
    {"srcalphasaturate", kWords, kBlendFactor, kBlendSrcAlphaSaturate},
    {"oneminussrcalpha", kWords, kBlendFactor, kBlendOneMinusSrcAlpha},
    {"constantcolor", kWords, kBlendFactor, kBlendConstantColor},
    {"oneminusconstantcolor", kWords, kBlendFactor, kBlendOneMinusConstantColor},
    {"constantalpha", kWords, kBlendFactor, kBlendConstantAlpha},
    {"oneminusconstantalpha", kWords, kBlendFactor, kBlendOneMinusConstantAlpha},
    {"appsrcadd", kWords, kBlendFactor, kBlendAppSrcAdd},
    {"appdstadd", kWords, kBlendFactor, kBlendAppDstAdd},

    {"settexture", kInGeneral | kInTexture, kSetTexture, 0, ScannerMode::kTexture},
    {"2d", kInGeneral | kInTexture, kTextureKind, kTextureDimension2D, ScannerMode::kTexture},
    {"3d", kInGeneral | kInTexture, kTextureKind, kTextureDimension3D, ScannerMode::kTexture},
    {"cube", kInGeneral | kInTexture, kTextureKind, kTextureDimensionCube, ScannerMode::kTexture},
    {"rect", kInGeneral | kInTexture, kTextureKind, kTextureDimensionRectangle, ScannerMode::kTexture},
    {"any", kInGeneral | kInTexture, kTextureKind, kTextureDimensionAny, ScannerMode::kTexture},

    {"constantcolor", kInTexture, kConstantColor},
    {"combine", kInTexture, kCombine},
    {"previous", kInTexture, kTextureSource, kCombinePrevious},
    {"texture", kInTexture, kTextureSource, kCombineTexture},
    {"constant", kInTexture, kTextureSource, kCombineConstant},
    {"primary", kInTexture, kTextureSource, kCombinePrimary},
    {"previous alpha", kInTexture, kTextureSource, kCombinePrevious | kCombineAlpha},
    {"texture alpha", kInTexture, kTextureSource, kCombineTexture | kCombineAlpha},
    {"constant alpha", kInTexture, kTextureSource, kCombineConstant | kCombineAlpha},
    {"primary alpha", kInTexture, kTextureSource, kCombinePrimary | kCombineAlpha},
    {"one", kInTexture, kOne},
    {"quad", kInTexture, kQuad},
    {"double", kInTexture, kDouble},
    {"lerp", kInTexture, kLerp},
    {"dot3", kInTexture, kDot3},
    {"dot3rgba", kInTexture, kDot3RGBA},
    {"lightmapmode", kInTexture, kLightmapMode},
    {"texgen", kInTexture, kTexGen, 0, ScannerMode::kTexGen},

    // With two l in the alpha test and one in the depth test; stored texts rely on both.
    {"never", kInAlphaTest | kInDepthTest, kComparison, kCompareNever, ScannerMode::kGeneral},
    {"less", kInAlphaTest | kInDepthTest, kComparison, kCompareLess, ScannerMode::kGeneral},
    {"equal", kInAlphaTest | kInDepthTest, kComparison, kCompareEqual, ScannerMode::kGeneral},
    {"lequal", kInAlphaTest | kInDepthTest, kComparison, kCompareLessEqual, ScannerMode::kGeneral},
    {"greater", kInAlphaTest | kInDepthTest, kComparison, kCompareGreater, ScannerMode::kGeneral},
    {"notequal", kInAlphaTest | kInDepthTest, kComparison, kCompareNotEqual, ScannerMode::kGeneral},
    {"gequal", kInAlphaTest | kInDepthTest, kComparison, kCompareGreaterEqual, ScannerMode::kGeneral},
    {"allways", kInAlphaTest, kComparison, kCompareAlways, ScannerMode::kGeneral},
    {"always", kInDepthTest, kComparison, kCompareAlways, ScannerMode::kGeneral},
    {"false", kInDepthTest, kComparison, kCompareDisabled, ScannerMode::kGeneral},
    {"true", kInDepthTest, kComparison, kCompareLessEqual, ScannerMode::kGeneral},
    {"off", kInAlphaTest, kOff, 0, ScannerMode::kGeneral},

    {"mode", kInFog, kMode},
    {"density", kInFog, kDensity},
    {"off", kInFog, kFogMode, kFogOff},
    {"linear", kInFog, kFogMode, kFogLinear},
    {"exp", kInFog, kFogMode, kFogExp},
    {"exp2", kInFog, kFogMode, kFogExp2},

    {"off", kInDepthWrite, kDepthWriteMode, kDepthWriteOff, ScannerMode::kGeneral},
    {"on", kInDepthWrite, kDepthWriteMode, kDepthWriteOn, ScannerMode::kGeneral},
    {"app", kInDepthWrite, kDepthWriteMode, kDepthWriteFirstPass, ScannerMode::kGeneral},

    {"ambient", kInColorMaterial, kColorMaterialMode, kColorMaterialAmbient, ScannerMode::kGeneral},
    {"diffuse", kInColorMaterial, kColorMaterialMode, kColorMaterialDiffuse, ScannerMode::kGeneral},
    {"specular", kInColorMaterial, kColorMaterialMode, kColorMaterialSpecular, ScannerMode::kGeneral},
    {"emission", kInColorMaterial, kColorMaterialMode, kColorMaterialEmission, ScannerMode::kGeneral},
    {"ambientanddiffuse", kInColorMaterial, kColorMaterialMode, kColorMaterialAmbientAndDiffuse,
     ScannerMode::kGeneral},

    {"spheremap", kInTexGen, kTexGenMode, kTexGenSphereMap, ScannerMode::kTexture},
    {"objectlinear", kInTexGen, kTexGenMode, kTexGenObjectLinear, ScannerMode::kTexture},
    {"eyelinear", kInTexGen, kTexGenMode, kTexGenEyeLinear, ScannerMode::kTexture},
    {"cubereflect", kInTexGen, kTexGenMode, kTexGenCubeReflect, ScannerMode::kTexture},
    {"cubenormal", kInTexGen, kTexGenMode, kTexGenCubeNormal, ScannerMode::kTexture},

    {"vertex", kInChannel, kChannel, kTargetVertex, ScannerMode::kGeneral},
    {"color", kInChannel, kChannel, kTargetColor, ScannerMode::kGeneral},
    {"color0", kInChannel, kChannel, kTargetColor, ScannerMode::kGeneral},
    {"normal", kInChannel, kChannel, kTargetNormal, ScannerMode::kGeneral},
    {"texcoord", kInChannel, kChannel, kTargetTexCoord, ScannerMode::kGeneral},
    {"texcoord0", kInChannel, kChannel, kTargetTexCoord0, ScannerMode::kGeneral},
    {"texcoord1", kInChannel, kChannel, kTargetTexCoord0 + 1, ScannerMode::kGeneral},
    {"texcoord2", kInChannel, kChannel, kTargetTexCoord0 + 2, ScannerMode::kGeneral},
    {"texcoord3", kInChannel, kChannel, kTargetTexCoord0 + 3, ScannerMode::kGeneral},
    {"texcoord4", kInChannel, kChannel, kTargetTexCoord0 + 4, ScannerMode::kGeneral},
    {"texcoord5", kInChannel, kChannel, kTargetTexCoord0 + 5, ScannerMode::kGeneral},
    {"texcoord6", kInChannel, kChannel, kTargetTexCoord0 + 6, ScannerMode::kGeneral},
    {"texcoord7", kInChannel, kChannel, kTargetTexCoord0 + 7, ScannerMode::kGeneral},
    {"attr0", kInChannel, kChannel, kTargetAttribute0, ScannerMode::kGeneral},
    {"attr1", kInChannel, kChannel, kTargetAttribute0 + 1, ScannerMode::kGeneral},
    {"attr2", kInChannel, kChannel, kTargetAttribute0 + 2, ScannerMode::kGeneral},
    {"attr3", kInChannel, kChannel, kTargetAttribute0 + 3, ScannerMode::kGeneral},
    {"attr4", kInChannel, kChannel, kTargetAttribute0 + 4, ScannerMode::kGeneral},
    {"attr5", kInChannel, kChannel, kTargetAttribute0 + 5, ScannerMode::kGeneral},
    {"attr6", kInChannel, kChannel, kTargetAttribute0 + 6, ScannerMode::kGeneral},
    {"attr7", kInChannel, kChannel, kTargetAttribute0 + 7, ScannerMode::kGeneral},
    {"attr8", kInChannel, kChannel, kTargetAttribute0 + 8, ScannerMode::kGeneral},
    {"attr9", kInChannel, kChannel, kTargetAttribute0 + 9, ScannerMode::kGeneral},
    {"attr10", kInChannel, kChannel, kTargetAttribute0 + 10, ScannerMode::kGeneral},
    {"attr11", kInChannel, kChannel, kTargetAttribute0 + 11, ScannerMode::kGeneral},
    {"attr12", kInChannel, kChannel, kTargetAttribute0 + 12, ScannerMode::kGeneral},
    {"attr13", kInChannel, kChannel, kTargetAttribute0 + 13, ScannerMode::kGeneral},
    {"attr14", kInChannel, kChannel, kTargetAttribute0 + 14, ScannerMode::kGeneral},
    {"attr15", kInChannel, kChannel, kTargetAttribute0 + 15, ScannerMode::kGeneral},

    {"scale", kInMatrixBlock, kScale},
    {"translate", kInMatrixBlock, kTranslate},
};

char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

}  // namespace

const Keyword* FindKeyword(std::string_view text, ScannerMode mode) {
    const Keyword* longest = nullptr;
    for (const Keyword& keyword : kKeywordTable) {
        if (!(keyword.modes & In(mode)) || text.size() < keyword.text.size()) continue;
        const bool matches =
            std::ranges::equal(text.substr(0, keyword.text.size()), keyword.text, {}, ToLower);
        if (matches && (!longest || keyword.text.size() > longest->text.size())) longest = &keyword;
    }
    return longest;
}

}  // namespace Lumishade
