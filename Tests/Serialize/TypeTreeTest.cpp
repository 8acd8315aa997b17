#include "Runtime/Serialize/TypeTree.h"

#include <gtest/gtest.h>

#include <cstring>

#include "Runtime/Serialize/MetadataReader.h"
#include "Runtime/Serialize/SwapEndian.h"

using Bytes = std::vector<uint8_t>;

// A node with the field name "x"; its numbers are, in their order: byte size, [version 2: a number without
// meaning], index, is-array, version, meta flags, child count.
static void AddNode(Bytes& bytes, std::vector<int32_t> numbers, bool isSwapped = false) {
    for (const char character : std::string("float\0x\0", 8))
        bytes.push_back(static_cast<uint8_t>(character));
    for (int32_t& number : numbers) {
        if (isSwapped) SwapEndianBytes(number);
        const auto* data = reinterpret_cast<const uint8_t*>(&number);
        bytes.insert(bytes.end(), data, data + sizeof number);
    }
}

static bool Read(TypeTree& tree, const Bytes& bytes, int32_t version = 4, bool isSwapped = false) {
    MetadataReader reader(bytes, isSwapped);
    return tree.Read(reader, version);
}

TEST(TypeTree, EveryFormatVersionHasItsNumbers) {
    const struct {
        int32_t version;
        std::vector<int32_t> numbers;
        int32_t index;
        TransferMetaFlags metaFlags;
    } cases[] = {
        {2, {4, 99, 7, 0, 3, 0x41, 0}, 7, kMetaInternal | kMetaOwnedReference},
        {3, {4, 0, 3, 0}, -1, {}},
        {4, {4, 7, 0, 3, 0x41, 0}, 7, kMetaInternal | kMetaOwnedReference},
        {6, {4, 7, 0, 3, 0x41, 0}, 7, kMetaInternal | kMetaOwnedReference},
    };
    for (const auto& item : cases) {
        for (const bool isSwapped : {false, true}) {
            Bytes bytes;
            AddNode(bytes, item.numbers, isSwapped);
            TypeTree tree;
            ASSERT_TRUE(Read(tree, bytes, item.version, isSwapped)) << item.version;
            EXPECT_EQ(tree.m_TypeName, "float");
            EXPECT_EQ(tree.m_Name, "x");
            EXPECT_EQ(tree.m_ByteSize, 4);
            EXPECT_EQ(tree.m_Index, item.index);
            EXPECT_EQ(tree.m_Version, 3);
            EXPECT_EQ(tree.m_MetaFlags, item.metaFlags);
            // Every cut inside the node is noticed.
            for (size_t length = 0; length < bytes.size(); ++length) {
                TypeTree part;
                EXPECT_FALSE(
                    Read(part, Bytes(bytes.begin(), bytes.begin() + length), item.version, isSwapped));
            }
        }
    }
}

TEST(TypeTree, ImpossibleTreesAreRefused) {
    const auto nested = [](int levels) {
        Bytes bytes;
        for (int level = 1; level <= levels; ++level) AddNode(bytes, {4, 0, 0, 1, 0, level < levels});
        return bytes;
    };
    const auto withChildren = [](int32_t count) {
        Bytes bytes;
        AddNode(bytes, {4, 0, 0, 1, 0, count});
        for (int32_t i = 0; i < count; ++i) AddNode(bytes, {4, 0, 0, 1, 0, 0});
        return bytes;
    };
    const struct {
        Bytes bytes;
        bool isAccepted;
    } cases[] = {{nested(50), true},         {nested(51), false},         {nested(50), true},
                 {withChildren(5000), true}, {withChildren(5001), false}, {withChildren(-1), false}};
    for (const auto& item : cases) {
        testing::internal::CaptureStdout();
        TypeTree tree;
        EXPECT_EQ(Read(tree, item.bytes), item.isAccepted);
        const std::string report = testing::internal::GetCapturedStdout();
        EXPECT_EQ(report.starts_with("Fatal error while reading file. Header is invalid!"), !item.isAccepted)
            << report;
    }
}
