#include "Runtime/GUI/GUIText.h"

#include <cmath>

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
#include "Runtime/Utilities/Report.h"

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
    m_Font = font;
    MarkChanged();
}

Material* GUIText::GetMaterial() const {
    if (Material* material = m_Material) return material;
    const Font* font = m_Font;
    Material* material = font ? font->GetMaterial().Resolve() : nullptr;
    if (material) return material;
    const Font* defaultFont = GetDefaultFont();
    if (!defaultFont) {
        ReportWarning("Couldn't load default font!", this);
        return nullptr;
    }
    material = defaultFont->GetMaterial();
    if (!material) ReportWarning("Couldn't load default font material!", this);
    return material;
}

void GUIText::SetMaterial(PPtr<Material> material) {
    m_Material = material;
    MarkChanged();
}

TextGenerator GUIText::MakeGenerator(const Font& font) const {
    TextGenerator generator(font, m_Text);
    generator.anchor = anchor;
    generator.alignment = alignment;
    generator.scale = m_PixelCorrect || font.IsGridFont() ? 1 : kPixelFontScale;
    generator.lineSpacing = lineSpacing;
    generator.tabSize = tabSize;
    generator.isPixelCorrect = m_PixelCorrect;
    return generator;
}

GUIText::Placement GUIText::GetPlacement(const Font& font, const Vector2f& viewportSize) const {
    const Transform& transform = *FindSibling<Transform>(*this);
    const Vector3f position = transform.GetPosition();
    if (m_PixelCorrect) {
        const float pixelsPerUnit = 1 / font.GetPixelScale();
        return {{std::round(pixelOffset.x + viewportSize.x * position.x),
                 std::round(pixelOffset.y + viewportSize.y * position.y)},
                {pixelsPerUnit, pixelsPerUnit}};
    }
    // The fraction of the viewport that one unit of the text covers.
    constexpr float kViewportScale = 0.05f;
    const Vector3f scale = transform.GetLossyScale();
    return {{position.x + pixelOffset.x / viewportSize.x, position.y + pixelOffset.y / viewportSize.y},
            {kViewportScale * scale.x, kViewportScale * scale.y}};
}

Rectf GUIText::GetScreenRect(const Camera* camera) const {
    const Font* font = GetFont();
    if (m_Text.empty() || !font) return {};
    const Vector2f window = GetReferenceSize(camera);
    Vector2f viewport = window;
    if (camera && !m_PixelCorrect) viewport = {camera->GetPixelRect().width, camera->GetPixelRect().height};
    const Placement placement = GetPlacement(*font, viewport);
    const AABB bounds = MakeGenerator(*font).GetBounds();
    const Vector2f pixels = m_PixelCorrect ? Vector2f{1, 1} : window;
    return {(placement.position.x + placement.scale.x * bounds.GetMin().x) * pixels.x,
            (placement.position.y + placement.scale.y * bounds.GetMin().y) * pixels.y,
            2 * placement.scale.x * bounds.m_Extent.x * pixels.x,
            2 * placement.scale.y * bounds.m_Extent.y * pixels.y};
}

static bool FillChunk(const TextGenerator& generator) {
    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelTexCoord0;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    void* vertices;
    void* indices;
    if (!buffer.GetChunk(kChannels, generator.GetUnitCount() * TextGenerator::kVerticesPerUnit,
                         generator.GetUnitCount() * TextGenerator::kIndicesPerUnit, kDrawIndexedTriangles,
                         &vertices, &indices))
        return false;
    const TextGenerator::Counts counts =
        generator.Generate(static_cast<TextVertex*>(vertices), static_cast<uint16_t*>(indices));
    buffer.ReleaseChunk(counts.vertices, counts.indices);
    return counts.indices > 0;
}

void GUIText::DrawElement(Shader* replacementShader, const std::string& replacementTag) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    const Font* font = GetFont();
    Material* material = m_Text.empty() || !camera ? nullptr : GetMaterial();
    if (!material || !font) return;
    int32_t subShader;
    Shader* shader =
        ResolveReplacementShader(*material->GetShader(), replacementShader, replacementTag, subShader);
    if (!shader || !FillChunk(MakeGenerator(*font))) return;

    const Rectf viewport = camera->GetPixelRect();
    const Placement placement = GetPlacement(*font, {viewport.width, viewport.height});
    Matrix4x4f world;
    world.SetScale({placement.scale.x, placement.scale.y, 1});
    world.SetTranslation({placement.position.x, placement.position.y, 0});

    gGfxDevice->PushMatrices();
    LoadPixelMatrix(m_PixelCorrect ? Rectf{0, 0, viewport.width, viewport.height} : Rectf{0, 0, 1, 1}, false);
    gGfxDevice->SetWorldMatrix(world);
    gGfxDevice->SetPolygonOffsetBias(0, 0);
    DrawChunkWithMaterial(*material, *shader, subShader);
    gGfxDevice->PopMatrices();
}
