#include "GameData/Builder/ObjectNames.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/ReferenceType.h"
#include "Runtime/BaseClasses/Object.h"

static std::string GetLastName(const std::string& names) {
    return names.substr(names.rfind('/') + 1);
}

static bool EndsWithNames(const std::string& names, const std::string& last) {
    if (!names.ends_with(last)) return false;
    return names.size() == last.size() || names[names.size() - last.size() - 1] == '/';
}

// Whether a reference that is written in `file` leads to the path.
static bool LeadsTo(const std::string& reference, const std::string* file, const ObjectPath& path,
                    const ObjectPath* referrer) {
    const auto matches = [&](const std::string& name) {
        if (EndsWithNames(name, reference)) return true;
        if (!path.parent || !EndsWithNames(reference, name)) return false;
        return LeadsTo(reference.substr(0, reference.size() - name.size() - 1), file, *path.parent, referrer);
    };
    if (matches(path.name)) return true;
    if (!referrer || !path.ContainsOrIs(*referrer)) return false;
    // Within a game object's own file, and those that it uses, the root keeps the name that this file gives
    // it.
    for (const JsonValue& name : path.namesInFiles) {
        if (matches(name.string)) return true;
        if (name.place.file == file) return false;
    }
    return false;
}

// 0 for paths of different files. The referring object and its parents are nearer than what stands beside
// them.
static size_t GetNearness(const ObjectPath& path, const ObjectPath* referrer) {
    if (!referrer) return 0;
    const ObjectPath* common = &path;
    while (common && !common->ContainsOrIs(*referrer)) common = common->parent;
    size_t nearness = common == &path ? 1 : 0;
    for (; common != nullptr; common = common->parent) nearness += 2;
    return nearness;
}

void ObjectNames::Add(const ObjectPath& path, Object& object, const Object& owner, bool isInLevel) {
    const Entry entry = {&path, &object, &owner, isInLevel};
    m_Entries[GetLastName(path.name)].push_back(entry);
    for (const JsonValue& name : path.namesInFiles)
        if (name.string != path.name) m_Entries[GetLastName(name.string)].push_back(entry);
}

std::vector<const ObjectNames::Entry*> ObjectNames::FindNearest(const JsonValue& name,
                                                                const ReferenceType& type,
                                                                const ObjectPath* referrer,
                                                                BuildInput& input) const {
    std::vector<const Entry*> nearest;
    const Entry* unfit = nullptr;
    size_t highest = 0;
    const auto sameLastName = m_Entries.find(GetLastName(name.string));
    if (sameLastName != m_Entries.end()) {
        for (const Entry& entry : sameLastName->second) {
            if (!LeadsTo(name.string, name.place.file, *entry.path, referrer)) continue;
            const size_t nearness = GetNearness(*entry.path, referrer);
            if ((entry.isInLevel && nearness == 0) || !type.Fits(*entry.object)) {
                // Of a game object and its components, the game object comes first.
                if (!unfit || type.Fits(*entry.object)) unfit = &entry;
                continue;
            }
            if (nearness > highest) nearest.clear();
            highest = std::max(highest, nearness);
            // Of a game object and its components, the first that fits stands for all.
            const bool isNew = std::ranges::find(nearest, entry.owner, &Entry::owner) == nearest.end();
            if (nearness == highest && isNew) nearest.push_back(&entry);
        }
    }
    if (!nearest.empty()) return nearest;

    const std::string quotedName = "\"" + name.string + "\"";
    if (!unfit) {
        input.AddError(name.place, "no " + type.GetName() + " has the name " + quotedName);
    } else if (!type.Fits(*unfit->object)) {
        input.AddError(name.place, quotedName + " is not a " + type.GetName() + " but a " +
                                       unfit->object->GetClassName());
    } else {
        input.AddError(name.place, quotedName + " is in a level, " + unfit->path->GetText() +
                                       ", and only that level's objects can refer to it");
    }
    return nearest;
}

static void AddAmbiguityError(const JsonValue& name, const ObjectPath& path, const ObjectPath& rival,
                              BuildInput& input) {
    const std::string first = path.GetText(), second = rival.GetText();
    input.AddError(name.place, "\"" + name.string + "\" may be " +
                                   (first == second ? "any of several objects called " + first +
                                                          ": give them different names"
                                                    : first + " or " + second + ": write more of the path"));
}

InstanceID ObjectNames::Find(const JsonValue& name, const ReferenceType& type, const ObjectPath* referrer,
                             BuildInput& input) const {
    const std::vector<const Entry*> nearest = FindNearest(name, type, referrer, input);
    if (nearest.size() > 1) AddAmbiguityError(name, *nearest[0]->path, *nearest[1]->path, input);
    return nearest.size() == 1 ? nearest[0]->object->GetInstanceID() : 0;
}

std::vector<InstanceID> ObjectNames::FindAssets(const JsonValue& name, BuildInput& input) const {
    std::vector<InstanceID> assets;
    std::unordered_map<ClassID, const ObjectPath*> classes;
    for (const Entry* entry : FindNearest(name, {Object::kClassID, ""}, nullptr, input)) {
        const auto [known, isNew] = classes.emplace(entry->object->GetClassID(), entry->path);
        if (!isNew) AddAmbiguityError(name, *known->second, *entry->path, input);
        assets.push_back(entry->object->GetInstanceID());
    }
    return assets;
}
