#pragma once

#include <optional>

#include "GameData/Builder/JsonValue.h"

class BuildInput;

// Replaces some components of a vector, colour or rectangle: { "y": 9 } makes [1, 9, 3] of [1, 2, 3]. Returns
// false if the list has no such components.
bool OverrideComponents(JsonValue& list, const JsonValue& components);

// Some values have a shorthand: a rotation as three angles; tags, layers and classes by name. Returns the
// value in its stored form, or nothing if it is in that form already.
std::optional<JsonValue> TranslateNotation(const JsonValue& value, const char* fieldName,
                                           const char* typeName, BuildInput& input);
