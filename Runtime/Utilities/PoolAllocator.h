#pragma once

#include <new>

#include "Runtime/Utilities/MemoryPool.h"

// Lets a map or set take its nodes from a pool, one shared by all containers of the same node type. For
// containers that are used from one thread.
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
        if (element == nullptr) throw std::bad_alloc();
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
        // Never destroyed: containers that outlive main still give their nodes back.
        static MemoryPool& pool = *new MemoryPool(sizeof(T), 256, "mempoolalloc");
        return pool;
    }
};
