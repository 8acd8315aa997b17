#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderLayers/GUILayer.h"
#include "Runtime/Export/BindField.h"
#include "Runtime/GUI/DrawGUITexture.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/GUI/GUIText.h"
#include "Runtime/GUI/GUITexture.h"
#include "Runtime/GUI/TextMesh.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Shaders/Material.h"

// GUIText, GUITexture and their kin, and fonts.

// The element's own copy, made on first use.
static Material* GetOwnMaterial(GUIText& text) {
    Material* material = text.GetMaterial();
    Material* own = Orvel::GetInstantiatedMaterial(material, &text);
    if (own != material) text.SetMaterial(own);
    return own;
}

// The scripts' enumerations are wider integers than the stored fields.
template <auto kField>
static int32_t GetSetting(const GUIText& text) {
    return text.*kField;
}
template <auto kField>
static void SetSetting(GUIText& text, int32_t value) {
    text.*kField = static_cast<std::remove_reference_t<decltype(text.*kField)>>(value);
    text.MarkChanged();
}

static const InternalCalls s_GUIElementCalls([] {
    Bind<"OrvelEngine.GUIElement::INTERNAL_CALL_HitTest",
         [](const GUIElement& element, const Vector3f& point, const Camera* camera) {
             return element.HitTest({point.x, point.y}, camera);
         }>();
    Bind<"OrvelEngine.GUIElement::INTERNAL_CALL_GetScreenRect", &GUIElement::GetScreenRect>();
    Bind<"OrvelEngine.GUILayer::INTERNAL_CALL_HitTest", [](const GUILayer& layer, const Vector3f& point) {
        return layer.HitTest({point.x, point.y});
    }>();

    BindProperty<"OrvelEngine.GUITexture", "color", &GUITexture::GetColor, &GUITexture::SetColor>();
    BindProperty<"OrvelEngine.GUITexture", "texture", &GUITexture::GetTexture, &GUITexture::SetTexture>();
    BindProperty<"OrvelEngine.GUITexture", "pixelInset", &GUITexture::GetPixelInset,
                 &GUITexture::SetPixelInset>();

    BindProperty<"OrvelEngine.GUIText", "text", &GUIText::GetText, &GUIText::SetText>();
    BindProperty<"OrvelEngine.GUIText", "material", &GetOwnMaterial, &GUIText::SetMaterial>();
    BindProperty<"OrvelEngine.GUIText", "font", &GUIText::GetFont, &GUIText::SetFont>();
    BindProperty<"OrvelEngine.GUIText", "alignment", &GetSetting<&GUIText::alignment>,
                 &SetSetting<&GUIText::alignment>>();
    BindProperty<"OrvelEngine.GUIText", "anchor", &GetSetting<&GUIText::anchor>,
                 &SetSetting<&GUIText::anchor>>();
    BindField<"OrvelEngine.GUIText", "lineSpacing", &GUIText::lineSpacing>();
    BindField<"OrvelEngine.GUIText", "tabSize", &GUIText::tabSize>();
    Bind<"OrvelEngine.GUIText::INTERNAL_CALL_Internal_GetPixelOffset",
         [](const GUIText& text, Vector2f& offset) { offset = text.pixelOffset; }>();
    Bind<"OrvelEngine.GUIText::INTERNAL_CALL_Internal_SetPixelOffset",
         [](GUIText& text, const Vector2f& offset) {
             text.pixelOffset = offset;
             text.MarkChanged();
         }>();
});

static const InternalCalls s_FontCalls([] {
    BindProperty<"OrvelEngine.Font", "material", &Font::GetMaterial, &Font::SetMaterial>();
    BindProperty<"OrvelEngine.Font", "hackedOffset", &Font::GetHackedOffset, &Font::SetHackedOffset>();
    Bind<"OrvelEngine.Font::INTERNAL_CALL_HasCharacter",
         [](const Font& font, char16_t character) { return font.HasCharacter(character); }>();

    BindProperty<"OrvelEngine.TextMesh", "text", &TextMesh::GetText, &TextMesh::SetText>();
    BindProperty<"OrvelEngine.TextMesh", "font", &TextMesh::GetFont, &TextMesh::SetFont>();
});

static const InternalCalls s_DrawTextureCalls([] {
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_DrawTexture",
         [](const Rectf& rect, Texture* texture, const Rectf& source, int32_t left, int32_t right,
            int32_t top, int32_t bottom, const ColorRGBAf& color, Material* material) {
             DrawGUITexture(rect, texture, source, {left, right, top, bottom},
                            ColorRGBA32::FromColorRGBAf(color), material);
         }>();
});
