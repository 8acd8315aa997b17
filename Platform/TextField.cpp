#include "Platform/TextField.h"

#include <utility>

namespace Platform {

static bool ContinuesCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

size_t TextField::Before(size_t place) const {
    if (place > 0) --place;
    while (place > 0 && ContinuesCharacter(m_Text[place])) --place;
    return place;
}

size_t TextField::After(size_t place) const {
    if (place < m_Text.size()) ++place;
    while (place < m_Text.size() && ContinuesCharacter(m_Text[place])) ++place;
    return place;
}

void TextField::SetText(std::string text) {
    m_Text = std::move(text);
    m_Caret = m_Text.size();
}

void TextField::Type(const std::string& text) {
    m_Text.insert(m_Caret, text);
    m_Caret += text.size();
}

void TextField::Press(Key key) {
    switch (key) {
        case Key::kLeft:
            m_Caret = Before(m_Caret);
            break;
        case Key::kRight:
            m_Caret = After(m_Caret);
            break;
        case Key::kHome:
            m_Caret = 0;
            break;
        case Key::kEnd:
            m_Caret = m_Text.size();
            break;
        case Key::kDelete:
            m_Text.erase(m_Caret, After(m_Caret) - m_Caret);
            break;
        case Key::kBackspace: {
            const size_t start = Before(m_Caret);
            m_Text.erase(start, m_Caret - start);
            m_Caret = start;
            break;
        }
        default:
            break;
    }
}

}  // namespace Platform
