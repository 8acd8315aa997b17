#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class Object;
class PersistentManager;

struct DataFileFormat {
    int32_t version = 6;  // 2 to 6
    // For machines of the other byte order.
    bool isSwapped = false;
};

// Objects by their local file IDs.
using DataFileObjects = std::map<int32_t, Object*>;

// Returns the bytes of a data file that holds these objects; the player has only the reader. Referenced
// objects must belong to a file already (PersistentManager::MakeObjectPersistent): other references are
// stored as null. `path` is the name by which the manager knows the file. Throws std::runtime_error if the
// file would be too large for its format.
std::vector<uint8_t> EncodeDataFile(PersistentManager& manager, const std::string& path,
                                    const DataFileObjects& objects, const DataFileFormat& format = {});
