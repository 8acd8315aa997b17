#pragma once

#include <type_traits>

// Operators that keep the type of an enum whose enumerators are flags. An enum gets them by a line after its
// definition:
//
//     template <>
//     constexpr bool kIsFlagEnum<RPCMode> = true;
template <class Enum>
constexpr bool kIsFlagEnum = false;

template <class Enum>
requires kIsFlagEnum<Enum>
constexpr Enum operator|(Enum a, Enum b) {
    using Bits = std::underlying_type_t<Enum>;
    return static_cast<Enum>(static_cast<Bits>(a) | static_cast<Bits>(b));
}

template <class Enum>
requires kIsFlagEnum<Enum>
constexpr Enum operator&(Enum a, Enum b) {
    using Bits = std::underlying_type_t<Enum>;
    return static_cast<Enum>(static_cast<Bits>(a) & static_cast<Bits>(b));
}

template <class Enum>
requires kIsFlagEnum<Enum>
constexpr Enum operator~(Enum a) {
    return static_cast<Enum>(~static_cast<std::underlying_type_t<Enum>>(a));
}

template <class Enum>
requires kIsFlagEnum<Enum>
constexpr Enum& operator|=(Enum& a, Enum b) {
    return a = a | b;
}
