#pragma once

#include <string>

namespace Platform {

// The folder of the program, which holds the game's Data; ORVEL_BUNDLE names another one.
std::string GetBundlePath();

// Where the user's preferences and documents are kept: a folder of the user's, or the one that ORVEL_HOME
// names. Both exist when these return.
std::string GetHomePath();
std::string GetDocumentsPath();

}  // namespace Platform
