#pragma once

#include <string>
#include <vector>

#include "GameData/Builder/JsonValue.h"

// Where an object stands: in a JSON file, below its parents. Each game object and asset has a path of its
// own, even where several share their names, so that every copy of a game object finds its own parts.
struct ObjectPath {
    std::string name;
    const ObjectPath* parent = nullptr;
    // The names of a game object that has files of its own, where they differ: from the level's to the
    // innermost file's.
    std::vector<JsonValue> namesInFiles = {};

    // The names from the JSON file to the object, joined by '/'.
    std::string GetText() const;
    bool ContainsOrIs(const ObjectPath& other) const;
};
