#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

// How the transfer contexts treat a field's type.
enum class FieldShape {
    kScalar,     // a number or bool
    kString,     // length, bytes, alignment
    kSequence,   // count, elements
    kMap,        // count, pairs of key and value
    kPair,       // "first", "second"
    kReference,  // PPtr or ObjectRef: file and path ID
    kGroup,      // a struct with fields of its own
};

// A struct with fields of its own describes them as a class does:
//
//     struct BuildLevel {
//         static constexpr const char* kTypeName = "BuildLevel";
//         template <class Context>
//         void Transfer(Context& transfer) { transfer.Transfer(m_Path, "path"); }
//     };
//
// Types that cannot have such members (the math types) get a specialisation of FieldType instead.
template <class T, class Enable = void>
struct FieldType {
    static constexpr FieldShape kShape = FieldShape::kGroup;
    // Flags that mark the group's own node.
    static constexpr TransferMetaFlags kNodeFlags = {};
    // Whether the bytes in memory are the bytes in the stream, so that vectors are read as one block.
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return T::kTypeName; }
    template <class Context>
    static void Transfer(T& group, Context& transfer) {
        group.Transfer(transfer);
    }
};

template <class T>
struct ScalarFieldType {
    static constexpr FieldShape kShape = FieldShape::kScalar;
    static constexpr bool kIsPlain = true;
};

#define SCALAR_FIELD_TYPE(Type, name)                     \
    template <>                                           \
    struct FieldType<Type> : ScalarFieldType<Type> {      \
        static const char* GetTypeName() { return name; } \
    };
SCALAR_FIELD_TYPE(bool, "bool")
SCALAR_FIELD_TYPE(char, "char")
SCALAR_FIELD_TYPE(int8_t, "SInt8")
SCALAR_FIELD_TYPE(uint8_t, "UInt8")
SCALAR_FIELD_TYPE(int16_t, "SInt16")
SCALAR_FIELD_TYPE(uint16_t, "UInt16")
SCALAR_FIELD_TYPE(int32_t, "int")
SCALAR_FIELD_TYPE(uint32_t, "UInt32")
SCALAR_FIELD_TYPE(int64_t, "SInt64")
SCALAR_FIELD_TYPE(uint64_t, "UInt64")
SCALAR_FIELD_TYPE(float, "float")
SCALAR_FIELD_TYPE(double, "double")
#undef SCALAR_FIELD_TYPE

// Enumerations are stored as their underlying integer.
template <class T>
struct FieldType<T, std::enable_if_t<std::is_enum_v<T>>> : FieldType<std::underlying_type_t<T>> {};

template <>
struct FieldType<std::string> {
    static constexpr FieldShape kShape = FieldShape::kString;
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return "string"; }
};

template <class T>
struct FieldType<std::vector<T>> {
    static constexpr FieldShape kShape = FieldShape::kSequence;
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return "vector"; }
};

template <class K, class V, class Less>
struct FieldType<std::map<K, V, Less>> {
    static constexpr FieldShape kShape = FieldShape::kMap;
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return "map"; }
};

template <class K, class V, class Less>
struct FieldType<std::multimap<K, V, Less>> : FieldType<std::map<K, V, Less>> {};

template <class A, class B>
struct FieldType<std::pair<A, B>> {
    static constexpr FieldShape kShape = FieldShape::kPair;
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return "pair"; }
};

template <class T>
struct ReferenceFieldType {
    static constexpr FieldShape kShape = FieldShape::kReference;
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() {
        static const std::string name = std::string("PPtr<") + T::kClassName + ">";
        return name.c_str();
    }
};

template <class T>
struct FieldType<PPtr<T>> : ReferenceFieldType<T> {};
template <class T>
struct FieldType<ObjectRef<T>> : ReferenceFieldType<T> {};

// Vectors of single bytes are followed by alignment, others are not.
template <class Element>
constexpr bool kSequenceAligns = FieldType<Element>::kShape == FieldShape::kScalar && sizeof(Element) == 1;
