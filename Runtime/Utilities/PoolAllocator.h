#pragma once

#include <new>

#include "Runtime/Utilities/MemoryPool.h"

// Lets a map or set allocate its nodes from a pool, which all containers of the same node type share. Not
// thread-safe.
template <class T>
struct PoolAllocator {
    using value_type = T;

    PoolAllocator() = default;
    template <class Other>
    PoolAllocator(const PoolAllocator<Other>&) {}

    // Only nodes come one at a time; hash tables also need an array.
    T* allocate(size_t count) {
        if (count != 1) return static_cast<T*>(::operator new(count * sizeof(T)));
        void* element = GetPool().AllocateElement();
        if (!element) throw std::bad_alloc();
        return static_cast<T*>(element);
    }
    void deallocate(T* elements, size_t count) {
        if (count != 1) {
            ::operator delete(elements);
        } else {
            GetPool().Deallocate(elements);
        }
    }

    bool operator==(const PoolAllocator&) const { return true; }

 private:
    static MemoryPool& GetPool() {
        // Never destroyed, since static containers free their nodes after main.
        static MemoryPool& pool = *new MemoryPool(sizeof(T), 256, "mempoolalloc");
        return pool;
    }
};
