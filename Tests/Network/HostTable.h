#pragma once

#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/Kit/Table.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Tests/Network/PeerFixture.h"

// What a master server keeps for the game type "Meadow", with room for one host.
class HostTable {
 public:
    // Takes what follows the ID of a query, a row update or a row removal; the last has an empty answer.
    BitStream Answer(uint8_t messageID, BitStream request) {
        std::vector<uint8_t> header(messageID == kRowRemoval ? 0 : 3);
        request.ReadBytes(header);
        std::string gameType;
        bool hasPassword = true;
        EXPECT_TRUE(ReadCompressedString(request, gameType, 32) && request.ReadBit(hasPassword));
        EXPECT_EQ(gameType, "Meadow");
        EXPECT_FALSE(hasPassword);
        if (messageID == kRowUpdate) {
            UpdateRow(request);
            return MakeMessage(kHostRowID, kRowID);
        }
        if (messageID == kRowRemoval) {
            ExpectRowID(request);
            table.rows.clear();
            return {};
        }
        BitStream reply = MakeMessage(kTableReply);
        WriteTable(reply, table);
        return reply;
    }

    Table table;

 private:
    static constexpr uint32_t kRowID = 77;
    static constexpr size_t kOwnColumnCount = 3;

    static void ExpectRowID(BitStream& request) {
        uint32_t rowID = 0;
        EXPECT_TRUE(request.Read(rowID));
        EXPECT_EQ(rowID, kRowID);
    }

    void UpdateRow(BitStream& request) {
        uint8_t mode = 0, cellCount = 0;
        bool hasRowID = false;
        EXPECT_TRUE(request.Read(mode) && request.ReadBit(hasRowID));
        EXPECT_EQ(hasRowID, !table.rows.empty());
        if (hasRowID) ExpectRowID(request);
        EXPECT_TRUE(request.Read(cellCount));
        table.columns.resize(kOwnColumnCount);
        table.rows = {{kRowID, std::vector<TableCell>(kOwnColumnCount)}};
        for (; cellCount > 0; --cellCount)
            EXPECT_TRUE(
                ReadCellUpdate(request, table.columns.emplace_back(), table.rows[0].cells.emplace_back()));
    }
};
