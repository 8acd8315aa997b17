#pragma once

#include <string>

// Keys are numbers below kKeyCodeCount; 0 is no key.
constexpr int kKeyCodeCount = 530;
constexpr int kMouseButton0 = 323;
constexpr int kMouseButtonCount = 7;

// Scripts and data files name keys by text, in lower case. 0 for an unknown name, "" for a code without one.
int KeyNameToKeyCode(const std::string& name);
const std::string& KeyCodeToKeyName(int keyCode);
