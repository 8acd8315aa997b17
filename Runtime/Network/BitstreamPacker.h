#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "Runtime/Network/NetworkViewID.h"

class BitStream;
struct Quaternionf;
struct Vector3f;

// Writes values into a stream or reads them out of it, in the same words: whatever is serialized runs the
// same code on both sides.
//
// With a record of the last state that the other side has, a value that is still the same costs one bit. The
// new record becomes the next base.
class BitstreamPacker {
 public:
    using Record = std::vector<uint8_t>;

    BitstreamPacker(BitStream& stream, bool isReading) : m_Stream(stream), m_IsReading(isReading) {}
    BitstreamPacker(BitStream& stream, Record& newRecord, const Record& base, bool isReading)
        : m_Stream(stream), m_IsReading(isReading), m_NewRecord(&newRecord), m_Base(base) {}
    BitstreamPacker(const BitstreamPacker&) = delete;
    BitstreamPacker& operator=(const BitstreamPacker&) = delete;

    void Serialize(bool& value);
    void Serialize(int8_t& value);
    void Serialize(int16_t& value);
    void Serialize(int32_t& value);
    // A change that is smaller than the delta waits until it adds up.
    void Serialize(float& value, float maxDelta);
    void Serialize(Vector3f& value, float maxDelta);
    void Serialize(Quaternionf& value, float maxDelta);
    void Serialize(NetworkViewID& value);
    // At most 4095 bytes of UTF-8; what is longer is cut.
    void Serialize(std::string& value);

    bool IsReading() const { return m_IsReading; }
    bool IsWriting() const { return !m_IsReading; }
    // Whether something was written that the other side does not have.
    bool HasChanged() const { return m_HasChanged; }
    // False after a read past the end of the stream, or a view ID that could not be written.
    bool IsOk() const { return m_IsOk; }

 private:
    template <class T>
    void SerializeNumber(T& value);
    template <class T, class Write>
    void WriteValue(const T& value, const T& previous, bool isSame, Write write);
    template <class T, class Read>
    void ReadValue(T& value, const T& previous, Read read);

    template <class T>
    T TakePrevious();
    std::string TakePreviousText();
    template <class T>
    void AddToRecord(const T& value);
    void AddToRecord(const std::string& text);
    void AddBytesToRecord(const void* bytes, size_t size);

    BitStream& m_Stream;
    bool m_IsReading;
    bool m_HasChanged = false;
    bool m_IsOk = true;
    // Null without a base.
    Record* m_NewRecord = nullptr;
    // What is left of it.
    std::span<const uint8_t> m_Base;
};
