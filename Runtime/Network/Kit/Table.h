#pragma once

#include <cstdint>
#include <string>
#include <vector>

class BitStream;

// Tables as database servers keep and send them.

enum class ColumnType : uint8_t { kNumeric, kString, kBinary };

struct TableColumn {
    std::string name;
    ColumnType type = ColumnType::kNumeric;
};

struct TableCell {
    bool isEmpty = true;
    int32_t number = 0;
    // A text, or bytes.
    std::string text;

    static TableCell Number(int32_t number) { return {false, number, {}}; }
    static TableCell Text(std::string text) { return {false, 0, std::move(text)}; }
    friend bool operator==(const TableCell&, const TableCell&) = default;
};

struct TableRow {
    uint32_t rowID = 0;
    // One for each column.
    std::vector<TableCell> cells;
};

struct Table {
    std::vector<TableColumn> columns;
    std::vector<TableRow> rows;
};

// Reading gives false for what is no such thing.
void WriteTable(BitStream& stream, const Table& table);
bool ReadTable(BitStream& stream, Table& table);
// A cell that tells its column, as row updates have them.
void WriteCellUpdate(BitStream& stream, const TableColumn& column, const TableCell& cell);
bool ReadCellUpdate(BitStream& stream, TableColumn& column, TableCell& cell);
