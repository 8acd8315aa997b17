#pragma once

#include "GameData/Builder/JsonValue.h"

class BuildInput;

// Whether the JSON object describes a game object rather than an asset. A game object may come from a file of
// its own, which many levels share: { "file": "Tree.json", "name": "Oak" }.
bool IsGameObjectJson(const JsonValue& json);

// Expands such files, in all descendants too. Members written beside "file" override the file's; children are
// appended. The `elements` of the object's name are the names that its files give it.
JsonValue CompleteGameObjectJson(JsonValue json, BuildInput& input);
