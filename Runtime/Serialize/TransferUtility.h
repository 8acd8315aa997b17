#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Utilities/EnumFlags.h"

class Object;
struct TypeTree;
enum TransferFlags : uint32_t;

// Operations on objects in memory that are derived from their transfer functions.

// Replaces `tree` with the object's type tree. Nodes of fields inside the object get their byte offsets.
void BuildObjectTypeTree(Object& object, TypeTree& tree, TransferFlags flags = {});
// Finds a field by its path below the root, such as "m_LocalPosition.x"; null when there is none.
const TypeTree* FindTypeTreeNodeByPath(const TypeTree& root, std::string_view path);

// The buffer's contents are replaced by the object's bytes.
void WriteObjectToVector(Object& object, std::vector<uint8_t>& buffer, TransferFlags flags = {});
void ReadObjectFromVector(Object& object, std::vector<uint8_t>& buffer, TransferFlags flags = {});
// Copies the fields, except for hide flags and the links between game objects and components. Both must be of
// the same class.
void CopySerializedState(Object& source, Object& destination);

// From the instance ID of an object to that of its copy.
using InstanceIDRemap = std::map<InstanceID, InstanceID>;

enum RemapFlags : uint32_t {
    // References to run-time objects that are not in the map become null.
    kRemapClearRunTimeObjects = 0x1,
    // References with kMetaClearWhenCloning become null.
    kRemapIsCloning = 0x4,
};
template <>
constexpr bool kIsFlagEnum<RemapFlags> = true;
void RemapObjectReferences(Object& object, const InstanceIDRemap& map, RemapFlags flags);

// Adds the object and all that it owns, directly or not.
void CollectReferencedIDs(Object& object, std::set<InstanceID>& instanceIDs);
// Also creates an empty object of the same class for each of them that is not in the map yet.
void CollectReferencedObjects(Object& object, InstanceIDRemap& map);
