#include "Runtime/Settings/PlayerPrefs.h"

#include <algorithm>
#include <cstdlib>

#include "Platform/Preferences.h"
#include "Runtime/Utilities/StringUtility.h"

using Platform::UserPreferences;

bool PlayerPrefsSetInt(const std::string& key, int32_t value) {
    return PlayerPrefsSetString(key, std::to_string(value));
}

bool PlayerPrefsSetFloat(const std::string& key, float value) {
    // Nine digits bring every float back as it was.
    return PlayerPrefsSetString(key, FormatString("%.9g", static_cast<double>(value)));
}

bool PlayerPrefsSetString(const std::string& key, const std::string& value) {
    UserPreferences().Set(key, value);
    return true;
}

int32_t PlayerPrefsGetInt(const std::string& key, int32_t defaultValue) {
    const std::string* text = UserPreferences().Find(key);
    if (!text) return defaultValue;
    const long long value = std::strtoll(text->c_str(), nullptr, 10);
    return static_cast<int32_t>(std::clamp<long long>(value, INT32_MIN, INT32_MAX));
}

float PlayerPrefsGetFloat(const std::string& key, float defaultValue) {
    const std::string* text = UserPreferences().Find(key);
    return text ? std::strtof(text->c_str(), nullptr) : defaultValue;
}

std::string PlayerPrefsGetString(const std::string& key, const std::string& defaultValue) {
    const std::string* text = UserPreferences().Find(key);
    return text ? *text : defaultValue;
}

bool PlayerPrefsHasKey(const std::string& key) {
    return UserPreferences().Find(key) != nullptr;
}

void PlayerPrefsDeleteKey(const std::string& key) {
    UserPreferences().Remove(key);
}

void PlayerPrefsDeleteAll() {
    UserPreferences().Clear();
}

void PlayerPrefsSync() {
    UserPreferences().Save();
}
