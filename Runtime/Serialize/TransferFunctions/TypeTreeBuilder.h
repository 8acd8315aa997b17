#pragma once

#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TypeTree.h"

// Builds the type tree of an object: a node for each field, with its byte offset in the object.
class TypeTreeBuilder : public TransferContext<TypeTreeBuilder> {
 public:
    // The object and its size in memory tell which fields lie inside it.
    TypeTreeBuilder(TypeTree& root, TransferFlags flags, void* objectStart, size_t objectSize)
        : TransferContext(flags),
          m_Root(root),
          m_ObjectStart(static_cast<char*>(objectStart)),
          m_ObjectSize(objectSize) {}

    template <class T>
    void TransferRoot(T& object, const char* typeName) {
        EnterField("Base", typeName, &object, {});
        object.T::Transfer(*this);
        LeaveField();
    }

    template <class T>
    void TransferField(T& field, const char* name, const char* typeName, TransferMetaFlags metaFlags) {
        using Type = FieldType<T>;
        EnterField(name, typeName, &field, metaFlags);
        if constexpr (Type::kShape == FieldShape::kScalar) {
            m_Current->m_ByteSize = sizeof(T);
            LeaveField();
        } else if constexpr (Type::kShape == FieldShape::kString) {
            char element = 0;
            TransferElements(element, kMetaInternal);
            Align();
            LeaveVariableField();
        } else if constexpr (Type::kShape == FieldShape::kSequence) {
            typename T::value_type element{};
            TransferElements(element, {});
            if constexpr (kSequenceAligns<typename T::value_type>) Align();
            LeaveVariableField();
        } else if constexpr (Type::kShape == FieldShape::kMap) {
            std::pair<typename T::key_type, typename T::mapped_type> element{};
            TransferElements(element, {});
            LeaveVariableField();
        } else if constexpr (Type::kShape == FieldShape::kPair) {
            Transfer(field.first, "first");
            Transfer(field.second, "second");
            LeaveField();
        } else if constexpr (Type::kShape == FieldShape::kReference) {
            AddLeaf("m_FileID", "SInt32", &field, sizeof(int32_t), kMetaInternal);
            AddLeaf("m_PathID", "SInt32", nullptr, sizeof(int32_t), kMetaInternal);
            LeaveField();
        } else {
            m_Current->m_MetaFlags |= GetNodeFlags<Type>();
            Type::Transfer(field, *this);
            LeaveField();
        }
    }

    template <class Block>
    void TransferBytes(Block&, const char* name, TransferMetaFlags metaFlags) {
        EnterArray(name, "TypelessData", {});
        AddLeaf("data", "UInt8", nullptr, 1, metaFlags);
        LeaveVariableField();
        Align();
    }

    // For layouts that are only known at run time, such as the fields of scripts.
    void EnterField(const char* name, const char* typeName, void* field, TransferMetaFlags metaFlags);
    void LeaveField();
    // For fields whose size varies from object to object.
    void LeaveVariableField();
    void EnterArray(const char* name, const char* typeName, TransferMetaFlags metaFlags);

    void SetVersion(int32_t version) { m_Current->m_Version = version; }
    void Align();

 private:
    template <class Type>
    static constexpr TransferMetaFlags GetNodeFlags() {
        if constexpr (requires { Type::kNodeFlags; }) return Type::kNodeFlags;
        return {};
    }

    // The tree of a container shows one element, whatever the container holds.
    template <class Element>
    void TransferElements(Element& element, TransferMetaFlags arrayFlags) {
        EnterArray("Array", "Array", arrayFlags);
        Transfer(element, "data");
        LeaveVariableField();
    }

    void AddLeaf(const char* name, const char* typeName, void* field, int32_t byteSize,
                 TransferMetaFlags metaFlags);

    TypeTree& m_Root;
    TypeTree* m_Current = nullptr;
    char* m_ObjectStart;
    size_t m_ObjectSize;
    int32_t m_NextIndex = 0;
};
