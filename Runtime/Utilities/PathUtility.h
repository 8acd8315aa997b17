#pragma once

#include <string>

// The folder that relative paths start from; set once, by start-up.
void SetBaseDirectory(const std::string& path);
const std::string& GetBaseDirectory();
std::string MakeAbsolutePath(const std::string& path);

// Joins with exactly one separator; an empty side gives the other one.
std::string AppendPathComponent(const std::string& first, const std::string& second, char separator);
std::string JoinPath(const std::string& first, const std::string& second);

std::string StripPathExtension(const std::string& path);
std::string GetPathLastComponent(const std::string& path);
// The comparison ignores case, and matches whole path components only.
bool PathStartsWithFolder(const std::string& path, const std::string& folder);
