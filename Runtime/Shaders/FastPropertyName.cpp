#include "Runtime/Shaders/FastPropertyName.h"

#include <functional>
#include <map>
#include <vector>

namespace {

struct PropertyNameTable {
    std::map<std::string, int32_t, std::less<>> indices;
    std::vector<const std::string*> names;
};

// Created on first use, because static initialisers in many files register names.
PropertyNameTable& GetPropertyNameTable() {
    static PropertyNameTable table;
    return table;
}

}  // namespace

void FastPropertyName::Init(std::string_view name) {
    PropertyNameTable& table = GetPropertyNameTable();
    if (const auto known = table.indices.find(name); known != table.indices.end()) {
        index = known->second;
        return;
    }
    index = static_cast<int32_t>(table.names.size());
    table.names.push_back(&table.indices.emplace(name, index).first->first);
}

const std::string& FastPropertyName::GetName() const {
    static const std::string none = "<noninit>";
    const PropertyNameTable& table = GetPropertyNameTable();
    return index >= 0 && static_cast<size_t>(index) < table.names.size() ? *table.names[index] : none;
}

void CleanupPropertyNames() {
    GetPropertyNameTable() = {};
}
