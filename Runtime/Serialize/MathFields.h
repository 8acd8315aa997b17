#pragma once

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Serialize/SwapEndian.h"
#include "Runtime/Serialize/TransferContext.h"

// The serialized fields of the math types, which themselves know nothing of data files.

template <TransferMetaFlags nodeFlags>
struct ValueFieldType {
    static constexpr FieldShape kShape = FieldShape::kGroup;
    static constexpr TransferMetaFlags kNodeFlags = nodeFlags;
    static constexpr bool kIsPlain = true;
};

template <>
struct FieldType<Vector2f> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "Vector2f"; }
    template <class Context>
    static void Transfer(Vector2f& v, Context& transfer) {
        transfer.Transfer(v.x, "x");
        transfer.Transfer(v.y, "y");
    }
};

template <>
struct FieldType<Vector3f> : ValueFieldType<kMetaSmallValue> {
    static const char* GetTypeName() { return "Vector3f"; }
    template <class Context>
    static void Transfer(Vector3f& v, Context& transfer) {
        transfer.Transfer(v.x, "x");
        transfer.Transfer(v.y, "y");
        transfer.Transfer(v.z, "z");
    }
};

// Data files use the same type name for vectors of three and of four components.
template <>
struct FieldType<Vector4f> : ValueFieldType<kMetaSmallValue> {
    static const char* GetTypeName() { return "Vector3f"; }
    template <class Context>
    static void Transfer(Vector4f& v, Context& transfer) {
        transfer.Transfer(v.x, "x");
        transfer.Transfer(v.y, "y");
        transfer.Transfer(v.z, "z");
        transfer.Transfer(v.w, "w");
    }
};

template <>
struct FieldType<Quaternionf> : ValueFieldType<kMetaSmallValue> {
    static const char* GetTypeName() { return "Quaternionf"; }
    template <class Context>
    static void Transfer(Quaternionf& q, Context& transfer) {
        transfer.Transfer(q.x, "x");
        transfer.Transfer(q.y, "y");
        transfer.Transfer(q.z, "z");
        transfer.Transfer(q.w, "w");
    }
};

template <>
struct FieldType<Rectf> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "Rectf"; }
    template <class Context>
    static void Transfer(Rectf& r, Context& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(r.x, "x");
        transfer.Transfer(r.y, "y");
        transfer.Transfer(r.width, "width");
        transfer.Transfer(r.height, "height");
    }
};

template <>
struct FieldType<ColorRGBAf> : ValueFieldType<kMetaSmallValue> {
    static const char* GetTypeName() { return "ColorRGBA"; }
    template <class Context>
    static void Transfer(ColorRGBAf& c, Context& transfer) {
        transfer.Transfer(c.r, "r", kMetaInternal);
        transfer.Transfer(c.g, "g", kMetaInternal);
        transfer.Transfer(c.b, "b", kMetaInternal);
        transfer.Transfer(c.a, "a", kMetaInternal);
    }
};

// Declared as one number, but its bytes r, g, b, a keep their order in files of either byte order.
template <>
struct FieldType<ColorRGBA32> : ValueFieldType<kMetaSmallValue> {
    static const char* GetTypeName() { return "ColorRGBA"; }
    template <class Context>
    static void Transfer(ColorRGBA32& c, Context& transfer) {
        transfer.SetVersion(2);
        uint32_t bytes = std::bit_cast<uint32_t>(c);
        const bool isSwapped = transfer.HasFlag(kTransferSwapped);
        if (isSwapped) SwapEndianBytes(bytes);
        transfer.Transfer(bytes, "rgba", kMetaInternal);
        if (isSwapped) SwapEndianBytes(bytes);
        if constexpr (Context::kIsReading) c = std::bit_cast<ColorRGBA32>(bytes);
    }
};

// Stored row by row, kept in memory column by column.
template <>
struct FieldType<Matrix4x4f> : ValueFieldType<TransferMetaFlags{}> {
    static constexpr bool kIsPlain = false;
    static const char* GetTypeName() { return "Matrix4x4f"; }
    template <class Context>
    static void Transfer(Matrix4x4f& m, Context& transfer) {
        for (int row = 0; row < 4; ++row) {
            for (int column = 0; column < 4; ++column) {
                const char name[] = {'e', static_cast<char>('0' + row), static_cast<char>('0' + column), 0};
                transfer.Transfer(m.Get(row, column), name);
            }
        }
    }
};

template <>
struct FieldType<AABB> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "AABB"; }
    template <class Context>
    static void Transfer(AABB& box, Context& transfer) {
        transfer.Transfer(box.m_Center, "m_Center");
        transfer.Transfer(box.m_Extent, "m_Extent");
    }
};

template <>
struct FieldType<BitField> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "BitField"; }
    template <class Context>
    static void Transfer(BitField& field, Context& transfer) {
        transfer.SetVersion(2);
        transfer.Transfer(field.m_Bits, "m_Bits", kMetaInternal);
    }
};
