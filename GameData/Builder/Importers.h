#pragma once

#include <string>

#include "GameData/Builder/TextValue.h"

class BuildInput;
class Object;

// A file of another program on its way to become an asset.
struct ImportedFile {
    std::string contents;
    const TextPlace& place;  // that names it
    BuildInput& input;
    // An importer either fills the object itself or adds values for its fields here. What people write for
    // the fields counts more.
    Object& object;
    TextValue& fields;
};

struct Importer {
    const char* ending;
    const char* className;  // what the file becomes
    void (*import)(ImportedFile& file);
};

// By the ending of the file's name, in any letter case; null when there is none for it. Some files can become
// assets of several classes: the class that is asked for decides, or else the usual one.
const Importer* FindImporter(const std::string& path, const std::string& className);
