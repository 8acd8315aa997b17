#pragma once

#include <string>

#include "Platform/Keys.h"

namespace Platform {

// UTF-8 text and the place in it where typing goes on.
class TextField {
 public:
    const std::string& GetText() const { return m_Text; }
    size_t GetCaret() const { return m_Caret; }  // in bytes, always between two characters

    // The caret goes to the end.
    void SetText(std::string text);
    void Type(const std::string& text);
    // Moves or erases by one character; other keys change nothing.
    void Press(Key key);

 private:
    size_t Before(size_t place) const;
    size_t After(size_t place) const;

    std::string m_Text;
    size_t m_Caret = 0;
};

}  // namespace Platform
