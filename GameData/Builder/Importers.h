#pragma once

#include <string>

#include "GameData/Builder/JsonValue.h"

class BuildInput;
class Object;

// An image, sound, font or shape file that is being imported as an asset.
struct ImportedFile {
    std::string contents;
    const JsonPlace& place;  // where the file is named
    BuildInput& input;
    // An importer either fills the object itself or adds values for its fields here. Values in the JSON file
    // override them.
    Object& object;
    JsonValue& fields;
};

struct Importer {
    const char* ending;
    const char* className;  // the class of the resulting asset
    void (*import)(ImportedFile& file);
};

// Chooses by the file's extension, in any letter case; returns null for an unknown one. Where a file can
// become assets of several classes, the requested class decides, or else the usual one.
const Importer* FindImporter(const std::string& path, const std::string& className);
