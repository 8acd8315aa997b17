#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "GameData/Builder/TextValue.h"
#include "Runtime/BaseClasses/ClassID.h"

class BuildInput;
class Object;
class ReferenceType;

// Resolves references by name. Every object has a path: the name of its JSON file, the names of its
// ancestors, and its own, joined by '/'. A reference may be any suffix of a path; among the objects that
// match, the one nearest in the tree to the referring object wins.
class ObjectNames {
 public:
    // A component has the path of its game object, which is its owner. A level's objects can be referenced
    // only from within that level.
    void Add(const std::string& path, Object& object, const Object& owner, bool isInLevel);

    // Reports an error and returns 0 if no object has this name and type, or more than one.
    InstanceID Find(const TextValue& name, const ReferenceType& type, const std::string& referringPath,
                    BuildInput& input) const;

 private:
    struct Entry {
        std::string path;
        Object* object;
        const Object* owner;
        bool isInLevel;
    };

    // Keyed by the last component of their paths.
    std::unordered_map<std::string, std::vector<Entry>> m_Entries;
};
