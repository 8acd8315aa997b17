#pragma once

#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

#include "GameData/Builder/ObjectPath.h"
#include "Runtime/BaseClasses/ClassID.h"

class BuildInput;
class Object;
class ReferenceType;

// Resolves references by name. A reference may be the name of an object or end the names of its path, such as
// "Left/Hand"; among the objects that match, the one nearest in the tree to the referring object wins.
class ObjectNames {
 public:
    const ObjectPath& AddPath(ObjectPath path) { return m_Paths.emplace_back(std::move(path)); }
    // A component has the path of its game object, which is its owner. A level's objects can be referenced
    // only from within that level.
    void Add(const ObjectPath& path, Object& object, const Object& owner, bool isInLevel);

    // Reports an error and returns 0 if no object has this name and type, or more than one. The referring
    // object may have no path.
    InstanceID Find(const JsonValue& name, const ReferenceType& type, const ObjectPath* referrer,
                    BuildInput& input) const;
    // For a resource, whose path may lead to several assets of one name: scripts choose among them by class.
    std::vector<InstanceID> FindAssets(const JsonValue& name, BuildInput& input) const;

 private:
    struct Entry {
        const ObjectPath* path;
        Object* object;
        const Object* owner;
        bool isInLevel;
    };

    // The nearest objects of this name and type. If there are none, reports an error.
    std::vector<const Entry*> FindNearest(const JsonValue& name, const ReferenceType& type,
                                          const ObjectPath* referrer, BuildInput& input) const;

    std::deque<ObjectPath> m_Paths;
    // Keyed by the last component of their names.
    std::unordered_map<std::string, std::vector<Entry>> m_Entries;
};
