#pragma once

#include "Runtime/GUI/Font.h"

// Every character from the space to "z" is 10 units wide and fills its line, which is 12.4 high.
inline Font& MakeTestFont() {
    std::vector<CharacterInfo> characters;
    for (int32_t code = ' '; code <= 'z'; ++code)
        characters.push_back({code, {0, 0, 0.5f, 0.5f}, {0, 0, 10, -12}, 10});
    Font& font = *NewObject<Font>();
    font.SetCharacters(std::move(characters), 12.4f);
    return font;
}
