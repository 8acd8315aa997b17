#include "Runtime/Network/Kit/Table.h"

#include <algorithm>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/StringCompressor.h"

static constexpr size_t kColumnNameLimit = 32;
// An empty cell takes one bit in a message and 40 bytes in memory. Both limits leave room for a list of ten
// thousand hosts.
static constexpr size_t kMaxCellCount = 1 << 17;
static constexpr size_t kMaxTableBytes = 2 << 20;

static void WriteColumn(BitStream& stream, const TableColumn& column) {
    WriteCompressedString(stream, column.name, kColumnNameLimit);
    stream.Write(static_cast<uint8_t>(column.type));
}

static bool ReadColumn(BitStream& stream, TableColumn& column) {
    uint8_t type = 0;
    if (!ReadCompressedString(stream, column.name, kColumnNameLimit) || !stream.Read(type) ||
        type > static_cast<uint8_t>(ColumnType::kBinary))
        return false;
    column.type = static_cast<ColumnType>(type);
    return true;
}

static void WriteCell(BitStream& stream, ColumnType type, const TableCell& cell) {
    stream.WriteBit(cell.isEmpty);
    if (cell.isEmpty) return;
    if (type == ColumnType::kNumeric) {
        stream.Write(cell.number);
    } else if (type == ColumnType::kString) {
        WriteCompressedString(stream, cell.text, kNetworkStringLimit);
    } else {
        stream.Write(static_cast<uint32_t>(cell.text.size()));
        stream.WriteBytes({reinterpret_cast<const uint8_t*>(cell.text.data()), cell.text.size()});
    }
}

static bool ReadBinary(BitStream& stream, std::string& bytes) {
    uint32_t size = 0;
    if (!stream.Read(size) || size > stream.GetUnreadBitCount() / 8) return false;
    bytes.resize(size);
    return stream.ReadBytes({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
}

static bool ReadCell(BitStream& stream, ColumnType type, TableCell& cell) {
    if (!stream.ReadBit(cell.isEmpty)) return false;
    if (cell.isEmpty) return true;
    if (type == ColumnType::kNumeric) return stream.Read(cell.number);
    return type == ColumnType::kString ? ReadCompressedString(stream, cell.text, kNetworkStringLimit)
                                       : ReadBinary(stream, cell.text);
}

void WriteCellUpdate(BitStream& stream, const TableColumn& column, const TableCell& cell) {
    WriteColumn(stream, column);
    WriteCell(stream, column.type, cell);
}

bool ReadCellUpdate(BitStream& stream, TableColumn& column, TableCell& cell) {
    return ReadColumn(stream, column) && ReadCell(stream, column.type, cell);
}

void WriteTable(BitStream& stream, const Table& table) {
    stream.Write(static_cast<uint8_t>(table.columns.size()));
    for (const TableColumn& column : table.columns) WriteColumn(stream, column);
    stream.Write(static_cast<uint32_t>(table.rows.size()));
    for (const TableRow& row : table.rows) {
        stream.Write(row.rowID);
        for (size_t i = 0; i < table.columns.size(); ++i)
            WriteCell(stream, table.columns[i].type, row.cells[i]);
    }
}

bool ReadTable(BitStream& stream, Table& table) {
    uint8_t columnCount = 0;
    if (stream.GetUnreadBitCount() / 8 > kMaxTableBytes || !stream.Read(columnCount)) return false;
    table.columns.resize(columnCount);
    for (TableColumn& column : table.columns)
        if (!ReadColumn(stream, column)) return false;
    uint32_t rowCount = 0;
    if (!stream.Read(rowCount) || rowCount > kMaxCellCount / std::max<size_t>(columnCount, 1)) return false;
    table.rows.resize(rowCount);
    for (TableRow& row : table.rows) {
        if (!stream.Read(row.rowID)) return false;
        row.cells.resize(columnCount);
        for (size_t i = 0; i < columnCount; ++i)
            if (!ReadCell(stream, table.columns[i].type, row.cells[i])) return false;
    }
    return true;
}
