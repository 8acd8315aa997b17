#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "GameData/Builder/JsonValue.h"

// For errors that list what there is.
std::string JoinNames(const std::vector<std::string>& names);

// Reads the project's source files and reports the errors in them. A build continues after an error, to find
// the next one, but writes no data.
class BuildInput {
 public:
    // Prints "file:line: error: message".
    void AddError(const JsonPlace& place, const std::string& message);
    // For what may be a mistake; the data is written.
    void AddWarning(const JsonPlace& place, const std::string& message);
    int GetErrorCount() const { return m_ErrorCount; }

    // Resolves a path relative to the JSON file that names it.
    static std::string GetPathBeside(const JsonPlace& json, const std::string& path);
    // If the file cannot be read, reports an error at the place that names it and returns nothing.
    std::optional<std::string> ReadFile(const std::string& path, const JsonPlace& askedBy);
    // Editors may begin a UTF-8 file with a byte order mark, which is no part of the text.
    static std::string RemoveByteOrderMark(std::string text);
    // Reads a JSON file that holds one object. Comments are allowed.
    std::optional<JsonValue> ReadJson(const std::string& path, const JsonPlace& askedBy);

    // Removes a member from an object and returns it. If it is missing, or of another kind (an error), the
    // result is an empty value of the wanted kind.
    JsonValue TakeMember(JsonValue& object, const char* name, JsonKind kind);

    // Every file that was read: when one of them changes, the data is rebuilt.
    const std::set<std::string>& GetFiles() const { return m_Files; }
    void AddDependency(const std::string& path) { m_Files.insert(path); }

 private:
    void Print(const JsonPlace& place, const char* severity, const std::string& message);

    std::set<std::string> m_Files;
    // What stands in a game object's own file is read for each of its copies, but reported once.
    std::set<std::string> m_Printed;
    int m_ErrorCount = 0;
};
