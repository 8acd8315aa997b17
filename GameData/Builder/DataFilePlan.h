#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "GameData/Builder/TextValue.h"

class Object;
struct Importer;

// An object that exists but has only its defaults yet.
struct PlannedObject {
    Object* object;
    int32_t localFileID;
    std::string path;  // see ObjectNames
    TextValue fields;
    const Importer* importer = nullptr;
    std::string importedFile;  // relative to the text
};

// A data file that is to be written.
struct DataFilePlan {
    std::string fileName;       // in the Data folder
    std::string referenceName;  // by which the objects of other files refer to it
    std::string textName;       // of the text that it is made from
    // The objects of a level live in the scene; those of other files are assets, which wait to be used.
    bool isLevel = false;
    std::deque<PlannedObject> objects;
};
