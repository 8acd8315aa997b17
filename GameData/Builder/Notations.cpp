#include "GameData/Builder/Notations.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "GameData/Builder/BuildInput.h"
#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/Math/Quaternion.h"

// In double precision, so that an angle is rounded only once.
static constexpr double kExactRadiansPerDegree = std::numbers::pi / 180;

static bool IsListOf(const JsonValue& value, bool (*isElement)(const JsonValue&)) {
    return value.kind == JsonKind::kList &&
           std::all_of(value.elements.begin(), value.elements.end(), isElement);
}

static int64_t FindNumberOfName(int32_t (*find)(const std::string&), const char* what, const JsonValue& name,
                                BuildInput& input) {
    const int32_t number = find(name.string);
    if (number >= 0) return number;
    input.AddError(name.place, std::string("there is no ") + what + " \"" + name.string +
                                   "\"; the TagManager of the project names them");
    return 0;
}

// Degrees about x, y and z.
static JsonValue TranslateAngles(const JsonValue& angles) {
    const auto radians = [&](size_t axis) {
        return static_cast<float>(angles.elements[axis].number * kExactRadiansPerDegree);
    };
    const Quaternionf rotation = EulerToQuaternion({radians(0), radians(1), radians(2)});
    JsonValue list = JsonValue::List(angles.place);
    for (const float component : {rotation.x, rotation.y, rotation.z, rotation.w})
        list.elements.push_back(JsonValue::Number(angles.place, component));
    return list;
}

static JsonValue TranslateLayerNames(const JsonValue& names, BuildInput& input) {
    uint32_t layers = 0;
    for (const JsonValue& name : names.elements)
        layers |= uint32_t{1} << FindNumberOfName(StringToLayer, "layer", name, input);
    return JsonValue::Integer(names.place, layers);
}

static JsonValue TranslateClassName(const JsonValue& name, BuildInput& input) {
    const ClassID classID = ClassNameToID(name.string);
    if (classID == -1) input.AddError(name.place, "there is no class \"" + name.string + "\"");
    return JsonValue::Integer(name.place, std::max(classID, 0));
}

bool OverrideComponents(JsonValue& list, const JsonValue& components) {
    constexpr std::string_view kNames[][3] = {
        {"x", "r"}, {"y", "g"}, {"z", "b", "width"}, {"w", "a", "height"}};
    if (list.kind != JsonKind::kList || components.kind != JsonKind::kObject) return false;
    std::vector<JsonValue> elements = list.elements;
    for (const JsonMember& member : components.members) {
        const auto names = std::ranges::find_if(
            kNames, [&](const auto& all) { return std::ranges::count(all, member.name.string) > 0; });
        const size_t index = static_cast<size_t>(names - kNames);
        if (index >= elements.size()) return false;
        elements[index] = member.value;
    }
    list.elements = std::move(elements);
    return true;
}

std::optional<JsonValue> TranslateNotation(const JsonValue& value, const char* fieldName,
                                           const char* typeName, BuildInput& input) {
    const auto isNumber = [](const JsonValue& element) { return element.IsNumber(); };
    const auto isString = [](const JsonValue& element) { return element.kind == JsonKind::kString; };
    if (std::strcmp(typeName, "Quaternionf") == 0) {
        JsonValue angles = JsonValue::List(value.place);
        angles.elements.assign(3, JsonValue::Number(value.place, 0));
        if (!OverrideComponents(angles, value)) angles = value;
        if (angles.elements.size() == 3 && IsListOf(angles, isNumber)) return TranslateAngles(angles);
    }
    if (std::strcmp(typeName, "BitField") == 0 && IsListOf(value, isString))
        return TranslateLayerNames(value, input);
    if (value.kind != JsonKind::kString) return std::nullopt;
    if (std::strcmp(fieldName, "m_Tag") == 0)
        return JsonValue::Integer(value.place, FindNumberOfName(StringToTag, "tag", value, input));
    if (std::strcmp(fieldName, "m_Layer") == 0)
        return JsonValue::Integer(value.place, FindNumberOfName(StringToLayer, "layer", value, input));
    if (std::strcmp(fieldName, "classID") == 0) return TranslateClassName(value, input);
    return std::nullopt;
}
