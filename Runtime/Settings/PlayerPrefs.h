#pragma once

#include <cstdint>
#include <string>

// Persistent values of the game and the engine. Every value can be read as a string or as a number. The
// setters always succeed.
bool PlayerPrefsSetInt(const std::string& key, int32_t value);
bool PlayerPrefsSetFloat(const std::string& key, float value);
bool PlayerPrefsSetString(const std::string& key, const std::string& value);

// The default applies to missing keys. A string that is not a number reads as 0.
int32_t PlayerPrefsGetInt(const std::string& key, int32_t defaultValue);
float PlayerPrefsGetFloat(const std::string& key, float defaultValue);
std::string PlayerPrefsGetString(const std::string& key, const std::string& defaultValue);

bool PlayerPrefsHasKey(const std::string& key);
void PlayerPrefsDeleteKey(const std::string& key);
void PlayerPrefsDeleteAll();
// Writes the preferences to disk.
void PlayerPrefsSync();
