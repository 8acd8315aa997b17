#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "GameData/Builder/JsonValue.h"

class Object;
struct Importer;
struct ObjectPath;

// An object that has been created but whose fields are not filled yet.
struct PlannedObject {
    Object* object;
    int32_t localFileID;
    const ObjectPath* path;
    JsonValue fields;
    const Importer* importer = nullptr;
    std::string importedFile;  // relative to the JSON file
};

// A data file that is to be written.
struct DataFilePlan {
    std::string fileName;       // in the Data folder
    std::string referenceName;  // by which the objects of other files refer to it
    std::string jsonPath;       // the JSON file that it is built from
    std::string jsonName;       // its name without the extension
    // The objects of a level are part of the scene; those of other files are assets, loaded on demand.
    bool isLevel = false;
    std::deque<PlannedObject> objects;
};
