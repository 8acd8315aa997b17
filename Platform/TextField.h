#pragma once

#include <string>

#include "Platform/Keys.h"

namespace Platform {

// Editable UTF-8 text with a caret.
class TextField {
 public:
    const std::string& GetText() const { return m_Text; }
    size_t GetCaret() const { return m_Caret; }  // in bytes, always between two characters

    // Moves the caret to the end.
    void SetText(std::string text);
    void Type(const std::string& text);
    // Moves the caret or erases one character. Return and Escape are ignored.
    void Press(Key key);

 private:
    size_t Before(size_t place) const;
    size_t After(size_t place) const;

    std::string m_Text;
    size_t m_Caret = 0;
};

}  // namespace Platform
