#pragma once

#include "GameData/Builder/JsonValue.h"
#include "Runtime/BaseClasses/ClassID.h"

class MonoScript;

// What the name of a class in a JSON file stands for: a class of the engine, or one of the game's scripts.
struct NamedClass {
    JsonValue name;
    ClassID classID;               // -1: there is no such class
    MonoScript* script = nullptr;  // null for a class of the engine
};

// A game may call its script GameManager: an engine class gives way where it is no component, or where
// scripts cannot see it.
NamedClass FindComponentClass(const JsonValue& name);
NamedClass FindAssetClass(const JsonValue& name);
