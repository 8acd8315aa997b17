#pragma once

#include <functional>
#include <string>

#include "Platform/KeyboardType.h"
#include "Platform/Layers.h"
#include "Platform/TextField.h"

namespace Platform {

struct KeyboardSettings {
    KeyboardType type = KeyboardType::kDefault;
    std::string placeholder;  // shown while a single-line field is empty
    bool multiline = false;
    bool secure = false;  // shows dots instead of the text
    bool alert = false;   // dark appearance
};

// The on-screen keyboard. Since the computer has a real one, only a strip with the text and a Done button is
// drawn. The keyboard's own rectangle has zero height and lies on the picture's bottom edge.
class Keyboard : public Layer {
 public:
    // Called with the keyboard's rectangle in picture points: before the frame that follows Open, or at once
    // if the keyboard was open, and again when the screen is rotated. The strip is visible once PlaceStrip
    // has been called.
    std::function<void(const Rect& frame)> onShown;
    // Called when Done is tapped, or Return or Escape is pressed. The keyboard stays open until Close.
    std::function<void()> onDone;

    void Open(const KeyboardSettings& settings, const std::string& text);
    void Close();
    bool IsOpen() const { return m_Open; }

    void PlaceStrip(const Rect& toolbar, const Rect& text);
    // For games that show the text themselves.
    void SetStripHidden(bool hidden) { m_Hidden = hidden; }

    // Single-line and multi-line input have separate fields, which keep their text while closed.
    const std::string& GetText(bool multiline) const { return Field(multiline).GetText(); }
    void SetText(bool multiline, const std::string& text) { Field(multiline).SetText(text); }

    // Input from the user or a recording. Ignored while the keyboard is closed.
    void Type(std::string text);
    void Press(Key key);

    void Update(bool isActive) override;
    void Draw(Canvas& canvas) override;
    bool Covers(Point point) const override;
    void FingerLifted(Point point) override;

 private:
    const TextField& Field(bool multiline) const { return multiline ? m_Lines : m_Line; }
    TextField& Field(bool multiline) { return multiline ? m_Lines : m_Line; }
    bool IsStripVisible() const { return m_Open && !m_Hidden && m_Toolbar.width > 0; }
    Rect DoneButton() const;
    void DrawText(Canvas& canvas) const;

    KeyboardSettings m_Settings;
    TextField m_Line;
    TextField m_Lines;
    Rect m_Toolbar;
    Rect m_Text;
    bool m_Open = false;
    bool m_Hidden = false;
    int m_ReportedWidth = 0;  // of the picture, at the last onShown
};

Keyboard& MainKeyboard();

}  // namespace Platform
