#include "GameData/Builder/ComponentList.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/NamedClass.h"
#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptComponents.h"

using Components = std::vector<JsonMember>;

static JsonMember MakeEmptyComponent(const std::string& className, const JsonPlace& place) {
    return {JsonValue::String(place, className), JsonValue::Object(place)};
}

static std::string GetClassName(const ScriptRequirement& requirement) {
    return requirement.script ? requirement.script->GetScriptClassName() : ClassIDToName(requirement.classID);
}

// A component of a derived class counts too.
static bool HasComponent(const Components& components, const ScriptRequirement& requirement) {
    return std::any_of(components.begin(), components.end(), [&](const JsonMember& component) {
        if (component.name.string == GetClassName(requirement)) return true;
        const NamedClass present = FindComponentClass(component.name);
        if (requirement.script)
            return present.script && IsScriptOfClass(*present.script, requirement.scriptClass);
        return IsDerivedFrom(present.classID, requirement.classID);
    });
}

static std::vector<ScriptRequirement> GetNeededComponents(const JsonValue& className) {
    const NamedClass component = FindComponentClass(className);
    if (component.script) return GetScriptRequirements(*component.script);
    std::vector<ScriptRequirement> needed;
    for (const ClassID classID : GetRequiredComponents(component.classID))
        needed.push_back({nullptr, classID, nullptr});
    return needed;
}

static Components ListComponents(JsonValue components, BuildInput& input) {
    Components list;
    for (JsonMember& member : components.members) {
        if (member.value.kind != JsonKind::kList) {
            list.push_back(std::move(member));
            continue;
        }
        const ClassID classID = FindComponentClass(member.name).classID;
        if (classID != -1 && member.value.elements.size() > 1 && !DoesComponentAllowMultiple(classID))
            input.AddError(member.value.place, "a game object has one " + member.name.string + " at most");
        for (JsonValue& fields : member.value.elements) list.push_back({member.name, std::move(fields)});
    }
    return list;
}

Components CompleteComponentList(JsonValue components, const JsonPlace& gameObject, BuildInput& input) {
    Components list = ListComponents(std::move(components), input);
    if (!HasComponent(list, {nullptr, Transform::kClassID, nullptr}))
        list.insert(list.begin(), MakeEmptyComponent(Transform::kClassName, gameObject));
    for (size_t i = 0; i < list.size();) {
        const std::vector<ScriptRequirement> needed = GetNeededComponents(list[i].name);
        const auto missing = std::find_if(
            needed.begin(), needed.end(),
            [&](const ScriptRequirement& requirement) { return !HasComponent(list, requirement); });
        if (missing == needed.end()) {
            ++i;
        } else {
            // A required component goes before the one that requires it, and is checked next.
            const JsonPlace place = list[i].name.place;
            list.insert(list.begin() + static_cast<ptrdiff_t>(i),
                        MakeEmptyComponent(GetClassName(*missing), place));
        }
    }
    return list;
}
