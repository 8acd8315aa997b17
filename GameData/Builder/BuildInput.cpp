#include "GameData/Builder/BuildInput.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "GameData/Builder/JsonReader.h"

std::string JoinNames(const std::vector<std::string>& names) {
    std::string joined;
    for (const std::string& name : names) joined += (joined.empty() ? "" : ", ") + name;
    return joined;
}

void BuildInput::Print(const JsonPlace& place, const char* severity, const std::string& message) {
    const std::string where =
        place.file ? *place.file + ":" + std::to_string(place.line) + ": " : std::string();
    const auto [line, isNew] = m_Printed.insert(where + severity + ": " + message + "\n");
    if (isNew) std::fputs(line->c_str(), stderr);
}

void BuildInput::AddError(const JsonPlace& place, const std::string& message) {
    ++m_ErrorCount;
    Print(place, "error", message);
}

void BuildInput::AddWarning(const JsonPlace& place, const std::string& message) {
    Print(place, "warning", message);
}

std::string BuildInput::GetPathBeside(const JsonPlace& json, const std::string& path) {
    const std::filesystem::path folder =
        json.file ? std::filesystem::path(*json.file).parent_path() : std::filesystem::path();
    return (folder / path).lexically_normal().string();
}

std::optional<std::string> BuildInput::ReadFile(const std::string& path, const JsonPlace& askedBy) {
    std::ifstream file;
    // A folder could be opened too.
    if (std::filesystem::is_regular_file(path)) file.open(path, std::ios::binary);
    if (!file.is_open()) {
        AddError(askedBy, "the file " + path + " cannot be read");
        return std::nullopt;
    }
    m_Files.insert(path);
    return std::string(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
}

std::string BuildInput::RemoveByteOrderMark(std::string text) {
    static constexpr std::string_view kMark = "\xEF\xBB\xBF";
    if (text.starts_with(kMark)) text.erase(0, kMark.size());
    return text;
}

std::optional<JsonValue> BuildInput::ReadJson(const std::string& path, const JsonPlace& askedBy) {
    std::optional<std::string> text = ReadFile(path, askedBy);
    if (!text) return std::nullopt;
    std::optional<JsonValue> value =
        ParseJson(RemoveByteOrderMark(std::move(*text)), *m_Files.find(path), *this);
    if (!value || value->kind == JsonKind::kObject) return value;
    AddError(value->place,
             "the file must hold an object, such as { \"objects\": [...] }, not " + Describe(*value));
    return std::nullopt;
}

JsonValue BuildInput::TakeMember(JsonValue& object, const char* name, JsonKind kind) {
    JsonValue member = object.Take(name);
    if (member.kind == kind) return member;
    JsonValue empty;
    empty.kind = kind;
    empty.place = object.place;
    if (member.place.file) {
        const char* wanted = kind == JsonKind::kString ? "a string"
                             : kind == JsonKind::kList ? "a list"
                                                       : "an object";
        AddError(member.place,
                 std::string("\"") + name + "\" must be " + wanted + ", not " + Describe(member));
    }
    return empty;
}
