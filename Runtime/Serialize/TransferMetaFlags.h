#pragma once

#include <cstdint>

#include "Runtime/Utilities/EnumFlags.h"

// Flags of a transferred field, stored in its type-tree node.
enum TransferMetaFlags : uint32_t {
    // What cloning and remapping do with a reference.
    kMetaKeepReference = 0x2,
    kMetaClearWhenCloning = 0x4,
    kMetaOwnedReference = 0x40,
    kMetaClearWhenUnmapped = 0x80,

    // The layout of the stream.
    kMetaAlign = 0x4000,
    kMetaDescendantAligns = 0x8000,

    // These describe a field to tools that read data files; the player ignores them.
    kMetaInternal = 0x1,  // maintained by the engine
    kMetaFixed = 0x10,    // not to be edited
    kMetaSameHierarchy = 0x20,
    kMetaSwitch = 0x100,   // an integer that is on or off
    kMetaSetting = 0x800,  // chosen by the game's author
    kMetaSmallValue = 0x2000,
    kMetaStructure = 0x10000,  // joins game objects, components and transforms
    kMetaLookupTable = 0x20000,

    // The links between a game object and its components and from a transform to its children; the link to
    // the parent.
    kMetaOwningLink = kMetaStructure | kMetaSameHierarchy | kMetaOwnedReference | kMetaInternal,
    kMetaParentLink = kMetaStructure | kMetaClearWhenUnmapped | kMetaInternal,
};
template <>
constexpr bool kIsFlagEnum<TransferMetaFlags> = true;
