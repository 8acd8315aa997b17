#pragma once

#include <vector>

#include "Runtime/Serialize/CacheReadCursor.h"
#include "Runtime/Serialize/SwapEndian.h"
#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Serialize/TypeTree.h"

class DynamicBitset;

// Reads data whose layout may differ from the class's, by looking up every field by name in the stored type
// tree. Missing fields keep their values, extra ones are skipped, and numbers of another type are converted.
class SafeBinaryRead : public TransferContext<SafeBinaryRead> {
 public:
    static constexpr bool kIsReading = true;

    // The data lies in [start, start + size) of the cache. With a filter, only nodes whose index is set in it
    // are read.
    SafeBinaryRead(CacheBase& cache, int64_t start, int64_t size, const TypeTree& storedType,
                   TransferFlags flags = {}, const DynamicBitset* nodeFilter = nullptr);

    enum class FieldMatch {
        kAbsent,          // nothing was entered
        kOtherType,       // only a converter can read it
        kFound,           //
        kFoundFixedSize,  // and array elements may be read one after another
    };
    // Moves to a field of the current one; LeaveField moves back, unless the field is absent.
    FieldMatch EnterField(const char* name, const char* typeName, TypeConverter* converter = nullptr);
    void LeaveField() { m_Fields.pop_back(); }
    // `count` keeps its value where the data has none.
    bool EnterArray(const char* name, const char* typeName, int32_t& count);
    void LeaveArray();

    template <class T>
    void TransferRoot(T& object, const char* typeName) {
        if (EnterField("Base", typeName) == FieldMatch::kAbsent) return;
        object.T::Transfer(*this);
        LeaveField();
    }

    template <class T>
    void TransferField(T& field, const char* name, const char* typeName, TransferMetaFlags) {
        TypeConverter converter = nullptr;
        const FieldMatch match = EnterField(name, typeName, &converter);
        if (match == FieldMatch::kAbsent) return;
        if (match != FieldMatch::kOtherType) {
            ReadCurrentField(field);
        } else if (converter) {
            converter(&field, *this);
        }
        LeaveField();
    }

    // An absent block reads as empty.
    template <class Block>
    void TransferBytes(Block& block, const char* name, TransferMetaFlags) {
        int32_t size = 0;
        int64_t position = 0;
        if (EnterArray(name, "TypelessData", size)) {
            position = m_Fields.back().position + static_cast<int64_t>(sizeof size);
            LeaveArray();
        }
        block.resize(static_cast<size_t>(size));
        if (size > 0) m_Cursor.Seek(position);
        m_Cursor.ReadBytes(block.data(), size);
    }

    // The version that the class gives its layout, and the one that the data was stored with.
    void SetVersion(int32_t version) { m_Fields.back().expectedVersion = version; }
    bool IsVersion(int32_t version) const { return m_Fields.back().node->m_Version == version; }
    bool IsCurrentVersion() const { return IsVersion(m_Fields.back().expectedVersion); }

    // Reads the stored number of the current field.
    template <class T>
    T ReadCurrentNumber() {
        return ReadNumberAt<T>(m_Fields.back().position);
    }

 private:
    using Children = std::list<TypeTree>;

    struct Field {
        Field(const TypeTree& storedNode, const char* askedTypeName, int64_t start)
            : node(&storedNode), typeName(askedTypeName), position(start) {
            StartWithFirstChild();
        }
        void StartWithFirstChild() {
            nextChild = node->m_Children.begin();
            nextChildPosition = position;
        }

        const TypeTree* node;
        const char* typeName;  // as the class asked for it
        int64_t position;
        int32_t expectedVersion = 1;
        // Classes mostly ask for their fields in the stored order, so the search resumes after the last
        // match.
        Children::const_iterator nextChild;
        int64_t nextChildPosition;
    };

    // Caches the position of an array element, since elements of varying size must be skipped one by one.
    struct ArrayPosition {
        int32_t nextElement = 0;
        int32_t knownElement = 0;
        int64_t knownPosition = -1;
    };

    template <class T>
    T ReadNumberAt(int64_t position) {
        T value{};
        m_Cursor.Seek(position);
        m_Cursor.Read(value);
        if (HasFlag(kTransferSwapped)) SwapEndianBytes(value);
        return value;
    }

    template <class T>
    void ReadCurrentField(T& field) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kScalar) {
            if constexpr (std::is_same_v<T, bool>) {
                field = ReadCurrentNumber<uint8_t>() != 0;
            } else {
                field = ReadCurrentNumber<T>();
            }
        } else if constexpr (Type::kShape == FieldShape::kString || Type::kShape == FieldShape::kSequence) {
            ReadSequence(field);
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            ReadMap(field);
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            Transfer(field.first, "first");
            Transfer(field.second, "second");
        } else if constexpr (Type::kShape == FieldShape::kReference) {
            field.SetInstanceID(ReadReference());
        } else {
            Type::Transfer(field, *this);
        }
    }

    template <class T>
    void ReadSequence(T& sequence) {
        using Element = typename T::value_type;
        int32_t storedCount = static_cast<int32_t>(sequence.size());
        if (!EnterArray("Array", "Array", storedCount)) return;
        const size_t count = static_cast<size_t>(storedCount);
        if (sequence.size() > count) sequence.resize(count);
        if (count > 0 && !ReadFixedSizeElements(sequence, count)) {
            for (size_t i = 0; i < count && !m_Cursor.HasError(); ++i) {
                if (i == sequence.size()) sequence.push_back(Element{});
                Transfer(sequence[i], "data");
            }
        }
        LeaveArray();
    }

    template <class T>
    bool ReadFixedSizeElements(T& sequence, size_t count) {
        using Element = typename T::value_type;
        const FieldMatch match = EnterField("data", FieldType<Element>::GetTypeName());
        if (match != FieldMatch::kFoundFixedSize) {
            if (match != FieldMatch::kAbsent) LeaveField();
            m_Arrays.back() = {};
            return false;
        }
        sequence.resize(count);
        const Field first = m_Fields.back();
        if (FieldType<Element>::kShape == FieldShape::kScalar && first.node->m_ByteSize == sizeof(Element) &&
            (sizeof(Element) == 1 || !HasFlag(kTransferSwapped))) {
            m_Cursor.Seek(first.position);
            m_Cursor.ReadBytes(sequence.data(), static_cast<int64_t>(count * sizeof(Element)));
        } else {
            for (size_t i = 0; i < count; ++i) {
                m_Fields.back().position = first.position + static_cast<int64_t>(i) * first.node->m_ByteSize;
                m_Fields.back().StartWithFirstChild();
                ReadCurrentField(sequence[i]);
            }
        }
        LeaveField();
        return true;
    }

    template <class T>
    void ReadMap(T& map) {
        int32_t count = 0;
        if (!EnterArray("Array", "Array", count)) return;
        map.clear();
        for (int32_t i = 0; i < count && !m_Cursor.HasError(); ++i) {
            std::pair<typename T::key_type, typename T::mapped_type> entry{};
            Transfer(entry, "data");
            map.insert(std::move(entry));
        }
        LeaveArray();
    }

    InstanceID ReadReference();
    bool FindChild(Field& field, const char* name);
    int64_t FindElement(const TypeTree& elementNode, int64_t firstPosition);
    int64_t SkipNode(const TypeTree& node, int64_t position);
    int64_t SkipElements(const TypeTree& elementNode, int64_t position, int64_t count);
    bool IsNodeSelected(int32_t nodeIndex) const;

    CacheReadCursor m_Cursor;
    int64_t m_Start;
    int64_t m_End;
    const TypeTree& m_StoredType;
    const DynamicBitset* m_NodeFilter;
    std::vector<Field> m_Fields;
    std::vector<ArrayPosition> m_Arrays;
};
