#pragma once

#include <cstring>

// Four floats in one SIMD register, for loops over many matrices or vertices.
using Float4 = float __attribute__((vector_size(16)));
// The result of a comparison: all bits of an element are set where it holds.
using Mask4 = int __attribute__((vector_size(16)));

inline bool IsAny(Mask4 mask) {
    using Halves = long __attribute__((vector_size(16)));
    const Halves halves = reinterpret_cast<Halves>(mask);
    return (halves[0] | halves[1]) != 0;
}

// The sums of the first three elements of each vector.
inline Float4 SumThree(Float4 a, Float4 b, Float4 c, Float4 d) {
    const Float4 ab = __builtin_shufflevector(a, b, 0, 4, 1, 5),
                 cd = __builtin_shufflevector(c, d, 0, 4, 1, 5),
                 abThird = __builtin_shufflevector(a, b, 2, 6, 2, 6),
                 cdThird = __builtin_shufflevector(c, d, 2, 6, 2, 6);
    return __builtin_shufflevector(ab, cd, 0, 1, 4, 5) + __builtin_shufflevector(ab, cd, 2, 3, 6, 7) +
           __builtin_shufflevector(abThird, cdThird, 0, 1, 4, 5);
}

inline Float4 LoadFloat4(const void* source) {
    Float4 v;
    std::memcpy(&v, source, sizeof(v));
    return v;
}
inline void StoreFloat4(void* target, Float4 v) {
    std::memcpy(target, &v, sizeof(v));
}
// Leaves the memory after the third float untouched. The floats are stored one by one, since the compiler
// would copy twelve bytes through the stack.
inline void StoreFloat3(void* target, Float4 v) {
    for (int i = 0; i < 3; ++i) {
        const float element = v[i];
        std::memcpy(static_cast<char*>(target) + 4 * i, &element, 4);
    }
}
