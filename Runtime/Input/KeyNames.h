#pragma once

#include <string>

// Key codes are below kKeyCodeCount; 0 means no key.
constexpr int kKeyCodeCount = 530;
constexpr int kMouseButton0 = 323;
constexpr int kMouseButtonCount = 7;

// Key names are lower case. An unknown name gives 0, and a code without a name gives "".
int KeyNameToKeyCode(const std::string& name);
const std::string& KeyCodeToKeyName(int keyCode);
