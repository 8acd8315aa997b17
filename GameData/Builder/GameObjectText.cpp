#include "GameData/Builder/GameObjectText.h"

#include <algorithm>

#include "GameData/Builder/BuildInput.h"
#include "Runtime/Utilities/StringUtility.h"

bool IsGameObjectText(const TextValue& text) {
    if (text.Find("class") != nullptr) return false;
    const TextValue* file = text.Find("file");
    return file == nullptr || ToLowerCopy(file->text).ends_with(".json");
}

// Such as [1, 2, 3]: an object can override some of its components.
static bool IsVector(const TextValue& value) {
    return value.kind == TextKind::kList && std::ranges::all_of(value.elements, &TextValue::IsNumber);
}

// Objects are merged member by member; any other value is replaced whole.
static TextValue Join(TextValue shared, TextValue own) {
    // A list that another file has put in between is complete.
    if (own.kind == TextKind::kObject && !own.elements.empty()) return own;
    if (IsVector(shared) && own.kind == TextKind::kObject) own.elements = std::move(shared.elements);
    if (shared.kind != TextKind::kObject || own.kind != TextKind::kObject) return own;
    for (TextMember& member : own.members) {
        TextValue before = shared.Take(member.name.text);
        if (member.name.text == "children" && before.kind == TextKind::kList) {
            std::move(member.value.elements.begin(), member.value.elements.end(),
                      std::back_inserter(before.elements));
            member.value = std::move(before);
        } else if (member.name.text == "name" && before.kind == TextKind::kText) {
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
static TextValue Complete(TextValue text, std::vector<std::string>& openFiles, BuildInput& input) {
    const size_t openBefore = openFiles.size();
    while (text.Find("file") != nullptr) {
        const TextValue file = input.TakeMember(text, "file", TextKind::kText);
        const std::string path = BuildInput::GetPathBeside(file.place, file.text);
        if (std::find(openFiles.begin(), openFiles.end(), path) != openFiles.end()) {
            input.AddError(file.place, path + " includes itself");
            break;
        }
        openFiles.push_back(path);
        std::optional<TextValue> shared = input.ReadText(path, file.place);
        if (shared) text = Join(std::move(*shared), std::move(text));
    }
    for (TextMember& member : text.members) {
        if (member.name.text != "children") continue;
        for (TextValue& child : member.value.elements) child = Complete(std::move(child), openFiles, input);
    }
    openFiles.resize(openBefore);
    return text;
}

TextValue CompleteGameObjectText(TextValue text, BuildInput& input) {
    std::vector<std::string> openFiles;
    return Complete(std::move(text), openFiles, input);
}
