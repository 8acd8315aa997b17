#pragma once

#include <optional>

#include "GameData/Builder/JsonValue.h"

class BuildInput;

// Some values have a shorthand: a rotation as three angles; tags, layers and classes by name. Returns the
// value in its stored form, or nothing if it is in that form already.
std::optional<JsonValue> TranslateNotation(const JsonValue& value, const char* fieldName,
                                           const char* typeName, BuildInput& input);
