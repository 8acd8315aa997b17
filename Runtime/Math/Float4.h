#pragma once

#include <cstring>

// Four floats in one SIMD register, for loops over many matrices or vertices.
using Float4 = float __attribute__((vector_size(16)));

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
