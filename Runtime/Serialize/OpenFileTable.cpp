#include "Runtime/Serialize/OpenFileTable.h"

#include <algorithm>
#include <cstdint>

#include "Runtime/Utilities/File.h"

namespace {

struct Slot {
    File* file = nullptr;
    uint64_t lastUse = 0;
};

Slot s_Slots[5];
uint64_t s_UseCounter = 0;

}  // namespace

void OpenFileTable::Acquire(File& file, const std::string& path) {
    ++s_UseCounter;
    Slot* slot =
        std::find_if(std::begin(s_Slots), std::end(s_Slots), [&](const Slot& s) { return s.file == &file; });
    if (slot == std::end(s_Slots)) {
        slot = std::min_element(std::begin(s_Slots), std::end(s_Slots),
                                [](const Slot& a, const Slot& b) { return a.lastUse < b.lastUse; });
        if (slot->file) slot->file->Close();
        slot->file = &file;
        file.Open(path, FileMode::kRead);
    }
    slot->lastUse = s_UseCounter;
}

void OpenFileTable::Release(File& file) {
    for (Slot& slot : s_Slots) {
        if (slot.file != &file) continue;
        file.Close();
        slot = {};
    }
}
