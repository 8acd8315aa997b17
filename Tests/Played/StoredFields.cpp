#include "Tests/Played/StoredFields.h"

#include <map>

#include "Runtime/Serialize/MetadataReader.h"
#include "Runtime/Serialize/TransferMetaFlags.h"
#include "Runtime/Serialize/TypeTree.h"
#include "Runtime/Utilities/Assert.h"

static constexpr int32_t kListedElements = 8;

namespace {

FieldKind GetKind(const TypeTree& leaf) {
    if (leaf.m_Name == "m_PathID" || leaf.m_Name == "m_FileID") return FieldKind::kReference;
    const TypeTree* array = leaf.m_Father->m_Father;
    if (leaf.m_Name == "first" && array && array->m_IsArray && array->m_Father->m_Name == "m_Component")
        return FieldKind::kClassID;
    return leaf.m_TypeName == "float" ? FieldKind::kFloat : FieldKind::kInteger;
}

// Follows one object's type tree through its bytes.
class FieldWalker {
 public:
    FieldWalker(std::span<const uint8_t> file, size_t start, std::vector<StoredField>& fields)
        : m_File(file), m_Position(start), m_Fields(fields) {}

    size_t GetPosition() const { return m_Position; }

    void Walk(const TypeTree& node, const std::string& name) {
        if (node.m_IsArray) {
            WalkArray(node.m_Children.back(), name);
        } else if (node.m_Children.empty() && node.m_ByteSize > 0) {
            AddField(name, GetKind(node), static_cast<size_t>(node.m_ByteSize));
        } else {
            for (const TypeTree& child : node.m_Children)
                Walk(child, child.m_Name == "Array" ? name : name + "." + child.m_Name);
        }
        if (node.m_MetaFlags & kMetaAlign) m_Position = (m_Position + 3) / 4 * 4;
    }

 private:
    void WalkArray(const TypeTree& element, const std::string& name) {
        const int32_t count = MetadataReader(m_File.subspan(m_Position), false).ReadInt32();
        AddField(name + ".size", FieldKind::kCount, sizeof count);
        // One changed letter or pixel is as good as another.
        if (element.m_ByteSize == 1 && count > 0) {
            AddField(name + "[0]", FieldKind::kInteger, 1);
            m_Position += static_cast<size_t>(count - 1);
            return;
        }
        for (int32_t i = 0; i < count; ++i) {
            const size_t listed = m_Fields.size();
            Walk(element, name + "[" + std::to_string(i) + "]");
            if (i >= kListedElements) m_Fields.resize(listed);
        }
    }

    void AddField(const std::string& name, FieldKind kind, size_t size) {
        if (size <= sizeof(int32_t)) m_Fields.push_back({name, kind, m_Position, size});
        m_Position += size;
    }

    std::span<const uint8_t> m_File;
    size_t m_Position;
    std::vector<StoredField>& m_Fields;
};

}  // namespace

std::vector<StoredField> ListStoredFields(std::span<const uint8_t> file) {
    MetadataReader header(file, true);
    const size_t metadataSize = static_cast<size_t>(header.ReadInt32());
    header.ReadInt32();  // the file's size
    const int32_t version = header.ReadInt32();

    // The block's first byte tells the byte order.
    MetadataReader metadata(file.last(metadataSize - 1), false);
    std::map<int32_t, TypeTree> types;
    for (int32_t left = metadata.ReadInt32(); left > 0; --left)
        types[metadata.ReadInt32()].Read(metadata, version);

    std::vector<StoredField> fields;
    for (int32_t left = metadata.ReadInt32(); left > 0; --left) {
        const int32_t localFileID = metadata.ReadInt32();
        const size_t start = static_cast<size_t>(metadata.ReadInt32());
        [[maybe_unused]] const size_t size = static_cast<size_t>(metadata.ReadInt32());
        const TypeTree& type = types.at(metadata.ReadInt32());
        const std::string name = "object " + std::to_string(localFileID) + " " + type.m_TypeName;
        fields.push_back({name + " (class ID)", FieldKind::kClassID, file.size() - metadata.GetBytesLeft(),
                          sizeof(int16_t)});
        metadata.ReadInt32();  // the class ID and the mark of destroyed objects

        FieldWalker walker(file, start, fields);
        walker.Walk(type, name);
        ORVEL_ASSERT(walker.GetPosition() == start + size);
    }
    return fields;
}
