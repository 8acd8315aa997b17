#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A location in a JSON file.
struct TextPlace {
    const std::string* file = nullptr;  // kept by BuildInput
    int32_t line = 0;
};

enum class TextKind { kNull, kBool, kInteger, kNumber, kText, kList, kObject, kReference };

struct TextMember;

// A JSON value, with its location for error messages.
struct TextValue {
    TextKind kind = TextKind::kNull;
    TextPlace place;
    // The value of a bool or integer. A reference, which only the builder creates, holds an instance ID here.
    int64_t integer = 0;
    double number = 0;  // of a number or integer
    std::string text;
    std::vector<TextValue> elements;
    std::vector<TextMember> members;  // in the order of the file

    bool IsNumber() const { return kind == TextKind::kInteger || kind == TextKind::kNumber; }
    // Null when the object has no such member.
    const TextValue* Find(std::string_view name) const;
    // Removes a member and returns it; null if there is none.
    TextValue Take(std::string_view name);
    void Add(const std::string& name, TextValue value);

    static TextValue Bool(const TextPlace& place, bool value);
    static TextValue Integer(const TextPlace& place, int64_t integer);
    static TextValue Number(const TextPlace& place, double number);
    static TextValue Text(const TextPlace& place, const std::string& text);
    static TextValue List(const TextPlace& place);
    static TextValue Object(const TextPlace& place);
    static TextValue Reference(const TextPlace& place, int32_t instanceID);
};

struct TextMember {
    TextValue name;
    TextValue value;
};

// Describes the value for an error message: "the number 5", "a list".
std::string Describe(const TextValue& value);
