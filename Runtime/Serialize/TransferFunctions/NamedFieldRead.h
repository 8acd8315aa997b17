#pragma once

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

#include "Runtime/Serialize/MathFields.h"
#include "Runtime/Serialize/TransferContext.h"

// The source of NamedFieldRead: a tree of values, in which every call acts on the current one. Type names are
// those of type trees.
class NamedFieldSource {
 public:
    virtual ~NamedFieldSource() = default;

    // Moves to a field of the current value; false when the source has none of that name.
    virtual bool EnterField(const char* name, const char* typeName) = 0;
    // The elements of a list; for a map each element has the fields "first" and "second".
    virtual size_t GetElementCount() = 0;
    virtual void EnterElement(size_t index, const char* typeName) = 0;
    // Back from EnterField or EnterElement.
    virtual void Leave() = 0;

    virtual bool ReadBool() = 0;
    // The limits are the range of the field's type.
    virtual int64_t ReadInteger(int64_t lowest, int64_t highest) = 0;
    virtual double ReadNumber() = 0;
    virtual std::string ReadString() = 0;
    virtual std::vector<uint8_t> ReadBytes() = 0;
    virtual InstanceID ReadReference(ClassID classID) = 0;
};

// Fills an object's fields by their names, in whatever order the source has them. A field that the source
// does not name keeps its value.
class NamedFieldRead : public TransferContext<NamedFieldRead> {
 public:
    static constexpr bool kIsReading = true;

    explicit NamedFieldRead(NamedFieldSource& source) : m_Source(source) {}

    template <class T>
    void TransferField(T& field, const char* name, const char* typeName, TransferMetaFlags) {
        if (!m_Source.EnterField(name, typeName)) return;
        Read(field);
        m_Source.Leave();
    }

    template <class Block>
    void TransferBytes(Block& block, const char* name, TransferMetaFlags) {
        if (!m_Source.EnterField(name, "TypelessData")) return;
        ReadBlock(block);
        m_Source.Leave();
    }

 private:
    template <class T>
    void Read(T& field) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kScalar) {
            ReadScalar(field);
        } else if constexpr (Type::kShape == FieldShape::kString) {
            field = m_Source.ReadString();
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            ReadSequence(field);
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            field.clear();
            const size_t count = m_Source.GetElementCount();
            for (size_t i = 0; i < count; ++i) {
                std::pair<typename T::key_type, typename T::mapped_type> entry;
                ReadElement(entry, i);
                field.insert(std::move(entry));
            }
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            Transfer(field.first, "first");
            Transfer(field.second, "second");
        } else if constexpr (Type::kShape == FieldShape::kReference) {
            field.SetInstanceID(m_Source.ReadReference(T::ObjectType::kClassID));
        } else if constexpr (std::is_same_v<T, ColorRGBA32>) {
            // Stored as one number, but written in JSON like every other colour.
            ColorRGBAf color = ColorRGBAf::FromColorRGBA32(field);
            Read(color);
            field = ColorRGBA32::FromColorRGBAf(color);
        } else {
            Type::Transfer(field, *this);
        }
    }

    template <class T>
    void ReadScalar(T& field) {
        if constexpr (std::is_same_v<T, bool>) {
            field = m_Source.ReadBool();
        } else if constexpr (std::is_enum_v<T>) {
            std::underlying_type_t<T> number{};
            ReadScalar(number);
            field = static_cast<T>(number);
        } else if constexpr (std::is_floating_point_v<T>) {
            field = static_cast<T>(m_Source.ReadNumber());
        } else {
            constexpr T highest = std::numeric_limits<T>::max();
            constexpr bool is64Bit = sizeof(T) == sizeof(int64_t);
            field = static_cast<T>(
                m_Source.ReadInteger(std::numeric_limits<T>::min(),
                                     is64Bit ? std::numeric_limits<int64_t>::max() : int64_t(highest)));
        }
    }

    template <class T>
    void ReadSequence(T& sequence) {
        using Element = typename T::value_type;
        if constexpr (kSequenceAligns<Element>) {
            ReadBlock(sequence);
        } else {
            const size_t count = m_Source.GetElementCount();
            sequence.clear();
            sequence.reserve(count);
            for (size_t i = 0; i < count; ++i) ReadElement(sequence.emplace_back(), i);
        }
    }

    template <class Block>
    void ReadBlock(Block& block) {
        const std::vector<uint8_t> bytes = m_Source.ReadBytes();
        block.resize(bytes.size());
        std::copy(bytes.begin(), bytes.end(), reinterpret_cast<uint8_t*>(block.data()));
    }

    template <class T>
    void ReadElement(T& element, size_t index) {
        m_Source.EnterElement(index, FieldType<T>::GetTypeName());
        Read(element);
        m_Source.Leave();
    }

    NamedFieldSource& m_Source;
};
