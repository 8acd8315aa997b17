#pragma once

#include <optional>
#include <set>
#include <string>

#include "GameData/Builder/TextValue.h"

// Reads the files that the data is built from, and collects what is wrong with them. A build goes on after a
// complaint, to find the next one, but its data is not used.
class BuildInput {
 public:
    // Prints "file:line: error: message".
    void Complain(const TextPlace& place, const std::string& message);
    int GetComplaintCount() const { return m_ComplaintCount; }

    // The path of a file that a text names, relative to that text.
    static std::string GetPathBeside(const TextPlace& text, const std::string& path);
    // Nothing, after a complaint about the place that asks for it, when the file cannot be read.
    std::optional<std::string> ReadFile(const std::string& path, const TextPlace& askedBy);
    // Reads an object in JSON, with comments allowed.
    std::optional<TextValue> ReadText(const std::string& path, const TextPlace& askedBy);

    // Takes a member out of an object. Where the text has none or, after a complaint, something else, the
    // result is an empty value of the wanted kind.
    TextValue TakeMember(TextValue& object, const char* name, TextKind kind);

    // Every file that was read: when one of them changes, the data is built anew.
    const std::set<std::string>& GetFiles() const { return m_Files; }
    void AddDependency(const std::string& path) { m_Files.insert(path); }

 private:
    std::set<std::string> m_Files;
    int m_ComplaintCount = 0;
};
