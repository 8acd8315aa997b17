#pragma once

#include <optional>

#include "GameData/Builder/JsonValue.h"

class BuildInput;

// Parses JSON with comments into values that know their line numbers. The file name must outlive them.
// Reports a syntax error and returns nothing.
std::optional<JsonValue> ParseJson(const std::string& text, const std::string& fileName, BuildInput& input);
