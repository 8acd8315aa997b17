#include "GameData/Builder/GameObjectJson.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Notations.h"
#include "Runtime/Utilities/StringUtility.h"

bool IsGameObjectJson(const JsonValue& json) {
    if (json.Find("class")) return false;
    const JsonValue* file = json.Find("file");
    return !file || ToLowerCopy(file->string).ends_with(".json");
}

// Objects are merged member by member, and { "y": 9 } overrides a component of [1, 2, 3]; any other value is
// replaced whole.
static JsonValue Join(JsonValue shared, JsonValue own) {
    if (OverrideComponents(shared, own)) return shared;
    if (shared.kind != JsonKind::kObject || own.kind != JsonKind::kObject) return own;
    for (JsonMember& member : own.members) {
        JsonValue before = shared.Take(member.name.string);
        if (member.name.string == "children" && before.kind == JsonKind::kList) {
            std::move(member.value.elements.begin(), member.value.elements.end(),
                      std::back_inserter(before.elements));
            member.value = std::move(before);
        } else if (member.name.string == "name" && before.kind == JsonKind::kString) {
            member.value.elements.push_back(std::move(before));
        } else {
            member.value = Join(std::move(before), std::move(member.value));
        }
        shared.members.push_back(std::move(member));
    }
    shared.place = own.place;
    return shared;
}

// `openFiles` are the files being expanded, to detect one that includes itself.
static JsonValue Complete(JsonValue json, std::vector<std::string>& openFiles, BuildInput& input) {
    const size_t openBefore = openFiles.size();
    while (json.Find("file")) {
        const JsonValue file = input.TakeMember(json, "file", JsonKind::kString);
        const std::string path = BuildInput::GetPathBeside(file.place, file.string);
        if (std::find(openFiles.begin(), openFiles.end(), path) != openFiles.end()) {
            input.AddError(file.place, path + " includes itself");
            break;
        }
        openFiles.push_back(path);
        std::optional<JsonValue> shared = input.ReadJson(path, file.place);
        if (shared) json = Join(std::move(*shared), std::move(json));
    }
    for (JsonMember& member : json.members) {
        if (member.name.string != "children") continue;
        for (JsonValue& child : member.value.elements) child = Complete(std::move(child), openFiles, input);
    }
    openFiles.resize(openBefore);
    return json;
}

JsonValue CompleteGameObjectJson(JsonValue json, BuildInput& input) {
    std::vector<std::string> openFiles;
    return Complete(std::move(json), openFiles, input);
}
