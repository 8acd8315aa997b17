#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

class Object;
struct TypeTree;

// What the field descriptions of the classes give for objects in memory. Transfer flags are TransferFlags.

// Makes the tree the type tree of the object; nodes of fields inside the object know their place in it.
void BuildObjectTypeTree(Object& object, TypeTree& tree, uint32_t transferFlags);
// Finds a field by its path below the root, such as "m_LocalPosition.x"; null when there is none.
const TypeTree* FindTypeTreeNodeByPath(const TypeTree& root, std::string_view path);

// The buffer's contents are replaced by the object's bytes.
void WriteObjectToVector(Object& object, std::vector<uint8_t>& buffer, uint32_t transferFlags);
void ReadObjectFromVector(Object& object, std::vector<uint8_t>& buffer, uint32_t transferFlags);
// Makes the destination a copy, but for its place among other objects. Both must be of the same class.
void CopySerializedState(Object& source, Object& destination);

// From the instance ID of an object to that of its copy.
using InstanceIDRemap = std::map<InstanceID, InstanceID>;

enum RemapFlags : uint32_t {
    // References to run-time objects that are not in the map become null.
    kRemapClearRunTimeObjects = 0x1,
    // References that are marked so become null.
    kRemapIsCloning = 0x4,
};
void RemapObjectReferences(Object& object, const InstanceIDRemap& map, uint32_t remapFlags);

// Adds the object and all that it owns, directly or not.
void CollectReferencedIDs(Object& object, std::set<InstanceID>& instanceIDs);
// Makes an empty object of the same class for each of them that is not in the map yet.
void CollectReferencedObjects(Object& object, InstanceIDRemap& map);
