// Aborts at the first allocation that is too large for a small data file.

#include <cstdio>
#include <cstdlib>
#include <new>

// Elements may be larger in memory than in the file, and the engine has needs of its own.
static constexpr size_t kLargestAllocation = 1 << 20;

void* operator new(size_t size, const std::nothrow_t&) noexcept {
    if (size > kLargestAllocation) {
        std::fprintf(stderr, "A damaged file led to an allocation of %zu bytes\n", size);
        std::abort();
    }
    return std::malloc(size);
}

void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
