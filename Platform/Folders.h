#pragma once

#include <string>

namespace Platform {

// The folder that holds the game's Data: ORVEL_BUNDLE, or else the folder of the executable.
std::string GetBundlePath();

// A value of the bundle's Info file, whose lines are `key=value`; empty if the key is missing. The keys are
// "name" and "orientation".
std::string GetBundleInfo(const std::string& key);

// The folder for this game's preferences and documents: ORVEL_HOME, or else orvel/NAME in the user's data
// folder. Both functions create their folder if necessary.
std::string GetHomePath();
std::string GetDocumentsPath();

}  // namespace Platform
