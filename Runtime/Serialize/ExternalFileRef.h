#pragma once

#include <array>
#include <cstdint>
#include <string>

// Another data file that the objects of a data file refer to. Files are found by their path alone; the other
// values are kept as they are stored.
struct ExternalFileRef {
    std::string pathName;
    int32_t type = 0;
    std::array<uint32_t, 4> guid{};
    std::string leadingString;
};
