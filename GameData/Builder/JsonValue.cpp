#include "GameData/Builder/JsonValue.h"

#include <algorithm>

#include "Runtime/Utilities/StringUtility.h"

template <class Members>
static auto FindMember(Members& members, std::string_view name) {
    return std::find_if(members.begin(), members.end(),
                        [name](const JsonMember& member) { return member.name.string == name; });
}

const JsonValue* JsonValue::Find(std::string_view name) const {
    const auto member = FindMember(members, name);
    return member != members.end() ? &member->value : nullptr;
}

JsonValue JsonValue::Take(std::string_view name) {
    const auto member = FindMember(members, name);
    if (member == members.end()) return {};
    JsonValue value = std::move(member->value);
    members.erase(member);
    return value;
}

void JsonValue::Add(const std::string& name, JsonValue value) {
    members.push_back({String(value.place, name), std::move(value)});
}

static JsonValue MakeValue(JsonKind kind, const JsonPlace& place) {
    JsonValue value;
    value.kind = kind;
    value.place = place;
    return value;
}

JsonValue JsonValue::Bool(const JsonPlace& place, bool isTrue) {
    JsonValue value = MakeValue(JsonKind::kBool, place);
    value.integer = isTrue;
    return value;
}

JsonValue JsonValue::Integer(const JsonPlace& place, int64_t integer) {
    JsonValue value = MakeValue(JsonKind::kInteger, place);
    value.integer = integer;
    value.number = static_cast<double>(integer);
    return value;
}

JsonValue JsonValue::Number(const JsonPlace& place, double number) {
    JsonValue value = MakeValue(JsonKind::kNumber, place);
    value.number = number;
    return value;
}

JsonValue JsonValue::String(const JsonPlace& place, const std::string& string) {
    JsonValue value = MakeValue(JsonKind::kString, place);
    value.string = string;
    return value;
}

JsonValue JsonValue::List(const JsonPlace& place) {
    return MakeValue(JsonKind::kList, place);
}

JsonValue JsonValue::Object(const JsonPlace& place) {
    return MakeValue(JsonKind::kObject, place);
}

JsonValue JsonValue::Reference(const JsonPlace& place, int32_t instanceID) {
    JsonValue value = MakeValue(JsonKind::kReference, place);
    value.integer = instanceID;
    return value;
}

std::string Describe(const JsonValue& value) {
    switch (value.kind) {
        case JsonKind::kNull:
            return "null";
        case JsonKind::kBool:
            return value.integer != 0 ? "true" : "false";
        case JsonKind::kInteger:
            return "the number " + std::to_string(value.integer);
        case JsonKind::kNumber:
            return FormatString("the number %g", value.number);
        case JsonKind::kString:
            return "the string \"" + value.string + "\"";
        case JsonKind::kList:
            return "a list";
        case JsonKind::kObject:
            return "an object";
        case JsonKind::kReference:
            return "a reference";
    }
    return {};
}
