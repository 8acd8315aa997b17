#pragma once

#include "Runtime/Camera/RenderLayers/GUIElement.h"
#include "Runtime/GUI/RectOffset.h"
#include "Runtime/Math/Color.h"

class Texture;

// A texture on the screen. The transform gives its centre and size in viewport coordinates; the inset adds
// pixels to that.
class GUITexture : public GUIElement {
    ENGINE_CLASS(GUITexture, GUIElement, 131)
    ENGINE_FIELDS

    using GUIElement::GUIElement;

    size_t DrawElements(std::span<GUIElement* const> elements, Shader* replacementShader,
                        const std::string& replacementTag) override;
    Rectf GetScreenRect(const Camera* camera) const override;

    PPtr<Texture> GetTexture() const { return m_Texture; }
    void SetTexture(PPtr<Texture> texture);
    // 0.5 leaves the texture untinted.
    const ColorRGBAf& GetColor() const { return m_Color; }
    void SetColor(const ColorRGBAf& color);
    const Rectf& GetPixelInset() const { return m_PixelInset; }
    void SetPixelInset(const Rectf& inset);

 private:
    PPtr<Texture> m_Texture;
    ColorRGBAf m_Color = {0.5f, 0.5f, 0.5f, 0.5f};
    Rectf m_PixelInset;
    // The edges that are not stretched, in pixels of the texture.
    RectOffset m_Border;
};
