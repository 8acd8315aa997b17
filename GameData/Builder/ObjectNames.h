#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "GameData/Builder/TextValue.h"
#include "Runtime/BaseClasses/ClassID.h"

class BuildInput;
class Object;
class ReferenceType;

// Finds objects by the names that people gave them. Every object has a path: the name of its text, the names
// of the game objects above it, and its own, with '/' between them. A reference may be any end of a path; of
// the objects that it fits, the nearest to the referring one in the tree is meant.
class ObjectNames {
 public:
    // A component has the path of its game object, which is its owner. What is in a level can be reached from
    // within the level only.
    void Add(const std::string& path, Object& object, const Object& owner, bool isInLevel);

    // 0, after a complaint, when there is no object of this name and type, or more than one.
    InstanceID Find(const TextValue& name, const ReferenceType& type, const std::string& referringPath,
                    BuildInput& input) const;

 private:
    struct Entry {
        std::string path;
        Object* object;
        const Object* owner;
        bool isInLevel;
    };

    // By the last name of their paths.
    std::unordered_map<std::string, std::vector<Entry>> m_Entries;
};
