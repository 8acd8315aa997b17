#pragma once

#include <string>
#include <vector>

#include "Runtime/Serialize/TransferContext.h"

// Where NamedFieldRead takes its values from: a tree of values with a current one, on which every call acts.
class NamedFieldSource {
 public:
    virtual ~NamedFieldSource() = default;

    // Moves to a field of the current value; false when the source has none of that name. The type name is
    // the one that type trees show.
    virtual bool EnterField(const char* name, const char* typeName) = 0;
    // The elements of a list; for a map each element has the fields "first" and "second".
    virtual size_t GetElementCount() = 0;
    virtual void EnterElement(size_t index) = 0;
    // Back from EnterField or EnterElement.
    virtual void Leave() = 0;

    virtual int64_t ReadInteger() = 0;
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

    explicit NamedFieldRead(NamedFieldSource& source) : TransferContext(0), m_Source(source) {}

    template <class T>
    void TransferField(T& field, const char* name, const char* typeName, uint32_t) {
        if (!m_Source.EnterField(name, typeName)) return;
        Read(field);
        m_Source.Leave();
    }

    template <class Block>
    void TransferBytes(Block& block, const char* name, uint32_t) {
        if (!m_Source.EnterField(name, "TypelessData")) return;
        const std::vector<uint8_t> bytes = m_Source.ReadBytes();
        block.resize(bytes.size());
        std::copy(bytes.begin(), bytes.end(), reinterpret_cast<uint8_t*>(block.data()));
        m_Source.Leave();
    }

 private:
    template <class T>
    void Read(T& field) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kScalar) {
            if constexpr (std::is_floating_point_v<T>) {
                field = static_cast<T>(m_Source.ReadNumber());
            } else {
                field = static_cast<T>(m_Source.ReadInteger());
            }
        } else if constexpr (Type::kShape == FieldShape::kString) {
            field = m_Source.ReadString();
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            field.resize(m_Source.GetElementCount());
            for (size_t i = 0; i < field.size(); ++i) ReadElement(field[i], i);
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
        } else {
            Type::Transfer(field, *this);
        }
    }

    template <class T>
    void ReadElement(T& element, size_t index) {
        m_Source.EnterElement(index);
        Read(element);
        m_Source.Leave();
    }

    NamedFieldSource& m_Source;
};
