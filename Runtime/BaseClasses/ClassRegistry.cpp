#include "Runtime/BaseClasses/ClassRegistry.h"

#include <cstdio>
#include <map>

#include "Runtime/Utilities/Report.h"

namespace {

struct ClassCallbacks {
    void (*registerClass)() = nullptr;
    void (*initialise)() = nullptr;
    void (*cleanUp)() = nullptr;
};

// Function-local: static initialisers of other files fill the table in any order.
std::vector<ClassCallbacks>& StartupTable() {
    static std::vector<ClassCallbacks> table;
    return table;
}

struct ClassMaps {
    std::map<ClassID, ClassRecord> records;
    std::map<std::string, ClassID> byName;
    std::map<std::string, ClassID> byPointerTypeName;
    std::vector<uint32_t> derivationBits;
};

ClassMaps& Classes() {
    static ClassMaps classes;
    return classes;
}

ClassID Find(const std::map<std::string, ClassID>& map, const std::string& key) {
    const auto found = map.find(key);
    return found == map.end() ? -1 : found->second;
}

void BuildDerivationMatrix() {
    ClassMaps& classes = Classes();
    const uint32_t count = static_cast<uint32_t>(classes.records.rbegin()->first) + 1;
    classes.derivationBits.assign((count * count + 31) / 32, 0);
    for (const auto& [classID, record] : classes.records) {
        for (const ClassRecord* ancestor = &record; ancestor; ancestor = ancestor->base) {
            const uint32_t bit =
                static_cast<uint32_t>(classID) * count + static_cast<uint32_t>(ancestor->classID);
            classes.derivationBits[bit / 32] |= 1u << (bit % 32);
        }
    }
    ClassRegistryDetail::gDerivationBits = classes.derivationBits.data();
    ClassRegistryDetail::gClassCount = count;
}

}  // namespace

const uint32_t* ClassRegistryDetail::gDerivationBits = nullptr;
uint32_t ClassRegistryDetail::gClassCount = 0;

void RegisterClassCallbacks(ClassID classID, void (*registerClass)(), void (*initialise)(),
                            void (*cleanUp)()) {
    std::vector<ClassCallbacks>& table = StartupTable();
    if (static_cast<size_t>(classID) >= table.size()) table.resize(static_cast<size_t>(classID) + 1);
    ClassCallbacks& entry = table[static_cast<size_t>(classID)];
    if (entry.registerClass || entry.initialise || entry.cleanUp) {
        char message[512];
        std::snprintf(message, sizeof message,
                      "ClassID: %d is already registered. ClassID's have to be unique", classID);
        ReportFatal(message);
    }
    entry = {registerClass, initialise, cleanUp};
}

void RegisterClass(ClassID classID, ClassID baseClassID, const char* name, const char* pointerTypeName,
                   size_t size, ObjectFactoryFunction factory, bool isAbstract) {
    if (FindClassRecord(classID)) return;
    ClassMaps& classes = Classes();
    classes.records[classID] = {
        FindClassRecord(baseClassID), factory, classID, name, pointerTypeName, size, isAbstract};
    classes.byName.emplace(name, classID);
    classes.byPointerTypeName.emplace(pointerTypeName, classID);
}

void RegisterAllClasses() {
    if (StartupTable().empty()) return;
    for (const ClassCallbacks& callbacks : StartupTable())
        if (callbacks.registerClass) callbacks.registerClass();
    BuildDerivationMatrix();
}

void InitializeAllClasses() {
    for (const ClassCallbacks& callbacks : StartupTable())
        if (callbacks.initialise) callbacks.initialise();
}

void CleanupAllClasses() {
    for (const ClassCallbacks& callbacks : StartupTable())
        if (callbacks.cleanUp) callbacks.cleanUp();
    StartupTable() = {};
}

const ClassRecord* FindClassRecord(ClassID classID) {
    const auto found = Classes().records.find(classID);
    return found == Classes().records.end() ? nullptr : &found->second;
}

ClassID ClassNameToID(const std::string& name) {
    return Find(Classes().byName, name);
}

ClassID TypeNameToClassID(const std::string& pointerTypeName) {
    return Find(Classes().byPointerTypeName, pointerTypeName);
}

const std::string& ClassIDToName(ClassID classID) {
    static const std::string unknown;
    const ClassRecord* record = FindClassRecord(classID);
    return record ? record->name : unknown;
}

ClassID GetSuperClassID(ClassID classID) {
    const ClassRecord* record = FindClassRecord(classID);
    return record && record->base ? record->base->classID : 0;
}

void ListDerivedClasses(ClassID baseClassID, std::vector<ClassID>& derived, bool onlyNonAbstract) {
    for (const auto& [classID, record] : Classes().records)
        if (IsDerivedFrom(classID, baseClassID) && !(onlyNonAbstract && record.isAbstract))
            derived.push_back(classID);
}

int32_t GetClassCount() {
    return static_cast<int32_t>(ClassRegistryDetail::gClassCount);
}
