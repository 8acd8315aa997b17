#include "GameData/Builder/ObjectNames.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/ReferenceType.h"
#include "Runtime/BaseClasses/Object.h"

static std::string GetLastName(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

static bool EndsWithNames(const std::string& path, const std::string& names) {
    if (!path.ends_with(names)) return false;
    return path.size() == names.size() || path[path.size() - names.size() - 1] == '/';
}

// The number of leading components that two paths share.
static size_t CountCommonNames(const std::string& a, const std::string& b) {
    const size_t shorter = std::min(a.size(), b.size());
    size_t count = 0;
    for (size_t i = 0; i <= shorter; ++i) {
        const bool endsInA = i == a.size() || a[i] == '/';
        const bool endsInB = i == b.size() || b[i] == '/';
        if (endsInA && endsInB) ++count;
        if (i == shorter || a[i] != b[i]) break;
    }
    return count;
}

void ObjectNames::Add(const std::string& path, Object& object, const Object& owner, bool isInLevel) {
    m_Entries[GetLastName(path)].push_back({path, &object, &owner, isInLevel});
}

InstanceID ObjectNames::Find(const TextValue& name, const ReferenceType& type,
                             const std::string& referringPath, BuildInput& input) const {
    const Entry* nearest = nullptr;
    const Entry* rival = nullptr;
    const Entry* unfit = nullptr;
    size_t commonNames = 0;
    const auto sameLastName = m_Entries.find(GetLastName(name.text));
    if (sameLastName != m_Entries.end()) {
        for (const Entry& entry : sameLastName->second) {
            if (!EndsWithNames(entry.path, name.text)) continue;
            const size_t count = CountCommonNames(entry.path, referringPath);
            const bool isInOtherLevel = entry.isInLevel && count == 0;
            if (isInOtherLevel || !type.Fits(*entry.object)) {
                unfit = &entry;
            } else if (nearest == nullptr || count > commonNames) {
                nearest = &entry;
                rival = nullptr;
                commonNames = count;
            } else if (count == commonNames && entry.owner != nearest->owner) {
                rival = &entry;
            }
        }
    }

    const std::string quotedName = "\"" + name.text + "\"";
    if (rival != nullptr) {
        input.AddError(name.place, quotedName + " may be " + nearest->path + " or " + rival->path +
                                       ": write more of the path");
    } else if (nearest != nullptr) {
        return nearest->object->GetInstanceID();
    } else if (unfit != nullptr) {
        input.AddError(name.place,
                       quotedName + (type.Fits(*unfit->object) ? " is in another level, " + unfit->path
                                                               : " is not a " + type.GetName() + " but a " +
                                                                     unfit->object->GetClassName()));
    } else {
        input.AddError(name.place, "no " + type.GetName() + " has the name " + quotedName);
    }
    return 0;
}
