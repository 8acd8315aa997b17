#pragma once

#include "Runtime/Camera/RenderLayers/GUIElement.h"
#include "Runtime/GUI/TextGenerator.h"

class Font;

namespace Orvel {
class Material;
}

// A text on the screen. Its letters have the font's own size and stand on whole pixels; or else they grow
// with the viewport and with the transform's scale.
class GUIText : public GUIElement {
    ENGINE_CLASS(GUIText, GUIElement, 132)
    ENGINE_FIELDS

    using GUIElement::GUIElement;

    void DrawElement(Shader* replacementShader, const std::string& replacementTag) override;
    Rectf GetScreenRect(const Camera* camera) const override;

    const std::string& GetText() const { return m_Text; }
    void SetText(const std::string& text) { m_Text = text; }
    // The default one where none is set.
    Font* GetFont() const;
    void SetFont(PPtr<Font> font);
    // The font's where none is set.
    Orvel::Material* GetMaterial() const;
    void SetMaterial(PPtr<Orvel::Material> material);

    Vector2f pixelOffset;
    TextAnchor anchor = kUpperLeft;
    TextAlignment alignment = kAlignLeft;
    // As a factor on the font's.
    float lineSpacing = 1;
    // In widths of a space.
    float tabSize = 4;

 private:
    // Letters turn into pixels, or into parts of the viewport, when they are moved and scaled by these.
    struct Placement {
        Vector2f position;
        Vector2f scale;
    };
    Placement GetPlacement(const Font& font, const Vector2f& viewportSize) const;
    TextGenerator MakeGenerator(const Font& font) const;

    std::string m_Text;
    PPtr<Font> m_Font;
    PPtr<Orvel::Material> m_Material;
    bool m_PixelCorrect = true;
};
