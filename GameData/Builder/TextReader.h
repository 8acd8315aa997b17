#pragma once

#include <optional>

#include "GameData/Builder/TextValue.h"

class BuildInput;

// Parses JSON with comments into values that know their lines. The file name must outlive them. Nothing,
// after a complaint, when the text has a mistake.
std::optional<TextValue> ParseText(const std::string& text, const std::string& fileName, BuildInput& input);
