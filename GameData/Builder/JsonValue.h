#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A location in a JSON file.
struct JsonPlace {
    const std::string* file = nullptr;  // kept by BuildInput
    int32_t line = 0;
};

enum class JsonKind { kNull, kBool, kInteger, kNumber, kString, kList, kObject, kReference };

struct JsonMember;

// A JSON value, with its location for error messages.
struct JsonValue {
    JsonKind kind = JsonKind::kNull;
    JsonPlace place;
    // The value of a bool or integer. A reference, which only the builder creates, holds an instance ID here.
    int64_t integer = 0;
    double number = 0;  // of a number or integer
    std::string string;
    std::vector<JsonValue> elements;
    std::vector<JsonMember> members;  // in the order of the file

    bool IsNumber() const { return kind == JsonKind::kInteger || kind == JsonKind::kNumber; }
    // Null when the object has no such member.
    const JsonValue* Find(std::string_view name) const;
    // Removes a member and returns it; null if there is none.
    JsonValue Take(std::string_view name);
    void Add(const std::string& name, JsonValue value);

    static JsonValue Bool(const JsonPlace& place, bool value);
    static JsonValue Integer(const JsonPlace& place, int64_t integer);
    static JsonValue Number(const JsonPlace& place, double number);
    static JsonValue String(const JsonPlace& place, const std::string& string);
    static JsonValue List(const JsonPlace& place);
    static JsonValue Object(const JsonPlace& place);
    static JsonValue Reference(const JsonPlace& place, int32_t instanceID);
};

struct JsonMember {
    JsonValue name;
    JsonValue value;
};

// Describes the value for an error message: "the number 5", "a list".
std::string Describe(const JsonValue& value);
