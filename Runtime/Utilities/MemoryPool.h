#pragma once

#include <cstddef>
#include <memory>
#include <vector>

// Allocates elements of one size from large blocks ("bubbles") and keeps freed ones in a free list. Each
// further bubble is larger than the one before by the size of the first. Not thread-safe.
class MemoryPool {
 public:
    // Elements are at least as large as a pointer.
    MemoryPool(int elementSize, int elementsPerBubble, const char* name);
    MemoryPool(const MemoryPool&) = delete;
    MemoryPool& operator=(const MemoryPool&) = delete;

    // Reports an error and returns null if `size` is larger than an element.
    void* Allocate(size_t size);
    void* AllocateElement() { return Allocate(m_ElementSize); }
    // Null is ignored.
    void Deallocate(void* element);
    // Frees all elements at once.
    void DeallocateAll();

    size_t GetBubbleCount() const { return m_Bubbles.size(); }
    int GetAllocatedCount() const { return m_AllocatedCount; }
    const char* GetName() const { return m_Name; }

 private:
    struct FreeElement {
        FreeElement* next;
    };

    void AllocateBubble();

    size_t m_ElementSize;
    size_t m_ElementsPerBubble;
    std::vector<std::unique_ptr<std::byte[]>> m_Bubbles;
    FreeElement* m_FreeElements = nullptr;
    int m_AllocatedCount = 0;
    const char* m_Name;
};
