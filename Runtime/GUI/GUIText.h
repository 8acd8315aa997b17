#pragma once

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Camera/RenderLayers/GUIElement.h"
#include "Runtime/GUI/TextGenerator.h"

class Font;

// Text on the screen. Pixel-correct text has the font's own size and is aligned to whole pixels; other text
// scales with the viewport and the transform.
class GUIText : public GUIElement {
    ENGINE_CLASS(GUIText, GUIElement, 132)
    ENGINE_FIELDS

    using GUIElement::GUIElement;

    // Following texts with the same material are drawn at once.
    size_t DrawElements(std::span<GUIElement* const> elements, Shader* replacementShader,
                        const std::string& replacementTag) override;
    bool IsText() const override { return true; }
    Rectf GetScreenRect(const Camera* camera) const override;
    bool HitTest(const Vector2f& point, const Camera* camera) const override;

    const std::string& GetText() const { return m_Text; }
    void SetText(const std::string& text) { m_Text = text; }
    // Falls back to the default font.
    Font* GetFont() const;
    void SetFont(PPtr<Font> font);
    // Falls back to the font's material.
    Material* GetMaterial() const;
    void SetMaterial(PPtr<Material> material);

    Vector2f pixelOffset;
    TextAnchor anchor = kUpperLeft;
    TextAlignment alignment = kAlignLeft;
    // A factor on the font's line spacing.
    float lineSpacing = 1;
    // In widths of a space.
    float tabSize = 4;

 private:
    // Maps glyph units to pixels of the viewport.
    struct Placement {
        Vector2f position;
        Vector2f scale;
    };
    Placement GetPlacement(const Font& font, const Vector2f& viewportSize) const;
    // Of the font's glyph units.
    float GetScale(const Font& font) const;
    TextGenerator MakeGenerator(const Font& font) const;
    // Adds the text behind `counts`. Returns false if there is no room for it.
    bool AddToChunk(const Vector2f& viewportSize, TextVertex* vertices, uint16_t* indices,
                    TextGenerator::Counts& counts) const;

    std::string m_Text;
    PPtr<Font> m_Font;
    PPtr<Material> m_Material;
    bool m_PixelCorrect = true;
};
