#pragma once

#include <cstdint>

namespace Platform {

// The values of the script enum iPhoneKeyboardType.
enum class KeyboardType : int32_t {
    kDefault,
    kASCIICapable,
    kNumbersAndPunctuation,
    kURL,
    kNumberPad,
    kPhonePad,
    kNamePhonePad,
    kEmailAddress,
};

}  // namespace Platform
