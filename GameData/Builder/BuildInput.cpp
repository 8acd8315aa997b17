#include "GameData/Builder/BuildInput.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "GameData/Builder/TextReader.h"

static void Print(const TextPlace& place, const char* severity, const std::string& message) {
    const std::string where =
        place.file != nullptr ? *place.file + ":" + std::to_string(place.line) + ": " : std::string();
    std::fprintf(stderr, "%s%s: %s\n", where.c_str(), severity, message.c_str());
}

void BuildInput::AddError(const TextPlace& place, const std::string& message) {
    ++m_ErrorCount;
    Print(place, "error", message);
}

void BuildInput::AddWarning(const TextPlace& place, const std::string& message) {
    Print(place, "warning", message);
}

std::string BuildInput::GetPathBeside(const TextPlace& text, const std::string& path) {
    const std::filesystem::path folder =
        text.file != nullptr ? std::filesystem::path(*text.file).parent_path() : std::filesystem::path();
    return (folder / path).lexically_normal().string();
}

std::optional<std::string> BuildInput::ReadFile(const std::string& path, const TextPlace& askedBy) {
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

std::optional<TextValue> BuildInput::ReadText(const std::string& path, const TextPlace& askedBy) {
    std::optional<std::string> text = ReadFile(path, askedBy);
    if (!text) return std::nullopt;
    std::optional<TextValue> value =
        ParseText(RemoveByteOrderMark(std::move(*text)), *m_Files.find(path), *this);
    if (!value || value->kind == TextKind::kObject) return value;
    AddError(value->place,
             "the file must hold an object, such as { \"objects\": [...] }, not " + Describe(*value));
    return std::nullopt;
}

TextValue BuildInput::TakeMember(TextValue& object, const char* name, TextKind kind) {
    TextValue member = object.Take(name);
    if (member.kind == kind) return member;
    TextValue empty;
    empty.kind = kind;
    empty.place = object.place;
    if (member.place.file != nullptr) {
        const char* wanted = kind == TextKind::kText   ? "a text"
                             : kind == TextKind::kList ? "a list"
                                                       : "an object";
        AddError(member.place,
                 std::string("\"") + name + "\" must be " + wanted + ", not " + Describe(member));
    }
    return empty;
}
