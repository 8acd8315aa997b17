#include "GameData/Builder/TextValue.h"

#include <algorithm>

#include "Runtime/Utilities/StringUtility.h"

template <class Members>
static auto FindMember(Members& members, std::string_view name) {
    return std::find_if(members.begin(), members.end(),
                        [name](const TextMember& member) { return member.name.text == name; });
}

const TextValue* TextValue::Find(std::string_view name) const {
    const auto member = FindMember(members, name);
    return member != members.end() ? &member->value : nullptr;
}

TextValue TextValue::Take(std::string_view name) {
    const auto member = FindMember(members, name);
    if (member == members.end()) return {};
    TextValue value = std::move(member->value);
    members.erase(member);
    return value;
}

void TextValue::Add(const std::string& name, TextValue value) {
    members.push_back({Text(value.place, name), std::move(value)});
}

static TextValue MakeValue(TextKind kind, const TextPlace& place) {
    TextValue value;
    value.kind = kind;
    value.place = place;
    return value;
}

TextValue TextValue::Bool(const TextPlace& place, bool isTrue) {
    TextValue value = MakeValue(TextKind::kBool, place);
    value.integer = isTrue;
    return value;
}

TextValue TextValue::Integer(const TextPlace& place, int64_t integer) {
    TextValue value = MakeValue(TextKind::kInteger, place);
    value.integer = integer;
    value.number = static_cast<double>(integer);
    return value;
}

TextValue TextValue::Number(const TextPlace& place, double number) {
    TextValue value = MakeValue(TextKind::kNumber, place);
    value.number = number;
    return value;
}

TextValue TextValue::Text(const TextPlace& place, const std::string& text) {
    TextValue value = MakeValue(TextKind::kText, place);
    value.text = text;
    return value;
}

TextValue TextValue::List(const TextPlace& place) {
    return MakeValue(TextKind::kList, place);
}

TextValue TextValue::Object(const TextPlace& place) {
    return MakeValue(TextKind::kObject, place);
}

TextValue TextValue::Reference(const TextPlace& place, int32_t instanceID) {
    TextValue value = MakeValue(TextKind::kReference, place);
    value.integer = instanceID;
    return value;
}

std::string Describe(const TextValue& value) {
    switch (value.kind) {
        case TextKind::kNull:
            return "null";
        case TextKind::kBool:
            return value.integer != 0 ? "true" : "false";
        case TextKind::kInteger:
            return "the number " + std::to_string(value.integer);
        case TextKind::kNumber:
            return FormatString("the number %g", value.number);
        case TextKind::kText:
            return "the string \"" + value.text + "\"";
        case TextKind::kList:
            return "a list";
        case TextKind::kObject:
            return "an object";
        case TextKind::kReference:
            return "a reference";
    }
    return {};
}
