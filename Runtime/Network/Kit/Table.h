#pragma once

#include <cstdint>
#include <string>
#include <vector>

class BitStream;

// The tables of the master server protocol.

enum class ColumnType : uint8_t { kNumeric, kString, kBinary };

struct TableColumn {
    std::string name;
    ColumnType type = ColumnType::kNumeric;
};

struct TableCell {
    bool isEmpty = true;
    int32_t number = 0;
    // The value of a string or binary cell.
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

// The readers return false for malformed or oversized data.
void WriteTable(BitStream& stream, const Table& table);
bool ReadTable(BitStream& stream, Table& table);
// A cell together with its column, as in a row update.
void WriteCellUpdate(BitStream& stream, const TableColumn& column, const TableCell& cell);
bool ReadCellUpdate(BitStream& stream, TableColumn& column, TableCell& cell);
