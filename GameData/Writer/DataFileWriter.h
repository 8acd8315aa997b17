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

// Gives the bytes of a data file that holds these objects; the player has only the reader. What the objects
// refer to must have its place in a file already (PersistentManager::MakeObjectPersistent): references to
// anything else are stored as null. `path` is the name by which the manager knows the file.
// Throws std::runtime_error when the file would be too large for its format.
std::vector<uint8_t> EncodeDataFile(PersistentManager& manager, const std::string& path,
                                    const DataFileObjects& objects, const DataFileFormat& format = {});
