#pragma once

#include <optional>

#include "GameData/Builder/TextValue.h"

class BuildInput;

// Some values may be written more pleasantly than they are stored: a rotation as three angles, tags,
// layers and classes by their names. Gives the value in its stored form; nothing when it is written so
// already.
std::optional<TextValue> TranslateNotation(const TextValue& value, const char* fieldName,
                                           const char* typeName, BuildInput& input);
