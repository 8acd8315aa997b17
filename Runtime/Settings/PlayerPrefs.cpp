#include "Runtime/Settings/PlayerPrefs.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "Platform/Preferences.h"
#include "Runtime/Utilities/StringUtility.h"

using Platform::UserPreferences;

bool PlayerPrefsSetInt(const std::string& key, int32_t value) {
    return PlayerPrefsSetString(key, std::to_string(value));
}

bool PlayerPrefsSetFloat(const std::string& key, float value) {
    // Nine significant digits round-trip every float.
    return PlayerPrefsSetString(key, FormatString("%.9g", static_cast<double>(value)));
}

bool PlayerPrefsSetString(const std::string& key, const std::string& value) {
    UserPreferences().Set(key, value);
    return true;
}

// Returns the decimal number that the text starts with, or 0. strtod alone would also take "Nancy" for NaN.
static double ParseNumber(const std::string& text) {
    const bool isNonFiniteFloat = text == "inf" || text == "-inf" || text == "nan" || text == "-nan";
    const size_t length = isNonFiniteFloat ? text.size() : text.find_first_not_of(" \t+-.0123456789eE");
    return std::strtod(text.substr(0, length).c_str(), nullptr);
}

int32_t PlayerPrefsGetInt(const std::string& key, int32_t defaultValue) {
    const std::string* text = UserPreferences().Find(key);
    if (!text) return defaultValue;
    const double value = ParseNumber(*text);
    return std::isnan(value) ? 0 : static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

float PlayerPrefsGetFloat(const std::string& key, float defaultValue) {
    const std::string* text = UserPreferences().Find(key);
    return text ? static_cast<float>(ParseNumber(*text)) : defaultValue;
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
