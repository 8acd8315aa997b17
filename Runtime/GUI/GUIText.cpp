#include "Runtime/GUI/GUIText.h"

#include <algorithm>
#include <cmath>

#include "External/lumishade/Library/IntShader.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GUI/DrawGUITexture.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

static const FastPropertyName kMainTex("_MainTex");

IMPLEMENT_ENGINE_CLASS(GUIText)

template <class Context>
void GUIText::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Text, "m_Text", kMetaSetting);
    transfer.Transfer(anchor, "m_Anchor", kMetaSetting);
    transfer.Transfer(alignment, "m_Alignment", kMetaSetting);
    transfer.Transfer(pixelOffset, "m_PixelOffset");
    transfer.Transfer(lineSpacing, "m_LineSpacing");
    transfer.Transfer(tabSize, "m_TabSize");
    transfer.Transfer(m_Font, "m_Font");
    transfer.Transfer(m_Material, "m_Material");
    transfer.Transfer(m_PixelCorrect, "m_PixelCorrect");
    if (transfer.IsVersion(1)) m_PixelCorrect = false;
    if (transfer.IsVersion(1) || transfer.IsVersion(2))
        lineSpacing = GetLineSpacingFactor(GetFont(), lineSpacing);
}
IMPLEMENT_ENGINE_FIELDS(GUIText)

Font* GUIText::GetFont() const {
    Font* font = m_Font;
    return font ? font : GetDefaultFont();
}

void GUIText::SetFont(PPtr<Font> font) {
    const Font* before = GetFont();
    m_Font = font;
    MarkChanged();
    const Font* now = GetFont();
    Material* material = m_Material;
    if (!material || !before || !now || now == before) return;
    if (material->GetTexture(kMainTex) != before->GetTexture()) return;
    // The material shows the letters of the font, and other texts may have it too.
    material = Orvel::GetInstantiatedMaterial(material, this);
    material->SetTexture(kMainTex, now->GetTexture());
    m_Material = material;
}

Material* GUIText::GetMaterial() const {
    if (Material* material = m_Material) return material;
    Font* font = m_Font;
    Material* material = font ? font->GetMaterial().Resolve() : nullptr;
    if (material) return material;
    const Font* defaultFont = GetDefaultFont();
    if (!defaultFont) {
        ReportWarning("Couldn't load default font!", this);
        return nullptr;
    }
    material = defaultFont->GetMaterial();
    if (!material) ReportWarning("Couldn't load default font material!", this);
    if (!material || !font || !font->GetTexture()) return material;
    // The default material shows the letters of the default font.
    material = Material::CreateMaterialCopy(*material);
    material->SetTexture(kMainTex, font->GetTexture());
    font->SetMaterial(material);
    return material;
}

void GUIText::SetMaterial(PPtr<Material> material) {
    m_Material = material;
    MarkChanged();
}

float GUIText::GetScale(const Font& font) const {
    return m_PixelCorrect || font.IsGridFont() ? 1 : kPixelFontScale;
}

TextGenerator GUIText::MakeGenerator(const Font& font) const {
    TextGenerator generator(font, m_Text);
    generator.anchor = anchor;
    generator.alignment = alignment;
    generator.scale = GetScale(font);
    generator.lineSpacing = lineSpacing;
    generator.tabSize = tabSize;
    generator.isPixelCorrect = m_PixelCorrect;
    return generator;
}

GUIText::Placement GUIText::GetPlacement(const Font& font, const Vector2f& viewportSize) const {
    const Transform& transform = *FindSibling<Transform>(*this);
    const Vector3f position = transform.GetPosition();
    const Vector2f pixel = pixelOffset + Vector2f{viewportSize.x * position.x, viewportSize.y * position.y};
    if (m_PixelCorrect) {
        const float pixelsPerUnit = 1 / font.GetPixelScale();
        return {{std::round(pixel.x), std::round(pixel.y)}, {pixelsPerUnit, pixelsPerUnit}};
    }
    // The fraction of the viewport that one unit of the text covers.
    constexpr float kViewportScale = 0.05f;
    const Vector3f scale = transform.GetLossyScale();
    return {pixel, {kViewportScale * viewportSize.x * scale.x, kViewportScale * viewportSize.y * scale.y}};
}

Rectf GUIText::GetScreenRect(const Camera* camera) const {
    const Font* font = GetFont();
    if (m_Text.empty() || !font) return {};
    const Placement placement = GetPlacement(*font, GetGUIViewportSize(camera));
    const AABB bounds = MakeGenerator(*font).GetBounds();
    return {placement.position.x + placement.scale.x * bounds.GetMin().x,
            placement.position.y + placement.scale.y * bounds.GetMin().y,
            2 * placement.scale.x * bounds.m_Extent.x, 2 * placement.scale.y * bounds.m_Extent.y};
}

bool GUIText::HitTest(const Vector2f& point, const Camera* camera) const {
    const Font* font = GetFont();
    if (m_Text.empty() || !font) return false;
    // Of a long list, most texts are above or below the point. That shows before they are measured.
    const Placement placement = GetPlacement(*font, GetGUIViewportSize(camera));
    const auto lineCount = 1 + std::ranges::count(m_Text, '\n');
    const float height = lineSpacing * font->GetLineSpacing() * GetScale(*font) * placement.scale.y *
                         static_cast<float>(lineCount);
    constexpr float kRounding = 1;
    if (std::abs(point.y - placement.position.y) > std::abs(height) + kRounding) return false;
    return Super::HitTest(point, camera);
}

bool GUIText::AddToChunk(const Vector2f& viewportSize, TextVertex* vertices, uint16_t* indices,
                         TextGenerator::Counts& counts) const {
    const Font* font = GetFont();
    if (m_Text.empty() || !font) return true;
    const TextGenerator generator = MakeGenerator(*font);
    const uint32_t room = (DynamicVBO::kMaxChunkVertices - counts.vertices) / TextGenerator::kVerticesPerUnit;
    if (generator.GetUnitCount() > room) return false;

    const Placement placement = GetPlacement(*font, viewportSize);
    const TextGenerator::Counts added =
        generator.Generate(vertices + counts.vertices, indices + counts.indices);
    const std::span letters(vertices + counts.vertices, added.vertices);
    for (TextVertex& vertex : letters) {
        vertex.position.x = placement.position.x + placement.scale.x * vertex.position.x;
        vertex.position.y = placement.position.y + placement.scale.y * vertex.position.y;
    }
    for (uint16_t& index : std::span(indices + counts.indices, added.indices))
        index = static_cast<uint16_t>(index + counts.vertices);
    counts.vertices += added.vertices;
    counts.indices += added.indices;
    return true;
}

size_t GUIText::DrawElements(std::span<GUIElement* const> elements, Shader* replacementShader,
                             const std::string& replacementTag) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    Material* material = m_Text.empty() || !camera ? nullptr : GetMaterial();
    if (!material) return 1;
    int32_t subShader;
    Shader* shader =
        ResolveReplacementShader(*material->GetShader(), replacementShader, replacementTag, subShader);
    if (!shader) return 1;

    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelTexCoord0;
    constexpr uint32_t kMaxIndices =
        DynamicVBO::kMaxChunkVertices / TextGenerator::kVerticesPerUnit * TextGenerator::kIndicesPerUnit;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    void* vertices;
    void* indices;
    buffer.GetChunk(kChannels, DynamicVBO::kMaxChunkVertices, kMaxIndices, kDrawIndexedTriangles, &vertices,
                    &indices);
    const Vector2f viewportSize = GetGUIViewportSize(camera);
    TextGenerator::Counts counts;
    size_t drawn = 0;
    // The passes of overlapping texts must not be mixed.
    const Lumishade::SubShader* passes = shader->GetParsedShader().GetSubShader(subShader);
    const size_t limit = passes && passes->GetSupportedPassCount() == 1 ? elements.size() : 1;
    while (drawn < limit) {
        const GUIText* text = ObjectCast<GUIText>(elements[drawn]);
        if (!text || text->GetMaterial() != material ||
            !text->AddToChunk(viewportSize, static_cast<TextVertex*>(vertices),
                              static_cast<uint16_t*>(indices), counts))
            break;
        ++drawn;
    }
    buffer.ReleaseChunk(counts.vertices, counts.indices);

    gGfxDevice->PushMatrices();
    LoadPixelMatrix({0, 0, viewportSize.x, viewportSize.y}, true);
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    DrawChunkWithMaterial(*material, *shader, subShader);
    gGfxDevice->PopMatrices();
    return std::max<size_t>(drawn, 1);
}
