#include "Runtime/Input/KeyNames.h"

#include <array>
#include <map>

namespace {

using KeyNameTable = std::array<std::string, kKeyCodeCount>;

struct KeyName {
    int code;
    const char* name;
};

constexpr int kWorldKey0 = 160, kWorldKeyCount = 96;
constexpr int kKeypad0 = 256, kKeypadDigitCount = 10;
constexpr int kF1 = 282, kFunctionKeyCount = 15;
// The buttons of "any joystick" come first, followed by those of each numbered joystick.
constexpr int kJoystickButton0 = 330, kButtonsPerJoystick = 20, kNumberedJoystickCount = 9;

constexpr KeyName kSpecialKeys[] = {
    {8, "backspace"},      {9, "tab"},          {12, "clear"},        {13, "return"},
    {19, "pause"},         {27, "escape"},      {32, "space"},        {127, "delete"},
    {266, "[.]"},          {267, "[/]"},        {268, "[*]"},         {269, "[-]"},
    {270, "[+]"},          {271, "enter"},      {272, "equals"},      {273, "up"},
    {274, "down"},         {275, "right"},      {276, "left"},        {277, "insert"},
    {278, "home"},         {279, "end"},        {280, "page up"},     {281, "page down"},
    {300, "numlock"},      {301, "caps lock"},  {302, "scroll lock"}, {303, "right shift"},
    {304, "left shift"},   {305, "right ctrl"}, {306, "left ctrl"},   {307, "right alt"},
    {308, "left alt"},     {309, "right cmd"},  {310, "left cmd"},    {311, "left super"},
    {312, "right super"},  {313, "alt gr"},     {314, "compose"},     {315, "help"},
    {316, "print screen"}, {317, "sys req"},    {318, "break"},       {319, "menu"},
    {320, "power"},        {321, "euro"},       {322, "undo"},
};

// Printable characters are their own key names, except '%' and capital letters, which name no key.
bool IsNamedCharacter(int code) {
    return (code > ' ' && code <= '@' && code != '%') || (code >= '[' && code <= 'z');
}

KeyNameTable BuildKeyNameTable() {
    KeyNameTable names;
    for (int code = 0; code <= 'z'; ++code)
        if (IsNamedCharacter(code)) names[static_cast<size_t>(code)] = static_cast<char>(code);
    for (const KeyName& key : kSpecialKeys) names[static_cast<size_t>(key.code)] = key.name;

    const auto number = [&names](size_t firstCode, int count, const std::string& before, int firstNumber,
                                 const std::string& after) {
        for (int i = 0; i < count; ++i)
            names[firstCode + static_cast<size_t>(i)] = before + std::to_string(firstNumber + i) + after;
    };
    number(kWorldKey0, kWorldKeyCount, "world ", 0, "");
    number(kKeypad0, kKeypadDigitCount, "[", 0, "]");
    number(kF1, kFunctionKeyCount, "f", 1, "");
    number(kMouseButton0, kMouseButtonCount, "mouse ", 0, "");
    number(kJoystickButton0, kButtonsPerJoystick, "joystick button ", 0, "");
    for (int joystick = 1; joystick <= kNumberedJoystickCount; ++joystick)
        number(static_cast<size_t>(kJoystickButton0 + kButtonsPerJoystick * joystick), kButtonsPerJoystick,
               "joystick " + std::to_string(joystick) + " button ", 0, "");
    return names;
}

const KeyNameTable& GetKeyNames() {
    static const KeyNameTable names = BuildKeyNameTable();
    return names;
}

}  // namespace

int KeyNameToKeyCode(const std::string& name) {
    static const std::map<std::string, int> codes = [] {
        std::map<std::string, int> map;
        for (int code = 0; code < kKeyCodeCount; ++code) map.emplace(KeyCodeToKeyName(code), code);
        return map;
    }();
    const auto found = codes.find(name);
    return found == codes.end() ? 0 : found->second;
}

const std::string& KeyCodeToKeyName(int keyCode) {
    static const std::string noName;
    return keyCode >= 0 && keyCode < kKeyCodeCount ? GetKeyNames()[static_cast<size_t>(keyCode)] : noName;
}
