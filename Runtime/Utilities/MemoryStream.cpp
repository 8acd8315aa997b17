#include "Runtime/Utilities/MemoryStream.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <new>

// In bytes.
constexpr uint32_t kMinGrowth = 4096;

static uint8_t* Allocate(uint64_t size) {
    if (size == 0) return nullptr;
    void* memory = size <= std::numeric_limits<uint32_t>::max() ? std::malloc(size) : nullptr;
    if (!memory) throw std::bad_alloc();
    return static_cast<uint8_t*>(memory);
}

MemoryStream::MemoryStream(void* buffer, uint32_t size)
    : m_OwnsBuffer(!buffer),
      m_Capacity(size),
      m_Buffer(buffer ? static_cast<uint8_t*>(buffer) : Allocate(size)) {}

MemoryStream::~MemoryStream() {
    if (m_OwnsBuffer) std::free(m_Buffer);
}

bool MemoryStream::ReadBuffer(void* destination, uint32_t size) {
    if (size > m_Capacity - m_ReadPosition) return false;
    std::copy_n(m_Buffer + m_ReadPosition, size, static_cast<uint8_t*>(destination));
    m_ReadPosition += size;
    return true;
}

MemoryStream& MemoryStream::StoreBuffer(const void* source, uint32_t size) {
    if (size >= m_Capacity - m_WritePosition) Grow(size);
    std::copy_n(static_cast<const uint8_t*>(source), size, m_Buffer + m_WritePosition);
    m_WritePosition += size;
    return *this;
}

void MemoryStream::Grow(uint32_t storeSize) {
    const uint64_t capacity = m_Capacity + (storeSize <= kMinGrowth ? kMinGrowth : uint64_t{2} * storeSize);
    uint8_t* buffer = Allocate(capacity);
    std::copy_n(m_Buffer, m_WritePosition, buffer);
    if (m_OwnsBuffer) std::free(m_Buffer);
    m_OwnsBuffer = true;
    m_Buffer = buffer;
    m_Capacity = static_cast<uint32_t>(capacity);
}
