#include "GameData/Writer/DataFileWriter.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <set>
#include <stdexcept>

#include "GameData/Writer/MetadataWriter.h"
#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Serialize/TypeTree.h"

static constexpr size_t kHeaderSize = 12;

static void WriteTypeTree(MetadataWriter& out, const TypeTree& node, int32_t version) {
    out.WriteString(node.m_TypeName);
    out.WriteString(node.m_Name);
    out.Write(node.m_ByteSize);
    if (version == 2) out.Write(int32_t{0});
    if (version != 3) out.Write(node.m_Index);
    out.Write(int32_t{node.m_IsArray});
    out.Write(node.m_Version);
    if (version != 3) out.Write(node.m_MetaFlags);
    out.Write(static_cast<int32_t>(node.m_Children.size()));
    for (const TypeTree& child : node.m_Children) WriteTypeTree(out, child, version);
}

namespace {

// The types of the objects in a file. All objects of a class share one. Script components instead share one
// with those that have the same fields, under a negative type ID.
class TypeTable {
 public:
    explicit TypeTable(const DataFileFormat& format) : m_Format(format), m_Types(format.isSwapped) {}

    int32_t GetTypeID(Object& object) {
        if (!object.HasScriptDefinedFields()) {
            if (m_ClassIDs.insert(object.GetClassID()).second)
                AddType(object.GetClassID(), EncodeTypeTree(object));
            return object.GetClassID();
        }
        const int32_t newTypeID = -1 - static_cast<int32_t>(m_ScriptTypeIDs.size());
        const auto [type, isNew] = m_ScriptTypeIDs.emplace(EncodeTypeTree(object), newTypeID);
        if (isNew) AddType(newTypeID, type->first);
        return type->second;
    }

    void Write(MetadataWriter& out) const {
        out.Write(m_Count);
        out.Append(m_Types.GetBytes());
    }

 private:
    std::vector<uint8_t> EncodeTypeTree(Object& object) const {
        TypeTree tree;
        BuildObjectTypeTree(object, tree, kTransferFileData);
        MetadataWriter out(m_Format.isSwapped);
        WriteTypeTree(out, tree, m_Format.version);
        return out.GetBytes();
    }
    void AddType(int32_t typeID, const std::vector<uint8_t>& tree) {
        m_Types.Write(typeID);
        m_Types.Append(tree);
        ++m_Count;
    }

    const DataFileFormat& m_Format;
    MetadataWriter m_Types;
    int32_t m_Count = 0;
    std::set<ClassID> m_ClassIDs;
    std::map<std::vector<uint8_t>, int32_t> m_ScriptTypeIDs;
};

}  // namespace

static void WriteExternalRefs(MetadataWriter& out, const std::vector<ExternalFileRef>& references,
                              int32_t version) {
    out.Write(static_cast<int32_t>(references.size()));
    for (const ExternalFileRef& reference : references) {
        if (version >= 6) out.WriteString(reference.leadingString);
        if (version >= 5) {
            for (const uint32_t word : reference.guid) out.Write(word);
            out.Write(reference.type);
        }
        out.WriteString(reference.pathName);
    }
    if (version >= 5) out.WriteString("");
}

static void WriteHeader(std::vector<uint8_t>& file, size_t metadataSize, int32_t version) {
    // Big-endian in every file.
    MetadataWriter header(std::endian::native == std::endian::little);
    header.Write(static_cast<uint32_t>(metadataSize));
    header.Write(static_cast<uint32_t>(file.size()));
    header.Write(version);
    std::copy(header.GetBytes().begin(), header.GetBytes().end(), file.begin());
}

std::vector<uint8_t> EncodeDataFile(PersistentManager& manager, const std::string& path,
                                    const DataFileObjects& objects, const DataFileFormat& format) {
    const int32_t fileIndex = manager.PathNameToFileIndex(path, true);
    const PersistentManager::ActiveFile active(manager, fileIndex);
    TransferFlags flags = kTransferFileData;
    if (format.isSwapped) flags |= kTransferSwapped;

    std::vector<uint8_t> file(kHeaderSize);
    std::vector<uint8_t> bytes;
    TypeTable types(format);
    MetadataWriter table(format.isSwapped);
    for (const auto& [localFileID, object] : objects) {
        // Alignment within the objects counts from the start of the file.
        file.resize((file.size() + 3) / 4 * 4);
        WriteObjectToVector(*object, bytes, flags);
        table.Write(localFileID);
        table.Write(static_cast<uint32_t>(file.size()));
        table.Write(static_cast<uint32_t>(bytes.size()));
        table.Write(types.GetTypeID(*object));
        table.Write(static_cast<int16_t>(object->GetClassID()));
        table.Write(uint16_t{0});  // not destroyed
        file.insert(file.end(), bytes.begin(), bytes.end());
    }

    MetadataWriter metadata(format.isSwapped);
    metadata.Write(uint8_t{format.isSwapped});
    types.Write(metadata);
    metadata.Write(static_cast<int32_t>(objects.size()));
    metadata.Append(table.GetBytes());
    // The list is complete only now, since writing a reference may add a file to it.
    WriteExternalRefs(metadata, manager.GetExternalRefs(fileIndex), format.version);
    file.insert(file.end(), metadata.GetBytes().begin(), metadata.GetBytes().end());

    if (file.size() > std::numeric_limits<int32_t>::max())
        throw std::runtime_error(path + " would have " + std::to_string(file.size()) +
                                 " bytes; data files end below 2 GB");
    WriteHeader(file, metadata.GetBytes().size(), format.version);
    return file;
}
