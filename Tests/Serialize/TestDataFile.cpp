#include "Tests/Serialize/TestDataFile.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryWrite.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Serialize/TypeTree.h"
#include "Tests/Platform/TemporaryFolder.h"

namespace {

class ByteWriter {
 public:
    explicit ByteWriter(bool isBigEndian) : m_IsBigEndian(isBigEndian) {}

    void Integer(uint32_t value, int size = 4) {
        for (int i = 0; i < size; ++i) {
            bytes.push_back(static_cast<uint8_t>(value >> 8 * (m_IsBigEndian ? size - 1 - i : i)));
        }
    }
    void String(const std::string& text) {
        bytes.insert(bytes.end(), text.c_str(), text.c_str() + text.size() + 1);
    }

    std::vector<uint8_t> bytes;

 private:
    bool m_IsBigEndian;
};

void WriteTypeTree(ByteWriter& out, const TypeTree& node, int32_t version) {
    out.String(node.m_TypeName);
    out.String(node.m_Name);
    out.Integer(node.m_ByteSize);
    if (version == 2) out.Integer(0xABCDEF);
    if (version != 3) out.Integer(node.m_Index);
    out.Integer(node.m_IsArray);
    out.Integer(node.m_Version);
    if (version != 3) out.Integer(node.m_MetaFlags);
    out.Integer(node.m_Children.size());
    for (const TypeTree& child : node.m_Children) WriteTypeTree(out, child, version);
}

}  // namespace

void TestDataFile::Add(int32_t localFileID, Object& object) {
    std::vector<uint8_t> bytes;
    MemoryCacher cache(bytes);
    TransferFlags flags = kTransferFileData;
    if (isSwapped) flags |= kTransferSwapped;
    DirectBinaryWrite writer(flags);
    writer.GetCursor().Open(cache, 0);
    object.TransferWrite(writer);
    writer.GetCursor().Close();
    objects.push_back({localFileID, static_cast<int16_t>(object.GetClassID()), bytes});
}

std::vector<uint8_t> TestDataFile::Encode() const {
    ByteWriter metadata(isSwapped);
    metadata.Integer(isSwapped, 1);
    metadata.Integer(types.size());
    for (Object* type : types) {
        TypeTree tree;
        BuildObjectTypeTree(*type, tree);
        metadata.Integer(type->GetClassID());
        WriteTypeTree(metadata, tree, version);
    }

    std::vector<uint8_t> data;
    metadata.Integer(objects.size());
    for (const Entry& object : objects) {
        metadata.Integer(object.localFileID);
        metadata.Integer(12 + data.size());
        metadata.Integer(object.bytes.size());
        metadata.Integer(0);
        metadata.Integer(object.classID, 2);
        metadata.Integer(object.isDestroyed, 2);
        data.insert(data.end(), object.bytes.begin(), object.bytes.end());
        data.resize((data.size() + 3) / 4 * 4);
    }

    metadata.Integer(externalFiles.size());
    for (const std::string& path : externalFiles) {
        if (version >= 6) metadata.String("leading");
        if (version >= 5) {
            for (int i = 0; i < 5; ++i) metadata.Integer(i);
        }
        metadata.String(path);
    }
    if (version >= 5) metadata.String("trailing");

    ByteWriter file(true);
    file.Integer(metadata.bytes.size());
    file.Integer(12 + data.size() + metadata.bytes.size());
    file.Integer(version);
    file.bytes.insert(file.bytes.end(), data.begin(), data.end());
    file.bytes.insert(file.bytes.end(), metadata.bytes.begin(), metadata.bytes.end());
    return file.bytes;
}

TemporaryFile::TemporaryFile(const std::string& name, const std::vector<uint8_t>& bytes)
    : m_Path(GetProgramFolder() + name) {
    Write(bytes);
}

TemporaryFile::~TemporaryFile() {
    std::remove(m_Path.c_str());
}

void TemporaryFile::Write(const std::vector<uint8_t>& bytes) const {
    // A new file: some file systems wait for the disk when one is cut to nothing and written again.
    std::remove(m_Path.c_str());
    std::ofstream(m_Path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
}
