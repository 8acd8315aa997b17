#include <gtest/gtest.h>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Network/Kit/Table.h"

using Bytes = std::vector<uint8_t>;

static Bytes GetBytes(const BitStream& stream) {
    return {stream.GetBytes().begin(), stream.GetBytes().end()};
}

// The byte layout is part of the protocol.
TEST(BitStream, PacksValuesWithoutPadding) {
    BitStream stream;
    stream.WriteBit(true);
    // The low byte, then the two bits above it.
    stream.WriteBits(0x2A5, 10);
    EXPECT_EQ(GetBytes(stream), (Bytes{0b11010010, 0b11000000}));
    stream.Write(uint32_t{0x01020304});
    EXPECT_EQ(stream.GetBitCount(), 43u);
    EXPECT_EQ(GetBytes(stream),
              (Bytes{0b11010010, 0b11000000, 0b10000000, 0b01100000, 0b01000000, 0b00100000}));

    BitStream address;
    address.Write(SystemAddress{ParseHost("10.0.0.7"), 0x1234});
    EXPECT_EQ(GetBytes(address), (Bytes{10, 0, 0, 7, 0x34, 0x12}));
}

TEST(BitStream, AppendsTheRestOfAnotherFromAnyBit) {
    BitStream source;
    source.WriteBits(0x15A6C93B, 29);
    for (size_t firstBit = 0; firstBit <= source.GetBitCount(); ++firstBit) {
        BitStream copy, expected;
        for (BitStream* stream : {&copy, &expected}) stream->WriteBits(5, 3);
        copy.WriteRestOf(source, firstBit);
        source.SetReadPosition(firstBit);
        for (bool bit = false; source.ReadBit(bit);) expected.WriteBit(bit);
        EXPECT_EQ(copy.GetBitCount(), expected.GetBitCount()) << firstBit;
        EXPECT_EQ(GetBytes(copy), GetBytes(expected)) << firstBit;
    }
}

TEST(BitStream, ReadsWhatWasWrittenAndNoMore) {
    BitStream stream;
    stream.WriteBits(5, 3);
    stream.Write(-1234567.5);
    stream.Write(int16_t{-2});
    stream.WriteBytes(Bytes{1, 2, 3});
    BitStream copy;
    copy.WriteBit(true);
    copy.WriteRestOf(stream, 0);

    bool bit = false;
    uint32_t bits = 0;
    double real = 0;
    int16_t number = 0;
    Bytes bytes(3);
    EXPECT_TRUE(copy.ReadBit(bit) && copy.ReadBits(bits, 3) && copy.Read(real) && copy.Read(number) &&
                copy.ReadBytes(bytes));
    EXPECT_EQ(bits, 5u);
    EXPECT_EQ(real, -1234567.5);
    EXPECT_EQ(number, -2);
    EXPECT_EQ(bytes, (Bytes{1, 2, 3}));

    // Reads past the end fail and change nothing.
    EXPECT_EQ(copy.GetUnreadBitCount(), 0u);
    EXPECT_FALSE(copy.ReadBit(bit) || copy.ReadBits(bits, 1) || copy.Read(number) || copy.ReadBytes(bytes));
    EXPECT_EQ(number, -2);
}

TEST(BitStream, CropsAtEveryBitOffset) {
    constexpr uint32_t kValue = 0xA5C3F00F;
    for (int offset = 0; offset <= 8; ++offset) {
        for (int count = 0; count <= 32; ++count) {
            BitStream stream, expected;
            stream.WriteBits(0xFF, offset);
            stream.WriteBits(kValue, count);
            stream.WriteBits(0xFF, 8);
            expected.WriteBits(kValue, count);
            stream.SetReadPosition(static_cast<size_t>(offset));
            stream.CropToUnread(static_cast<size_t>(count));
            EXPECT_EQ(stream.GetUnreadBitCount(), expected.GetBitCount());
            EXPECT_EQ(GetBytes(stream), GetBytes(expected)) << offset << ", " << count;
        }
    }
}

TEST(StringCompressor, KeepsTextsAndCutsLongOnesBetweenCharacters) {
    const struct {
        std::string text;
        size_t limit;
        std::string arrived;
    } cases[] = {
        {"", 10, ""},
        {"Hello, World 42!", 100, "Hello, World 42!"},
        {"\xC3\xA4pfel\xFF\x01", 100, "\xC3\xA4pfel\xFF\x01"},
        {"abcdef", 4, "abc"},
        {"ab\xE2\x82\xAC!", 5, "ab"},  // a character of three bytes does not fit
    };
    for (const auto& [text, limit, arrived] : cases) {
        BitStream stream;
        stream.WriteBit(true);
        WriteCompressedString(stream, text, limit);
        bool bit = false;
        std::string read = "before";
        ASSERT_TRUE(stream.ReadBit(bit));
        EXPECT_TRUE(ReadCompressedString(stream, read, limit));
        EXPECT_EQ(read, arrived);
        EXPECT_EQ(stream.GetUnreadBitCount(), 0u);
        // A reader with a lower limit refuses it.
        stream.SetReadPosition(1);
        if (!arrived.empty()) {
            EXPECT_FALSE(ReadCompressedString(stream, read, arrived.size()));
        }
    }
    BitStream english;
    WriteCompressedString(english, "the quick brown fox jumps over the lazy dog", 100);
    EXPECT_LT(english.GetBytes().size(), 33u);
}

TEST(Table, ArrivesWholeOrNotAtAll) {
    Table table;
    table.columns = {
        {"Players", ColumnType::kNumeric}, {"Name", ColumnType::kString}, {"IP", ColumnType::kBinary}};
    table.rows = {
        {7, {TableCell::Number(-3), TableCell::Text("Meadow"), TableCell::Text(std::string("a\0b", 3))}},
        {9, {TableCell(), TableCell(), TableCell()}}};
    BitStream stream;
    WriteTable(stream, table);
    BitStream complete = stream;
    Table read;
    ASSERT_TRUE(ReadTable(complete, read));
    ASSERT_EQ(read.rows.size(), 2u);
    EXPECT_EQ(read.columns[1].name, "Name");
    EXPECT_EQ(read.rows[0].cells, table.rows[0].cells);
    EXPECT_EQ(read.rows[1].cells, table.rows[1].cells);
    for (size_t size = 0; size + 1 < stream.GetBytes().size(); ++size) {
        BitStream part(stream.GetBytes().first(size));
        EXPECT_FALSE(ReadTable(part, read)) << size;
    }
    // A number of rows that no message could hold.
    BitStream bomb;
    bomb.Write(uint8_t{0});
    bomb.Write(uint32_t{0xFFFFFFFF});
    EXPECT_FALSE(ReadTable(bomb, read));
    // Empty cells that take 300 times as much memory as the message.
    Table sparse = {std::vector<TableColumn>(255), {}};
    sparse.rows.assign(1000, {0, std::vector<TableCell>(255)});
    BitStream sparseStream;
    WriteTable(sparseStream, sparse);
    EXPECT_FALSE(ReadTable(sparseStream, read));
}
