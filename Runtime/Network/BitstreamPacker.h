#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "Runtime/Network/NetworkViewID.h"

class BitStream;
struct Quaternionf;
struct Vector3f;

// Writes values to a stream or reads them from it through the same calls, so that one function serves both
// directions.
//
// Given a base record (the last state that the receiver has), an unchanged value costs one bit. The new
// record is the base of the next state.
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
    // Changes below maxDelta are not sent until they add up to it.
    void Serialize(float& value, float maxDelta);
    void Serialize(Vector3f& value, float maxDelta);
    void Serialize(Quaternionf& value, float maxDelta);
    void Serialize(NetworkViewID& value);
    // UTF-8, truncated to fit kNetworkStringLimit.
    void Serialize(std::string& value);

    // For a script that fails before its last value: the values that it has left out stay as they were.
    void KeepRest() { AddBytesToRecord(m_Base.data(), m_Base.size()); }

    bool IsReading() const { return m_IsReading; }
    bool IsWriting() const { return !m_IsReading; }
    // Whether any written value differs from the base.
    bool HasChanged() const { return m_HasChanged; }
    // False after a read past the end of the stream, or a view ID that could not be written.
    bool IsOk() const { return m_IsOk; }
    // Whether any written text was too long to be sent whole.
    bool HasTruncatedText() const { return m_HasTruncatedText; }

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
    bool m_HasTruncatedText = false;
    // Null without a base.
    Record* m_NewRecord = nullptr;
    // The part that has not been consumed yet.
    std::span<const uint8_t> m_Base;
};
