#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

enum class FieldKind { kReference, kClassID, kCount, kInteger, kFloat };

// A number in a data file.
struct StoredField {
    std::string name;  // "object 12 Transform.m_Father.m_PathID"
    FieldKind kind = FieldKind::kInteger;
    size_t offset = 0;  // in the file
    size_t size = 0;    // 1, 2 or 4 bytes
};

// Finds the numbers of an intact data file in this machine's byte order through its type trees, and the class
// IDs in its table of objects. Of a long array only the first elements are listed, so that pixels and
// vertices do not crowd out the rest.
std::vector<StoredField> ListStoredFields(std::span<const uint8_t> file);
