#include "Runtime/GUI/GUITexture.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GUI/DrawGUITexture.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(GUITexture)

template <class Context>
void GUITexture::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Texture, "m_Texture", kMetaSetting);
    transfer.Transfer(m_Color, "m_Color", kMetaSetting);
    transfer.Transfer(m_PixelInset, "m_PixelInset");
    transfer.Transfer(m_Border.left, "m_LeftBorder");
    transfer.Transfer(m_Border.right, "m_RightBorder");
    transfer.Transfer(m_Border.top, "m_TopBorder");
    transfer.Transfer(m_Border.bottom, "m_BottomBorder");
}
IMPLEMENT_ENGINE_FIELDS(GUITexture)

void GUITexture::SetTexture(PPtr<Texture> texture) {
    m_Texture = texture;
    MarkChanged();
}

void GUITexture::SetColor(const ColorRGBAf& color) {
    m_Color = color;
    MarkChanged();
}

void GUITexture::SetPixelInset(const Rectf& inset) {
    m_PixelInset = inset;
    MarkChanged();
}

Rectf GUITexture::GetScreenRect(const Camera* camera) const {
    const Vector2f size = GetGUIViewportSize(camera);
    const Transform& transform = *FindSibling<Transform>(*this);
    const Vector3f position = transform.GetPosition();
    const Vector3f scale = transform.GetLossyScale();
    return {m_PixelInset.x + (position.x - scale.x / 2) * size.x,
            m_PixelInset.y + (position.y - scale.y / 2) * size.y, m_PixelInset.width + scale.x * size.x,
            m_PixelInset.height + scale.y * size.y};
}

size_t GUITexture::DrawElements(std::span<GUIElement* const>, Shader* replacementShader,
                                const std::string& replacementTag) {
    Texture* texture = m_Texture;
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!texture || !camera) return 1;
    const Vector2f size = GetGUIViewportSize(camera);
    gGfxDevice->PushMatrices();
    LoadPixelMatrix({0, 0, size.x, size.y}, true);
    DrawElementTexture(GetScreenRect(camera), *texture, m_Border, ColorRGBA32::FromColorRGBAf(m_Color),
                       replacementShader, replacementTag);
    gGfxDevice->PopMatrices();
    return 1;
}
