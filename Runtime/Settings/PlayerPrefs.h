#pragma once

#include <cstdint>
#include <string>

// What the game and the engine keep from one run to the next. Every value can be read as a text and as a
// number. The setters always succeed.
bool PlayerPrefsSetInt(const std::string& key, int32_t value);
bool PlayerPrefsSetFloat(const std::string& key, float value);
bool PlayerPrefsSetString(const std::string& key, const std::string& value);

// The default is for keys that are not there; texts that are no number read as 0.
int32_t PlayerPrefsGetInt(const std::string& key, int32_t defaultValue);
float PlayerPrefsGetFloat(const std::string& key, float defaultValue);
std::string PlayerPrefsGetString(const std::string& key, const std::string& defaultValue);

bool PlayerPrefsHasKey(const std::string& key);
void PlayerPrefsDeleteKey(const std::string& key);
void PlayerPrefsDeleteAll();
// Writes them to disk.
void PlayerPrefsSync();
