#pragma once

#include "Runtime/Utilities/MemoryPool.h"

// Lets a map or set take its nodes from a pool, one shared by all containers of the same node type. For
// containers that are used from one thread.
template <class T>
struct PoolAllocator {
    using value_type = T;

    PoolAllocator() = default;
    template <class Other>
    PoolAllocator(const PoolAllocator<Other>&) {}

    T* allocate(size_t count) {
        void* element = count == 1 ? GetPool().AllocateElement() : nullptr;
        if (element == nullptr) throw std::bad_alloc();
        return static_cast<T*>(element);
    }
    void deallocate(T* element, size_t) { GetPool().Deallocate(element); }

    bool operator==(const PoolAllocator&) const { return true; }

 private:
    static MemoryPool& GetPool() {
        // Never destroyed: containers that outlive main still give their nodes back.
        static MemoryPool& pool = *new MemoryPool(sizeof(T), 256, "mempoolalloc");
        return pool;
    }
};
