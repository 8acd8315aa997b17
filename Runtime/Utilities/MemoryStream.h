#pragma once

#include <cstdint>

// A growing block of memory, such as mesh cooking writes and mesh creation reads. Values follow each other in
// native byte order, without tags or padding. Reading and writing have separate positions.
class MemoryStream {
 public:
    // Borrows the buffer; without one it allocates `size` bytes of its own.
    explicit MemoryStream(void* buffer = nullptr, uint32_t size = 0);
    ~MemoryStream();
    MemoryStream(const MemoryStream&) = delete;
    MemoryStream& operator=(const MemoryStream&) = delete;

    // These return 0 past the capacity.
    uint8_t ReadByte() { return Read<uint8_t>(); }
    uint16_t ReadWord() { return Read<uint16_t>(); }
    uint32_t ReadDword() { return Read<uint32_t>(); }
    float ReadFloat() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }
    // Copies nothing and returns false if the read would pass the capacity.
    bool ReadBuffer(void* destination, uint32_t size);

    MemoryStream& StoreByte(uint8_t value) { return StoreBuffer(&value, sizeof(value)); }
    MemoryStream& StoreWord(uint16_t value) { return StoreBuffer(&value, sizeof(value)); }
    MemoryStream& StoreDword(uint32_t value) { return StoreBuffer(&value, sizeof(value)); }
    MemoryStream& StoreFloat(float value) { return StoreBuffer(&value, sizeof(value)); }
    MemoryStream& StoreDouble(double value) { return StoreBuffer(&value, sizeof(value)); }
    // A stream that outgrows a borrowed buffer continues in a copy of its own.
    MemoryStream& StoreBuffer(const void* source, uint32_t size);

    uint32_t GetCapacity() const { return m_Capacity; }

 private:
    template <class T>
    T Read() {
        T value = 0;
        ReadBuffer(&value, sizeof(value));
        return value;
    }
    void Grow(uint32_t storeSize);

    bool m_OwnsBuffer;
    uint32_t m_ReadPosition = 0;
    uint32_t m_WritePosition = 0;
    uint32_t m_Capacity;
    uint8_t* m_Buffer;
};
