#include "Runtime/Utilities/MemoryPool.h"

#include <algorithm>
#include <new>

#include "Runtime/Utilities/Report.h"

MemoryPool::MemoryPool(int elementSize, int elementsPerBubble, const char* name)
    : m_ElementSize(std::max(static_cast<size_t>(elementSize), sizeof(FreeElement))),
      m_ElementsPerBubble(static_cast<size_t>(elementsPerBubble)),
      m_Name(name) {
    AllocateBubble();
}

void* MemoryPool::Allocate(size_t size) {
    if (size > m_ElementSize) {
        ReportError("requested larger amount than block size!");
        return nullptr;
    }
    if (!m_FreeElements) AllocateBubble();
    if (!m_FreeElements) {
        ReportError("out of memory!");
        return nullptr;
    }
    ++m_AllocatedCount;
    FreeElement* element = m_FreeElements;
    m_FreeElements = element->next;
    return element;
}

void MemoryPool::Deallocate(void* element) {
    if (!element) return;
    m_FreeElements = new (element) FreeElement{m_FreeElements};
    --m_AllocatedCount;
}

void MemoryPool::DeallocateAll() {
    m_Bubbles.clear();
    m_FreeElements = nullptr;
    m_AllocatedCount = 0;
}

void MemoryPool::AllocateBubble() {
    // Elements are aligned for every type.
    constexpr size_t kAlignment = alignof(std::max_align_t);
    const size_t distance = (m_ElementSize + kAlignment - 1) / kAlignment * kAlignment;
    const size_t count = m_ElementsPerBubble * (m_Bubbles.size() + 1);
    std::unique_ptr<std::byte[]> bubble(new (std::nothrow) std::byte[count * distance]);
    if (!bubble) return;

    for (size_t i = count; i > 0; --i) {
        m_FreeElements = new (&bubble[(i - 1) * distance]) FreeElement{m_FreeElements};
    }
    m_Bubbles.push_back(std::move(bubble));
}
