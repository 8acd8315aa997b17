#include "Runtime/Serialize/TypeTree.h"

#include <memory>

#include "Runtime/Serialize/MetadataReader.h"
#include "Runtime/Utilities/Report.h"

static constexpr int kMaximumDepth = 50;
static constexpr int32_t kMaximumChildren = 5000;

TypeTree& TypeTree::AddChild() {
    TypeTree& child = m_Children.emplace_back();
    child.m_Father = this;
    return child;
}

void TypeTree::Reset() {
    std::destroy_at(this);
    std::construct_at(this);
}

bool TypeTree::Read(MetadataReader& reader, int32_t formatVersion) {
    return Read(reader, formatVersion, 1);
}

bool TypeTree::Read(MetadataReader& reader, int32_t formatVersion, int depth) {
    m_TypeName = reader.ReadString();
    m_Name = reader.ReadString();
    m_ByteSize = reader.ReadInt32();
    if (formatVersion == 2) reader.ReadInt32();
    if (formatVersion != 3) m_Index = reader.ReadInt32();
    m_IsArray = reader.ReadInt32() != 0;
    m_Version = reader.ReadInt32();
    if (formatVersion != 3) m_MetaFlags = static_cast<TransferMetaFlags>(reader.ReadInt32());
    const int32_t childCount = reader.ReadInt32();
    if (reader.HasFailed()) return false;

    if (depth > kMaximumDepth || childCount < 0 || childCount > kMaximumChildren) {
        ReportError("Fatal error while reading file. Header is invalid!");
        return false;
    }
    for (int32_t i = 0; i < childCount; ++i) {
        if (!AddChild().Read(reader, formatVersion, depth + 1)) return false;
    }
    return true;
}
