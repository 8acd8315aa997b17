#pragma once

#include "Runtime/Serialize/CacheWriteCursor.h"
#include "Runtime/Serialize/SwapEndian.h"
#include "Runtime/Serialize/TransferContext.h"

// Writes an object as the bytes of its fields, in their order, with nothing between them. With
// kTransferSwapped every number is written in the other byte order.
class DirectBinaryWrite : public TransferContext<DirectBinaryWrite> {
 public:
    static constexpr bool kIsWriting = true;

    using TransferContext::TransferContext;

    CacheWriteCursor& GetCursor() { return m_Cursor; }

    void Align() { m_Cursor.Align4(); }

    template <class T>
    void TransferField(T& field, const char*, const char*, TransferMetaFlags) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kScalar) {
            WriteScalar(field);
        } else if constexpr (Type::kShape == FieldShape::kString) {
            WriteScalar(static_cast<int32_t>(field.size()));
            m_Cursor.WriteBytes(field.data(), static_cast<int64_t>(field.size()));
            Align();
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            WriteSequence(field);
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            WriteScalar(static_cast<int32_t>(field.size()));
            for (auto& [key, value] : field) {
                Write(const_cast<typename T::key_type&>(key));
                Write(value);
            }
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            Write(field.first);
            Write(field.second);
        } else if constexpr (Type::kShape == FieldShape::kReference) {
            WriteReference(field.GetInstanceID());
        } else {
            Type::Transfer(field, *this);
        }
    }

    template <class Block>
    void TransferBytes(Block& block, const char*, TransferMetaFlags) {
        WriteScalar(static_cast<int32_t>(block.size()));
        m_Cursor.WriteBytes(block.data(), static_cast<int64_t>(block.size()));
        Align();
    }

 private:
    template <class T>
    void Write(T& field) {
        TransferField(field, nullptr, nullptr, {});
    }

    template <class T>
    void WriteScalar(T value) {
        if (HasFlag(kTransferSwapped)) SwapEndianBytes(value);
        m_Cursor.Write(value);
    }

    template <class T>
    void WriteSequence(T& sequence) {
        using Element = typename T::value_type;
        WriteScalar(static_cast<int32_t>(sequence.size()));
        if (FieldType<Element>::kIsPlain && !HasFlag(kTransferSwapped)) {
            m_Cursor.WriteBytes(sequence.data(), static_cast<int64_t>(sequence.size() * sizeof(Element)));
        } else {
            for (Element& element : sequence) Write(element);
        }
        if constexpr (kSequenceAligns<Element>) Align();
    }

    void WriteReference(InstanceID instanceID) {
        int32_t fileID = instanceID;
        int32_t pathID = 0;
        if (HasFlag(kTransferFileData)) InstanceIDToSerializedFileRef(instanceID, fileID, pathID);
        WriteScalar(fileID);
        WriteScalar(pathID);
    }

    CacheWriteCursor m_Cursor;
};
