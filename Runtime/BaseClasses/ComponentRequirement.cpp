#include "Runtime/BaseClasses/ComponentRequirement.h"

#include <map>
#include <set>

#include "Runtime/BaseClasses/ClassRegistry.h"

// Function-local: static initialisers of other files fill both in any order.
static std::set<std::pair<ClassID, ClassID>>& Requirements() {
    static std::set<std::pair<ClassID, ClassID>> requirements;
    return requirements;
}

static std::set<ClassID>& MultipleClasses() {
    static std::set<ClassID> classes;
    return classes;
}

ComponentRequirement::ComponentRequirement(ClassID component, ClassID required) {
    Requirements().emplace(component, required);
}

MultipleComponents::MultipleComponents(ClassID component) {
    MultipleClasses().insert(component);
}

static std::map<ClassID, std::vector<ClassID>> BuildRequirementTable() {
    std::map<ClassID, std::set<ClassID>> required;
    for (const auto& [component, needed] : Requirements()) {
        std::vector<ClassID> classes;
        ListDerivedClasses(component, classes, false);
        for (ClassID classID : classes) required[classID].insert(needed);
    }
    std::map<ClassID, std::vector<ClassID>> table;
    for (const auto& [classID, needs] : required) table[classID].assign(needs.begin(), needs.end());
    return table;
}

const std::vector<ClassID>& GetRequiredComponents(ClassID classID) {
    // Built at first use, when all classes are registered.
    static const std::map<ClassID, std::vector<ClassID>> table = BuildRequirementTable();
    static const std::vector<ClassID> nothing;
    const auto found = table.find(classID);
    return found == table.end() ? nothing : found->second;
}

bool DoesComponentAllowMultiple(ClassID classID) {
    return MultipleClasses().contains(classID);
}

std::string ListConcreteComponents(ClassID abstractClassID) {
    std::vector<ClassID> classes;
    ListDerivedClasses(abstractClassID, classes, true);
    std::string names;
    for (const ClassID classID : classes) names += (names.empty() ? "" : ", ") + ClassIDToName(classID);
    return names;
}
