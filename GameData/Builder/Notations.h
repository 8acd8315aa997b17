#pragma once

#include <optional>

#include "GameData/Builder/TextValue.h"

class BuildInput;

// Some values have a shorthand: a rotation as three angles; tags, layers and classes by name. Returns the
// value in its stored form, or nothing if it is in that form already.
std::optional<TextValue> TranslateNotation(const TextValue& value, const char* fieldName,
                                           const char* typeName, BuildInput& input);
