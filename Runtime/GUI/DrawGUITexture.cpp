#include "Runtime/GUI/DrawGUITexture.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Shaders/EngineMaterial.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static const FastPropertyName kMainTex("_MainTex");

namespace {

struct GridVertex {
    Vector3f position;
    ColorRGBA32 color;
    Vector2f uv;
};

// The rows or columns of a grid of three by three cells, of which the outer ones have a fixed size.
using GridLines = std::array<float, 4>;
constexpr uint32_t kVertexCount = 4 * 4;
constexpr uint32_t kIndexCount = 3 * 3 * 6;

// Borders for which there is no room are shrunk.
GridLines MakeLines(float start, float end, float startBorder, float endBorder) {
    const float borders = startBorder + endBorder;
    const float scale = borders != 0 ? std::clamp((end - start) / borders, 0.0f, 1.0f) : 1;
    return {start, start + scale * startBorder, end - scale * endBorder, end};
}

float RoundEdge(float edge) {
    // Halves round up, even when a rounding error has made them slightly too small.
    return std::round(edge + 0.001f);
}

struct Grid {
    GridLines x, y, u, v;
};

// The first row is the lowest, on the screen as in the texture. `up` is 1 or -1.
Grid MakeGrid(const Rectf& rect, float lowerEdge, float upperEdge, float up, const Texture& texture,
              const Rectf& source, const RectOffset& border) {
    const float left = static_cast<float>(border.left), right = static_cast<float>(border.right);
    const float top = static_cast<float>(border.top), bottom = static_cast<float>(border.bottom);
    const float width = static_cast<float>(texture.GetDataWidth());
    const float height = static_cast<float>(texture.GetDataHeight());
    return {MakeLines(RoundEdge(rect.x), RoundEdge(rect.x + rect.width), left, right),
            MakeLines(RoundEdge(lowerEdge), RoundEdge(upperEdge), bottom * up, top * up),
            MakeLines(source.x, source.x + source.width, left / width, right / width),
            MakeLines(source.y, source.y + source.height, bottom / height, top / height)};
}

bool FillChunk(const Grid& grid, const ColorRGBA32& color) {
    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelColor | 1 << kChannelTexCoord0;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    void* vertices;
    void* indices;
    if (!buffer.GetChunk(kChannels, kVertexCount, kIndexCount, kDrawIndexedTriangles, &vertices, &indices))
        return false;
    GridVertex* vertex = static_cast<GridVertex*>(vertices);
    uint16_t* index = static_cast<uint16_t*>(indices);
    for (uint16_t row = 0; row < 4; ++row) {
        for (uint16_t column = 0; column < 4; ++column) {
            *vertex++ = {{grid.x[column], grid.y[row], 0}, color, {grid.u[column], grid.v[row]}};
            if (row == 3 || column == 3) continue;
            const int first = 4 * row + column;
            for (const int corner : {0, 4, 1, 1, 4, 5}) *index++ = static_cast<uint16_t>(first + corner);
        }
    }
    buffer.ReleaseChunk(kVertexCount, kIndexCount);
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    return true;
}

// Doubles the colour, so that 0.5 leaves the texture untinted.
constexpr char kShaderText[] = R"(Shader "%s" {
 Properties { _MainTex ("Texture", %s) = "" {}
 }
 SubShader { Tags {"RenderType"="Overlay"} Lighting Off Blend SrcAlpha OneMinusSrcAlpha Cull Off ZWrite Off
 Fog { Mode Off } ZTest Always
 BindChannels { Bind "vertex", vertex Bind "color", color Bind "TexCoord", texcoord }
 Pass { SetTexture [_MainTex] {combine primary * texture DOUBLE, primary * texture DOUBLE} }
} Fallback off })";

Material& GetPlainMaterial() {
    static EngineMaterial material(FormatString(kShaderText, "__GUI_TEXTURE_2D_SHADER", "2D"));
    return material.Get();
}

// For render textures whose size is no power of two.
Material& GetRectangleMaterial() {
    static EngineMaterial material(FormatString(kShaderText, "__GUI_TEXTURE_RECT_SHADER", "RECT"));
    return material.Get();
}

Material& GetMaterialFor(const Texture& texture) {
    return texture.GetDimension() == kTextureDimension2D ? GetPlainMaterial() : GetRectangleMaterial();
}

}  // namespace

void DrawChunkWithMaterial(Material& material, Shader& shader, int32_t subShader) {
    const Lumishade::SubShader* passes = shader.GetParsedShader().GetSubShader(subShader);
    const int32_t passCount = passes ? passes->GetSupportedPassCount() : 0;
    for (int32_t pass = 0; pass < passCount; ++pass) {
        if (material.SetPassWithShader(pass, shader, subShader))
            gGfxDevice->GetDynamicVBO().DrawChunk(GetCurrentPassChannelBindings());
    }
}

void DrawGUITexture(const Rectf& rect, Texture* texture, const Rectf& source, const RectOffset& border,
                    const ColorRGBA32& color, Material* material) {
    if (!texture) {
        ReportError("DrawGUITexture: texture is null");
        return;
    }
    if (!FillChunk(MakeGrid(rect, rect.y + rect.height, rect.y, -1, *texture, source, border), color)) return;
    Material& used = material ? *material : GetMaterialFor(*texture);
    used.GetProperties().SetTexture(kMainTex, texture);
    DrawChunkWithMaterial(used, *used.GetShader(), 0);
}

void DrawGUITexture(const Rectf& rect, Texture* texture, const ColorRGBA32& color, Material* material) {
    DrawGUITexture(rect, texture, {0, 0, 1, 1}, {}, color, material);
}

void DrawElementTexture(const Rectf& rect, Texture& texture, const RectOffset& border,
                        const ColorRGBA32& color, Shader* replacementShader,
                        const std::string& replacementTag) {
    Material& material = GetMaterialFor(texture);
    int32_t subShader;
    Shader* shader =
        ResolveReplacementShader(*material.GetShader(), replacementShader, replacementTag, subShader);
    if (!shader) return;
    if (!FillChunk(MakeGrid(rect, rect.y, rect.y + rect.height, 1, texture, {0, 0, 1, 1}, border), color))
        return;
    material.GetProperties().SetTexture(kMainTex, &texture);
    DrawChunkWithMaterial(material, *shader, subShader);
}
