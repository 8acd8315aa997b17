#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"

#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Utilities/DynamicBitset.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Serialize/TestDataFile.h"
#include "Tests/Serialize/TestObjects.h"

class SafeBinaryReadTest : public EngineTest {
 protected:
    SafeBinaryReadTest() : m_Old(kCreateUnregistered), m_Sample(kCreateUnregistered) {
        RegisterTypeConversions();
        RegisterFieldRename("Sample", "m_OldDouble", "m_Double");
        m_Old.SetName("old");
        m_Old.m_Strings = {"first", "", "third one"};
        m_Old.m_Floats = {0.5, -4.0};
        m_Old.m_Forgotten = "forgotten";
        m_Old.m_Number = -2;
        m_Old.m_Points = {Vector3f(7, 8, 9), Vector3f(10, 11, 12), Vector3f(13, 14, 15)};
        m_Old.m_Flag = 2;
        m_Old.m_OldDouble = 0.75f;
        m_Sample.Fill();
    }

    void Read(Object& stored, TransferFlags flags, const DynamicBitset* nodeFilter = nullptr) {
        TestDataFile file;
        file.isSwapped = (flags & kTransferSwapped) != 0;
        file.Add(1, stored);
        TypeTree tree;
        BuildObjectTypeTree(stored, tree);
        MemoryCacher cache(file.objects[0].bytes);
        SafeBinaryRead reader(cache, 0, cache.GetFileLength(), tree, flags, nodeFilter);
        m_Sample.TransferSafeRead(reader);
    }

    OldSample m_Old;
    Sample m_Sample;
};

TEST_F(SafeBinaryReadTest, ReadsAnotherLayout) {
    for (const TransferFlags flags : {TransferFlags{}, kTransferSwapped}) {
        m_Sample.Fill();
        Read(m_Old, flags);
        EXPECT_EQ(m_Sample.GetName(), "old");
        EXPECT_EQ(m_Sample.m_Strings, m_Old.m_Strings);
        EXPECT_EQ(m_Sample.m_Points, m_Old.m_Points);
        EXPECT_EQ(m_Sample.m_Number, -2);
        EXPECT_TRUE(m_Sample.m_Flag);
        EXPECT_EQ(m_Sample.m_Double, 0.75);
        EXPECT_EQ(m_Sample.m_Floats, (std::vector<float>{0.5f, -4.0f}));
        // What the data lacks keeps its value, but for blocks of bytes.
        EXPECT_EQ(m_Sample.m_Short, -2);
        EXPECT_EQ(m_Sample.m_Bytes, (std::vector<uint8_t>{1, 2, 3}));
        EXPECT_TRUE(m_Sample.m_Block.empty());
    }
}

TEST_F(SafeBinaryReadTest, ReadsItsOwnLayoutLikeTheDirectReader) {
    Sample stored(kCreateUnregistered);
    stored.Fill();
    stored.m_Points.push_back(Vector3f(7, 8, 9));
    stored.m_Counts["three"] = 3;
    stored.m_Friend.SetInstanceID(-10);
    for (const TransferFlags flags : {TransferFlags{}, kTransferSwapped}) {
        m_Sample.m_Points.clear();
        m_Sample.m_Counts.clear();
        m_Sample.m_Block.clear();
        m_Sample.m_Friend.SetInstanceID(0);
        Read(stored, flags);
        EXPECT_EQ(m_Sample.m_Points, stored.m_Points);
        EXPECT_EQ(m_Sample.m_Counts, stored.m_Counts);
        EXPECT_EQ(m_Sample.m_Block, stored.m_Block);
        EXPECT_EQ(m_Sample.m_Position, stored.m_Position);
    }
}

TEST_F(SafeBinaryReadTest, AFilterChoosesTheNodesThatAreRead) {
    TypeTree tree;
    BuildObjectTypeTree(m_Old, tree);
    DynamicBitset filter(1000);
    const std::function<void(const TypeTree&)> select = [&](const TypeTree& node) {
        filter.Set(static_cast<uint32_t>(node.m_Index));
        for (const TypeTree& child : node.m_Children) select(child);
    };
    select(*FindTypeTreeNodeByPath(tree, "m_Strings"));
    select(*FindTypeTreeNodeByPath(tree, "m_Points"));
    Read(m_Old, {}, &filter);
    EXPECT_EQ(m_Sample.m_Strings, m_Old.m_Strings);
    EXPECT_EQ(m_Sample.m_Points, m_Old.m_Points);
    EXPECT_EQ(m_Sample.m_Number, 0x01020304);
}

// A tree of one field, whose data is the number.
template <class Stored, class Asked>
static Asked Convert(const char* storedType, Stored number, const char* askedType, Asked before) {
    TypeTree tree;
    tree.m_Name = "Base";
    TypeTree& field = tree.AddChild();
    field.m_Name = "field";
    field.m_TypeName = storedType;
    field.m_ByteSize = sizeof number;
    std::vector<uint8_t> bytes(sizeof number);
    std::memcpy(bytes.data(), &number, sizeof number);
    MemoryCacher cache(bytes);
    SafeBinaryRead reader(cache, 0, sizeof number, tree);
    reader.EnterField("Base", "Test");
    reader.TransferAs(askedType, before, "field");
    reader.LeaveField();
    return before;
}

TEST_F(SafeBinaryReadTest, NumbersKeepTheirValueWhereTheyFit) {
    EXPECT_EQ(Convert("SInt16", int16_t{-2}, "UInt32", 0u), 4294967294u);
    EXPECT_EQ(Convert("UInt16", uint16_t{0xFFFE}, "int", 0), 0xFFFE);
    EXPECT_EQ(Convert("SInt32", int32_t{256}, "bool", false), true);
    EXPECT_EQ(Convert("SInt32", int32_t{256}, "UInt8", uint8_t{9}), 0);
    EXPECT_EQ(Convert("char", int8_t{-1}, "SInt16", int16_t{0}), -1);
    EXPECT_EQ(Convert("double", 0.5, "float", 0.0f), 0.5f);
    // Numbers are not converted to strings, nor integers to floats.
    EXPECT_EQ(Convert("int", 5, "float", 1.5f), 1.5f);
}

TEST_F(SafeBinaryReadTest, RenamedTypesMatch) {
    const struct {
        const char* stored;
        const char* asked;
        bool isMatch;
    } cases[] = {
        {"PPtr<FileTexture>", "PPtr<Texture2D>", true},
        {"PPtr<Camera>", "PPtr<$Anything>", true},
        {"PPtr<Texture2D>", "PPtr<Mesh>", false},
        {"deque", "vector", true},
        {"vector", "deque", false},
    };
    for (const auto& item : cases) {
        EXPECT_EQ(Convert(item.stored, 5, item.asked, 1), item.isMatch ? 5 : 1) << item.stored << item.asked;
    }
}

TEST_F(SafeBinaryReadTest, ImpossibleCountsReadAsEmpty) {
    TestDataFile file;
    file.Add(1, m_Old);
    TypeTree tree;
    BuildObjectTypeTree(m_Old, tree);
    // The data begins with the number of strings.
    for (const uint8_t highByte : {0x7F, 0xFF}) {
        std::vector<uint8_t> bytes = file.objects[0].bytes;
        bytes[3] = highByte;
        MemoryCacher cache(bytes);
        testing::internal::CaptureStdout();
        SafeBinaryRead reader(cache, 0, cache.GetFileLength(), tree);
        m_Sample.TransferSafeRead(reader);
        EXPECT_TRUE(
            testing::internal::GetCapturedStdout().starts_with("The file 'MemoryStream' is corrupted!"));
        EXPECT_TRUE(m_Sample.m_Strings.empty());
    }
}
