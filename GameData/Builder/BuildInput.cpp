#include "GameData/Builder/BuildInput.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "GameData/Builder/TextReader.h"

void BuildInput::Complain(const TextPlace& place, const std::string& message) {
    ++m_ComplaintCount;
    const std::string where =
        place.file != nullptr ? *place.file + ":" + std::to_string(place.line) + ": " : std::string();
    std::fprintf(stderr, "%serror: %s\n", where.c_str(), message.c_str());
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
        Complain(askedBy, "the file " + path + " cannot be read");
        return std::nullopt;
    }
    m_Files.insert(path);
    return std::string(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
}

std::optional<TextValue> BuildInput::ReadText(const std::string& path, const TextPlace& askedBy) {
    const std::optional<std::string> text = ReadFile(path, askedBy);
    if (!text) return std::nullopt;
    return ParseText(*text, *m_Files.find(path), *this);
}
