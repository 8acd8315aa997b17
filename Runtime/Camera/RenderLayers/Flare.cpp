#include "Runtime/Camera/RenderLayers/Flare.h"

#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/GfxDevice/opengles/DynamicVBO.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(Flare)

template <class Context>
void FlareElement::Transfer(Context& transfer) {
    transfer.TransferAs("unsigned int", m_ImageIndex, "m_ImageIndex", kMetaSetting);
    transfer.Transfer(m_Position, "m_Position", kMetaSetting);
    transfer.Transfer(m_Size, "m_Size", kMetaSetting);
    transfer.Transfer(m_Color, "m_Color", kMetaSetting);
    transfer.Transfer(m_UseLightColor, "m_UseLightColor");
    transfer.Transfer(m_Rotate, "m_Rotate");
    transfer.Transfer(m_Zoom, "m_Zoom");
    transfer.Transfer(m_Fade, "m_Fade");
}

template <class Context>
void Flare::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_FlareTexture, "m_FlareTexture", kMetaSetting);
    transfer.Transfer(m_TextureLayout, "m_TextureLayout", kMetaSetting);
    transfer.Transfer(m_Elements, "m_Elements", kMetaSetting);
    transfer.Transfer(m_UseFog, "m_UseFog");
}
IMPLEMENT_ENGINE_FIELDS(Flare)

Texture* Flare::GetTexture() const {
    return m_FlareTexture;
}

// Cells are counted row by row.
static Rectf GetCell(uint32_t index, uint32_t columns, const Vector2f& origin, const Vector2f& size,
                     const Vector2f& inset) {
    const float column = static_cast<float>(index % columns);
    const float row = static_cast<float>(index / columns);
    return {origin.x + column * size.x + inset.x, origin.y + row * size.y + inset.y, size.x - 2 * inset.x,
            size.y - 2 * inset.y};
}

Rectf Flare::GetImageRect(FlareTextureLayout layout, uint32_t image, const Vector2f& inset) {
    if (layout == kFlareLayoutLargeAndSmall) {
        if (image == 0) return GetCell(0, 1, {0, 0}, {1, 0.5f}, inset);
        return GetCell(image - 1, 2, {0, 0.5f}, {0.5f, 0.25f}, inset);
    }
    if (layout == kFlareLayoutLargeMediumAndSmall) {
        // The larger images of this layout reach to their left and upper edges.
        if (image == 0) return {0, 0, 1 - inset.x, 0.5f - inset.y};
        if (image == 1) return {0, 0.5f, 0.5f - inset.x, 0.25f - inset.y};
        if (image == 2) return {0, 0.75f, 0.5f - inset.x, 0.25f - inset.y};
        return GetCell(image - 3, 2, {0.5f, 0.5f}, {0.25f, 0.125f}, inset);
    }
    const uint32_t columns =
        layout > kFlareLayoutSingle ? static_cast<uint32_t>(layout - kFlareLayoutSingle) + 1 : 1;
    const float size = 1 / static_cast<float>(columns);
    return GetCell(image, columns, {0, 0}, {size, size}, inset);
}

namespace {

struct FlareVertex {
    Vector3f position;
    ColorRGBA32 color;
    float u, v;
};
constexpr uint32_t kVerticesPerElement = 4;

ColorRGBAf GetElementColor(const FlareElement& element, float visibility, const ColorRGBAf& sourceColor) {
    if (!element.m_UseLightColor) return element.m_Color * visibility;
    return element.m_Color * sourceColor * (element.m_Fade ? visibility : 1);
}

// The vector from an element's centre to its first corner, rotated by 45 degrees.
Vector2f GetHalfExtent(const FlareElement& element, const Vector3f& source, float visibility) {
    constexpr float kDiagonal = 1.4f;
    // The size is negative, because visible points have negative z in view space.
    const float size = 0.01f * element.m_Size * source.z * (element.m_Zoom ? visibility : 1);
    if (!element.m_Rotate) return {size, size};
    const Vector2f line{source.x, source.y};
    const bool isAhead = SqrMagnitude(line) <= 0.00001f;
    return (isAhead ? Vector2f{1, 0} : line / Magnitude(line)) * (kDiagonal * size);
}

}  // namespace

void Flare::Draw(const Vector3f& source, float visibility, const ColorRGBAf& sourceColor) const {
    if (m_UseFog) visibility *= 1 - GetRenderSettings().GetFogFactor(source.z);
    const Texture* texture = m_FlareTexture;
    const Vector2f inset = texture ? texture->GetTexelSize() * 0.5f : Vector2f::zero;

    constexpr uint32_t kChannels = 1 << kChannelVertex | 1 << kChannelColor | 1 << kChannelTexCoord0;
    const uint32_t vertexCount = static_cast<uint32_t>(m_Elements.size()) * kVerticesPerElement;
    DynamicVBO& buffer = gGfxDevice->GetDynamicVBO();
    void* vertices;
    void* indices;
    if (!buffer.GetChunk(kChannels, vertexCount, 0, kDrawQuads, &vertices, &indices)) return;
    FlareVertex* next = static_cast<FlareVertex*>(vertices);
    for (const FlareElement& element : m_Elements) {
        const Rectf image = GetImageRect(m_TextureLayout, element.m_ImageIndex, inset);
        const float left = image.x, right = image.x + image.width;
        // Texture coordinates start at the bottom.
        const float top = 1 - image.y, bottom = top - image.height;
        const ColorRGBA32 color =
            ColorRGBA32::FromColorRGBAf(GetElementColor(element, visibility, sourceColor));
        const Vector2f half = GetHalfExtent(element, source, visibility);
        const Vector3f center{source.x * (1 - element.m_Position), source.y * (1 - element.m_Position),
                              source.z};
        *next++ = {center + Vector3f{-half.x, -half.y, 0}, color, right, top};
        *next++ = {center + Vector3f{half.y, -half.x, 0}, color, left, top};
        *next++ = {center + Vector3f{half.x, half.y, 0}, color, left, bottom};
        *next++ = {center + Vector3f{-half.y, half.x, 0}, color, right, bottom};
    }
    buffer.ReleaseChunk(vertexCount, 0);
    buffer.DrawChunk(GetCurrentPassChannelBindings());
}
