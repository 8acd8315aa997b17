#pragma once

#include <algorithm>

#include "Runtime/Serialize/CacheReadCursor.h"
#include "Runtime/Serialize/SwapEndian.h"
#include "Runtime/Serialize/TransferContext.h"

// Reads an object from the bytes of its fields. The swapping reader takes data of the other byte order.
template <bool kIsSwapped>
class DirectBinaryRead : public TransferContext<DirectBinaryRead<kIsSwapped>> {
    using Context = TransferContext<DirectBinaryRead<kIsSwapped>>;

 public:
    static constexpr bool kIsReading = true;

    explicit DirectBinaryRead(TransferFlags flags = {})
        : Context(kIsSwapped ? flags | kTransferSwapped : flags) {}

    CacheReadCursor& GetCursor() { return m_Cursor; }

    void Align() { m_Cursor.Align4(); }

    template <class T>
    void TransferField(T& field, const char*, const char*, TransferMetaFlags) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kScalar) {
            ReadScalar(field);
        } else if constexpr (Type::kShape == FieldShape::kString) {
            field.resize(ReadCount(1));
            m_Cursor.ReadBytes(field.data(), static_cast<int64_t>(field.size()));
            Align();
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            ReadSequence(field);
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            field.clear();
            for (size_t left = ReadCount(1); left > 0 && !m_Cursor.HasError(); --left) {
                std::pair<typename T::key_type, typename T::mapped_type> entry;
                Read(entry);
                field.insert(std::move(entry));
            }
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            Read(field.first);
            Read(field.second);
        } else if constexpr (Type::kShape == FieldShape::kReference) {
            field.SetInstanceID(ReadReference());
        } else {
            Type::Transfer(field, *this);
        }
    }

    template <class Block>
    void TransferBytes(Block& block, const char*, TransferMetaFlags) {
        block.resize(ReadCount(1));
        m_Cursor.ReadBytes(block.data(), static_cast<int64_t>(block.size()));
        Align();
    }

 private:
    template <class T>
    void Read(T& field) {
        TransferField(field, nullptr, nullptr, {});
    }

    template <class T>
    void ReadScalar(T& value) {
        if constexpr (std::is_same_v<T, bool>) {
            uint8_t byte = 0;
            m_Cursor.Read(byte);
            value = byte != 0;
        } else {
            m_Cursor.Read(value);
            if constexpr (kIsSwapped) SwapEndianBytes(value);
        }
    }

    // Reads a stored length. One that the object's remaining bytes cannot hold is corrupt, and reads as 0.
    size_t ReadCount(size_t bytesPerElement) {
        int32_t count = 0;
        ReadScalar(count);
        if (count >= 0 && static_cast<size_t>(count) <= m_Cursor.GetBytesLeft() / bytesPerElement)
            return static_cast<size_t>(count);
        m_Cursor.ReportCorruption("Length out of bounds!");
        return 0;
    }

    template <class T>
    void ReadSequence(T& sequence) {
        using Element = typename T::value_type;
        if constexpr (FieldType<Element>::kIsPlain) {
            sequence.resize(ReadCount(sizeof(Element)));
            if constexpr (!kIsSwapped || sizeof(Element) == 1) {
                m_Cursor.ReadBytes(sequence.data(), static_cast<int64_t>(sequence.size() * sizeof(Element)));
            } else {
                for (Element& element : sequence) Read(element);
            }
        } else {
            // The sequence grows as elements are read, since an element may be far larger in memory than in
            // the file.
            const size_t count = ReadCount(1);
            sequence.clear();
            while (sequence.size() < count && !m_Cursor.HasError()) Read(sequence.emplace_back());
            if (m_Cursor.HasError()) sequence.clear();
        }
        if constexpr (kSequenceAligns<Element>) Align();
    }

    InstanceID ReadReference() {
        int32_t fileID = 0;
        int32_t pathID = 0;
        ReadScalar(fileID);
        ReadScalar(pathID);
        if (!this->HasFlag(kTransferFileData)) return fileID;
        InstanceID instanceID = 0;
        SerializedFileRefToInstanceID(fileID, pathID, instanceID);
        return instanceID;
    }

    CacheReadCursor m_Cursor;
};
