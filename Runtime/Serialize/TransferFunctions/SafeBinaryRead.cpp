#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"

#include <string_view>

#include "Runtime/Utilities/DynamicBitset.h"
#include "Runtime/Utilities/Report.h"

SafeBinaryRead::SafeBinaryRead(CacheBase& cache, int64_t start, int64_t size, const TypeTree& storedType,
                               TransferFlags flags, const DynamicBitset* nodeFilter)
    : TransferContext(flags),
      m_Start(start),
      m_End(start + size),
      m_StoredType(storedType),
      m_NodeFilter(nodeFilter) {
    m_Cursor.Open(cache, start, size);
}

// References in scripts match whatever class the data names.
static bool IsScriptReference(std::string_view storedTypeName, std::string_view askedTypeName) {
    return askedTypeName.starts_with("PPtr<$") && storedTypeName.starts_with("PPtr<");
}

// Whether array elements of this type have a constant stride.
static bool HasFixedDistance(const TypeTree& node) {
    return node.IsFixedSize() && (node.m_MetaFlags & (kMetaAlign | kMetaDescendantAligns)) == 0;
}

SafeBinaryRead::FieldMatch SafeBinaryRead::EnterField(const char* name, const char* typeName,
                                                      TypeConverter* converter) {
    if (converter) *converter = nullptr;
    if (m_Fields.empty()) {
        if (m_StoredType.m_Name != name) ReportError("name != m_OldBaseType->m_Name");
        m_Fields.emplace_back(m_StoredType, typeName, m_Start);
        return FieldMatch::kFound;
    }
    Field& parent = m_Fields.back();
    if (!FindChild(parent, name)) return FieldMatch::kAbsent;
    const TypeTree& node = *parent.nextChild;
    int64_t position = parent.nextChildPosition;
    const bool isElement = parent.node->m_IsArray && &node != &parent.node->m_Children.front();
    if (isElement && !m_Arrays.empty()) position = FindElement(node, position);
    if (!IsNodeSelected(node.m_Index)) return FieldMatch::kAbsent;

    m_Fields.emplace_back(node, typeName, position);
    if (node.m_TypeName != typeName && !IsTypeEquivalent(node.m_TypeName, typeName) &&
        !IsScriptReference(node.m_TypeName, typeName)) {
        if (converter) *converter = FindTypeConverter(node.m_TypeName, typeName);
        return FieldMatch::kOtherType;
    }
    return HasFixedDistance(node) && !m_NodeFilter ? FieldMatch::kFoundFixedSize : FieldMatch::kFound;
}

bool SafeBinaryRead::EnterArray(const char* name, const char* typeName, int32_t& count) {
    if (EnterField(name, typeName) == FieldMatch::kAbsent) return false;
    TransferAs("SInt32", count, "size");
    const Field& array = m_Fields.back();
    const Children& children = array.node->m_Children;
    if (children.empty() || !IsNodeSelected(children.back().m_Index)) {
        LeaveField();
        return false;
    }
    // A count that the data cannot hold is refused before anything is allocated.
    const int64_t elementSize = children.back().m_ByteSize > 0 ? children.back().m_ByteSize : 1;
    if (count < 0 || count * elementSize > m_End - array.position) {
        m_Cursor.ReportCorruption("Length out of bounds!");
        count = 0;
    }
    m_Arrays.emplace_back();
    return true;
}

void SafeBinaryRead::LeaveArray() {
    m_Arrays.pop_back();
    LeaveField();
}

InstanceID SafeBinaryRead::ReadReference() {
    int32_t fileID = 0;
    int32_t pathID = 0;
    TransferAs("SInt32", fileID, "m_FileID");
    TransferAs("SInt32", pathID, "m_PathID");
    if (!HasFlag(kTransferFileData)) return fileID;
    InstanceID instanceID = 0;
    SerializedFileRefToInstanceID(fileID, pathID, instanceID);
    return instanceID;
}

// Searches from the last field found to the end, then all fields by their old names too.
bool SafeBinaryRead::FindChild(Field& field, const char* name) {
    const auto search = [&](Children::const_iterator child, int64_t position, auto isMatch) {
        for (; child != field.node->m_Children.end(); ++child) {
            if (isMatch(child->m_Name)) {
                field.nextChild = child;
                field.nextChildPosition = position;
                return true;
            }
            position = SkipNode(*child, position);
        }
        return false;
    };
    const auto hasName = [&](const std::string& storedName) { return storedName == name; };
    const auto hasOldName = [&](const std::string& storedName) {
        return storedName == name || IsFieldRenamed(field.typeName, storedName, name);
    };
    return search(field.nextChild, field.nextChildPosition, hasName) ||
           search(field.node->m_Children.begin(), field.position, hasOldName);
}

int64_t SafeBinaryRead::FindElement(const TypeTree& elementNode, int64_t firstPosition) {
    ArrayPosition& array = m_Arrays.back();
    const int32_t element = array.nextElement++;
    if (array.knownPosition < 0 || element < array.knownElement) {
        array.knownElement = 0;
        array.knownPosition = firstPosition;
    }
    array.knownPosition = SkipElements(elementNode, array.knownPosition, element - array.knownElement);
    array.knownElement = element;
    return array.knownPosition;
}

int64_t SafeBinaryRead::SkipNode(const TypeTree& node, int64_t position) {
    if (m_Cursor.HasError()) return m_End;
    if (node.IsFixedSize() && (node.m_MetaFlags & kMetaDescendantAligns) == 0) {
        position += node.m_ByteSize;
    } else if (node.m_IsArray && !node.m_Children.empty()) {
        const int32_t count = ReadNumberAt<int32_t>(position);
        position = SkipElements(node.m_Children.back(), position + static_cast<int64_t>(sizeof count), count);
    } else {
        for (const TypeTree& child : node.m_Children) position = SkipNode(child, position);
    }
    if ((node.m_MetaFlags & kMetaAlign) != 0) position = (position + 3) & ~int64_t{3};
    // The last field's padding may lie beyond the end.
    if (position < m_Start || position > m_End + 3) {
        m_Cursor.ReportCorruption("Position out of bounds!");
        return m_End;
    }
    return position;
}

int64_t SafeBinaryRead::SkipElements(const TypeTree& elementNode, int64_t position, int64_t count) {
    if (HasFixedDistance(elementNode)) return position + count * elementNode.m_ByteSize;
    for (int64_t i = 0; i < count && !m_Cursor.HasError(); ++i) {
        const int64_t next = SkipNode(elementNode, position);
        if (next == position) break;  // this element is empty, and so are all others
        position = next;
    }
    return position;
}

bool SafeBinaryRead::IsNodeSelected(int32_t nodeIndex) const {
    if (!m_NodeFilter) return true;
    return nodeIndex >= 0 && static_cast<uint32_t>(nodeIndex) < m_NodeFilter->Count() &&
           m_NodeFilter->Test(static_cast<uint32_t>(nodeIndex));
}
