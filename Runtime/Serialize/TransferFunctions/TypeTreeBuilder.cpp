#include "Runtime/Serialize/TransferFunctions/TypeTreeBuilder.h"

void TypeTreeBuilder::EnterField(const char* name, const char* typeName, void* field,
                                 TransferMetaFlags metaFlags) {
    TransferMetaFlags inheritedFlags = {};
    if (m_Current) {
        inheritedFlags = m_Current->m_MetaFlags & ~kMetaDescendantAligns;
        m_Current = &m_Current->AddChild();
    } else {
        m_Current = &m_Root;
    }
    m_Current->m_Name = name;
    m_Current->m_TypeName = typeName;
    m_Current->m_MetaFlags = metaFlags | inheritedFlags;
    m_Current->m_ByteSize = 0;
    m_Current->m_Index = m_NextIndex++;
    m_Current->m_Data = field;

    const auto offset = reinterpret_cast<uintptr_t>(field) - reinterpret_cast<uintptr_t>(m_ObjectStart);
    if (m_ObjectStart && field && offset < m_ObjectSize)
        m_Current->m_ByteOffset = static_cast<int32_t>(offset);
}

void TypeTreeBuilder::LeaveField() {
    const TypeTree& child = *m_Current;
    TypeTree* parent = child.m_Father;
    if (!parent) return;
    parent->m_ByteSize =
        parent->IsFixedSize() && child.IsFixedSize() ? parent->m_ByteSize + child.m_ByteSize : -1;
    parent->m_MetaFlags |= child.m_MetaFlags & kMetaDescendantAligns;
    m_Current = parent;
}

void TypeTreeBuilder::LeaveVariableField() {
    m_Current->m_ByteSize = -1;
    LeaveField();
}

void TypeTreeBuilder::EnterArray(const char* name, const char* typeName, TransferMetaFlags metaFlags) {
    EnterField(name, typeName, nullptr, metaFlags);
    m_Current->m_IsArray = true;
    AddLeaf("size", "SInt32", nullptr, sizeof(int32_t), {});
}

void TypeTreeBuilder::AddLeaf(const char* name, const char* typeName, void* field, int32_t byteSize,
                              TransferMetaFlags metaFlags) {
    EnterField(name, typeName, field, metaFlags);
    m_Current->m_ByteSize = byteSize;
    LeaveField();
}

void TypeTreeBuilder::Align() {
    if (m_Current->m_Children.empty()) return;
    m_Current->m_Children.back().m_MetaFlags |= kMetaAlign;
    m_Current->m_MetaFlags |= kMetaDescendantAligns;
}
