#pragma once

#include <cstdint>

namespace Platform {

// The values of the script enum iPhoneKeyboardType.
enum class KeyboardType : int32_t {
    Default,
    ASCIICapable,
    NumbersAndPunctuation,
    URL,
    NumberPad,
    PhonePad,
    NamePhonePad,
    EmailAddress,
};

}  // namespace Platform
