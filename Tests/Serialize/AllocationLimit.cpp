// Ends the program at the first allocation that no small data file explains.

#include <cstdio>
#include <cstdlib>
#include <new>

// Elements may be larger in memory than in the file, and the engine has needs of its own.
static constexpr size_t kLargestAllocation = 1 << 20;

void* operator new(size_t size) {
    if (size > kLargestAllocation) {
        std::fprintf(stderr, "A damaged file led to an allocation of %zu bytes\n", size);
        std::abort();
    }
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
