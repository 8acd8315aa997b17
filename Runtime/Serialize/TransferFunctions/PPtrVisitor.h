#pragma once

#include <vector>

#include "Runtime/Serialize/TransferContext.h"

// Decides what becomes of each reference that a PPtrVisitor meets.
class GenerateIDFunctor {
 public:
    // Returns the instance ID to store in place of the given one.
    virtual InstanceID RemapID(InstanceID instanceID, TransferMetaFlags metaFlags) = 0;

 protected:
    ~GenerateIDFunctor() = default;
};

// Passes every reference of an object to a functor and stores the result. It never loads the referenced
// objects.
class PPtrVisitor : public TransferContext<PPtrVisitor> {
 public:
    explicit PPtrVisitor(GenerateIDFunctor& functor) : m_Functor(functor) {}

    template <class T>
    void TransferField(T& field, const char*, const char*, TransferMetaFlags metaFlags) {
        if constexpr (kHoldsReferences<T>) {
            if (metaFlags) PushMetaFlags(metaFlags);
            VisitReferences(field);
            if (metaFlags) PopMetaFlags();
        }
    }

    template <class Block>
    void TransferBytes(Block&, const char*, TransferMetaFlags) {}

    // A field's flags also apply to all fields inside it.
    void PushMetaFlags(TransferMetaFlags metaFlags) { m_MetaFlags.push_back(metaFlags | m_MetaFlags.back()); }
    void PopMetaFlags() { m_MetaFlags.pop_back(); }
    TransferMetaFlags GetMetaFlags() const { return m_MetaFlags.back(); }

 private:
    template <class T>
    static constexpr bool kHoldsReferences =
        FieldType<T>::kShape != FieldShape::kScalar&& FieldType<T>::kShape != FieldShape::kString;

    template <class T>
    void VisitReferences(T& field) {
        using Type = FieldType<T>;
        if constexpr (Type::kShape == FieldShape::kReference) {
            field.SetInstanceID(m_Functor.RemapID(field.GetInstanceID(), GetMetaFlags()));
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            if constexpr (kHoldsReferences<typename T::value_type>)
                for (auto& element : field) VisitReferences(element);
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            VisitMap(field);
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            if constexpr (kHoldsReferences<decltype(field.first)>) VisitReferences(field.first);
            if constexpr (kHoldsReferences<decltype(field.second)>) VisitReferences(field.second);
        } else if constexpr (Type::kShape == FieldShape::kGroup) {
            Type::Transfer(field, *this);
        }
    }

    // Keys may be references too, so the map is rebuilt in the order of the new keys.
    template <class Map>
    void VisitMap(Map& map) {
        Map visited;
        for (const auto& entry : map) {
            std::pair<typename Map::key_type, typename Map::mapped_type> copy = entry;
            VisitReferences(copy);
            visited.insert(std::move(copy));
        }
        map = std::move(visited);
    }

    GenerateIDFunctor& m_Functor;
    std::vector<TransferMetaFlags> m_MetaFlags = {{}};
};
