#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

// Reverses the bytes of one number.
template <class T>
inline void SwapEndianBytes(T& value) {
    static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
    if constexpr (sizeof(T) == 2) {
        value = std::bit_cast<T>(__builtin_bswap16(std::bit_cast<uint16_t>(value)));
    } else if constexpr (sizeof(T) == 4) {
        value = std::bit_cast<T>(__builtin_bswap32(std::bit_cast<uint32_t>(value)));
    } else if constexpr (sizeof(T) == 8) {
        value = std::bit_cast<T>(__builtin_bswap64(std::bit_cast<uint64_t>(value)));
    }
}

// Reverses the bytes of each of `count` elements of 2 or 4 bytes in place; other sizes are left as they are.
inline void SwapEndianArray(void* data, size_t elementSize, size_t count) {
    uint8_t* bytes = static_cast<uint8_t*>(data);
    const auto swapAll = [&](auto element) {
        for (size_t i = 0; i < count; ++i, bytes += sizeof element) {
            std::memcpy(&element, bytes, sizeof element);
            SwapEndianBytes(element);
            std::memcpy(bytes, &element, sizeof element);
        }
    };
    if (elementSize == 2) swapAll(uint16_t{});
    if (elementSize == 4) swapAll(uint32_t{});
}
