#pragma once

#include <cstdint>
#include <list>
#include <string>

#include "Runtime/Serialize/TransferMetaFlags.h"

class MetadataReader;

// The serialized layout of one class, or of one field in it: a node for each field, in the order in which
// they are stored.
struct TypeTree {
    TypeTree() = default;
    TypeTree(const TypeTree&) = delete;
    TypeTree& operator=(const TypeTree&) = delete;

    // Appends a new node below this one.
    TypeTree& AddChild();
    // Resets this to a new node without children.
    void Reset();

    // Reads the node and its descendants in their stored form. Returns false if the data is truncated or,
    // with a report, if the tree is implausible.
    bool Read(MetadataReader& reader, int32_t formatVersion);

    bool IsFixedSize() const { return m_ByteSize != -1; }

    std::list<TypeTree> m_Children;
    TypeTree* m_Father = nullptr;
    std::string m_TypeName;
    std::string m_Name;
    int32_t m_ByteSize = -1;  // -1 where it varies
    int32_t m_Index = -1;     // in the order in which the nodes of the tree were made
    bool m_IsArray = false;
    int32_t m_Version = 1;
    TransferMetaFlags m_MetaFlags = {};

    // Known only to trees that were built from a live object: where in the object the field lies (-1:
    // outside), and its address.
    int32_t m_ByteOffset = -1;
    void* m_Data = nullptr;

 private:
    bool Read(MetadataReader& reader, int32_t formatVersion, int depth);
};
