#include "GameData/Builder/ComponentList.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptComponents.h"

using Components = std::vector<TextMember>;

static TextMember MakeEmptyComponent(const std::string& className, const TextPlace& place) {
    return {TextValue::Text(place, className), TextValue::Object(place)};
}

// A component of a derived class counts too.
static bool HasComponent(const Components& components, const std::string& className) {
    return std::any_of(components.begin(), components.end(), [&](const TextMember& component) {
        return component.name.text == className ||
               IsDerivedFrom(ClassNameToID(component.name.text), ClassNameToID(className));
    });
}

static std::vector<std::string> GetNeededComponents(const std::string& className) {
    std::vector<std::string> needed;
    for (const ClassID classID : GetRequiredComponents(ClassNameToID(className)))
        needed.push_back(ClassIDToName(classID));
    if (const MonoScript* script = MonoManager::FindScriptByClassName(className)) {
        for (const ScriptRequirement& requirement : GetScriptRequirements(*script))
            needed.push_back(requirement.script != nullptr ? requirement.script->GetScriptClassName()
                                                           : ClassIDToName(requirement.classID));
    }
    return needed;
}

static Components ListComponents(TextValue components, BuildInput& input) {
    Components list;
    for (TextMember& member : components.members) {
        if (member.value.kind != TextKind::kList) {
            list.push_back(std::move(member));
            continue;
        }
        const ClassID classID = ClassNameToID(member.name.text);
        if (classID != -1 && member.value.elements.size() > 1 && !DoesComponentAllowMultiple(classID))
            input.AddError(member.value.place, "a game object has one " + member.name.text + " at most");
        for (TextValue& fields : member.value.elements) list.push_back({member.name, std::move(fields)});
    }
    return list;
}

Components CompleteComponentList(TextValue components, const TextPlace& gameObject, BuildInput& input) {
    Components list = ListComponents(std::move(components), input);
    if (!HasComponent(list, Transform::kClassName))
        list.insert(list.begin(), MakeEmptyComponent(Transform::kClassName, gameObject));
    for (size_t i = 0; i < list.size();) {
        const std::vector<std::string> needed = GetNeededComponents(list[i].name.text);
        const auto missing = std::find_if(needed.begin(), needed.end(), [&](const std::string& className) {
            return !HasComponent(list, className);
        });
        if (missing == needed.end()) {
            ++i;
        } else {
            // A required component goes before the one that requires it, and is checked next.
            const TextPlace place = list[i].name.place;
            list.insert(list.begin() + static_cast<ptrdiff_t>(i), MakeEmptyComponent(*missing, place));
        }
    }
    return list;
}
