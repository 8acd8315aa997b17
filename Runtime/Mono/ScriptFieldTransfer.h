#pragma once

#include <type_traits>
#include <vector>

#include "Runtime/Mono/ScriptFieldValues.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Serialize/Transfer.h"

// Passes the fields of a managed object to a transfer context, as a transfer function does for native fields.
// The object must stay pinned meanwhile. Included by source files only.
template <class Context>
void TransferScriptFields(Context& transfer, const ScriptFieldLayout& layout, char* start);

template <class Context>
void ScriptGroup::Transfer(Context& transfer) {
    TransferScriptFields(transfer, *m_Layout, m_Start);
}

namespace ScriptFieldDetail {

template <class Context>
constexpr bool kChangesReferences = Context::kIsReading || std::is_same_v<Context, PPtrVisitor>;

// Calls the visitor with the C++ type that has the same bytes as the managed one. Curves, strings, references
// and groups have none; they are converted.
template <class Visitor>
void VisitFieldType(ScriptFieldKind kind, Visitor visitor) {
    switch (kind) {
        case ScriptFieldKind::kBool:
            return visitor.template operator()<bool>();
        case ScriptFieldKind::kInt8:
            return visitor.template operator()<int8_t>();
        case ScriptFieldKind::kUInt8:
            return visitor.template operator()<uint8_t>();
        case ScriptFieldKind::kInt16:
            return visitor.template operator()<int16_t>();
        case ScriptFieldKind::kUInt16:
            return visitor.template operator()<uint16_t>();
        case ScriptFieldKind::kInt32:
            return visitor.template operator()<int32_t>();
        case ScriptFieldKind::kUInt32:
            return visitor.template operator()<uint32_t>();
        case ScriptFieldKind::kInt64:
            return visitor.template operator()<int64_t>();
        case ScriptFieldKind::kUInt64:
            return visitor.template operator()<uint64_t>();
        case ScriptFieldKind::kFloat:
            return visitor.template operator()<float>();
        case ScriptFieldKind::kDouble:
            return visitor.template operator()<double>();
        case ScriptFieldKind::kVector2:
            return visitor.template operator()<Vector2f>();
        case ScriptFieldKind::kVector3:
            return visitor.template operator()<Vector3f>();
        case ScriptFieldKind::kVector4:
            return visitor.template operator()<Vector4f>();
        case ScriptFieldKind::kQuaternion:
            return visitor.template operator()<Quaternionf>();
        case ScriptFieldKind::kColor:
            return visitor.template operator()<ColorRGBAf>();
        case ScriptFieldKind::kColor32:
            return visitor.template operator()<ColorRGBA32>();
        case ScriptFieldKind::kRect:
            return visitor.template operator()<Rectf>();
        case ScriptFieldKind::kMatrix:
            return visitor.template operator()<Matrix4x4f>();
        case ScriptFieldKind::kBounds:
            return visitor.template operator()<AABB>();
        case ScriptFieldKind::kLayerMask:
            return visitor.template operator()<BitField>();
        case ScriptFieldKind::kCurve:
            return visitor.template operator()<AnimationCurve<float>>();
        case ScriptFieldKind::kString:
            return visitor.template operator()<std::string>();
        case ScriptFieldKind::kReference:
            return visitor.template operator()<PPtr<Object>>();
        case ScriptFieldKind::kGroup:
            return visitor.template operator()<ScriptGroup>();
    }
}

template <class T>
constexpr bool kHoldsReferences = std::is_base_of_v<PPtr<Object>, T> || std::is_same_v<T, ScriptGroup>;
template <class T>
constexpr bool kIsConverted =
    kHoldsReferences<T> || std::is_same_v<T, std::string> || std::is_same_v<T, AnimationCurve<float>>;

// std::vector<bool> has no addressable elements.
template <class T>
using ArrayElement =
    std::conditional_t<std::is_same_v<T, bool>, uint8_t,
                       std::conditional_t<std::is_same_v<T, PPtr<Object>>, ScriptElementReference, T>>;

template <class T, class Context>
void TransferValue(Context& transfer, const ScriptField& field, char* place) {
    // Looking for references must not change the script.
    if constexpr (std::is_same_v<Context, PPtrVisitor> && !kHoldsReferences<T>) {
        return;
    } else if constexpr (kIsConverted<T>) {
        if constexpr (std::is_same_v<T, ScriptGroup> && std::is_same_v<Context, PPtrVisitor>)
            if (IsMissingScriptGroup(field, place)) return;
        T value = LoadScriptValue<T>(field, place);
        transfer.TransferAs(field.typeName.c_str(), value, field.name.c_str());
        if constexpr (kChangesReferences<Context>) StoreScriptValue(field, place, value);
    } else {
        transfer.Transfer(*reinterpret_cast<T*>(place), field.name.c_str());
        if constexpr (sizeof(T) < 4) transfer.Align();
    }
}

template <class T>
void LoadElements(const ScriptField& field, char* data, size_t count, std::vector<T>& elements) {
    if constexpr (kIsConverted<T>) {
        const size_t size = GetScriptArrayElementSize(field);
        for (size_t i = 0; i < count; ++i) elements.push_back(LoadScriptValue<T>(field, data + i * size));
    } else {
        const T* first = reinterpret_cast<const T*>(data);
        elements.assign(first, first + count);
    }
}

template <class T>
MonoArray* MakeScriptArray(const ScriptField& field, const std::vector<T>& elements) {
    if constexpr (kIsConverted<T>) {
        MonoArray* array = CreateScriptArray(elements.size(), field.valueClass);
        char* data = static_cast<char*>(GetScriptArrayData(array));
        const size_t size = GetScriptArrayElementSize(field);
        for (size_t i = 0; i < elements.size(); ++i) StoreScriptValue(field, data + i * size, elements[i]);
        return array;
    } else {
        return CreateScriptArrayFromData(elements.data(), elements.size(), field.valueClass);
    }
}

template <class T, class Context>
void TransferArray(Context& transfer, const ScriptField& field, MonoObject*& place) {
    const ManagedRoot old(place);
    MonoArray* array = reinterpret_cast<MonoArray*>(place);
    const size_t count = array ? GetScriptArrayLength(array) : 0;
    char* data = array ? static_cast<char*>(GetScriptArrayData(array)) : nullptr;
    if constexpr (std::is_same_v<Context, PPtrVisitor>) {
        // Scripts may hold the array elsewhere too, so it is updated in place.
        if constexpr (kHoldsReferences<T>) {
            const size_t size = GetScriptArrayElementSize(field);
            for (size_t i = 0; i < count; ++i) TransferValue<T>(transfer, field, data + i * size);
        }
    } else {
        const ScriptArrayScope scope(field);
        std::vector<T> elements;
        LoadElements(field, data, count, elements);
        transfer.Transfer(elements, field.name.c_str());
        if constexpr (Context::kIsReading)
            SetScriptReference(place, reinterpret_cast<MonoObject*>(MakeScriptArray(field, elements)));
    }
}

template <class T, class Context>
void TransferList(Context& transfer, const ScriptField& field, MonoObject*& place) {
    if constexpr (std::is_same_v<Context, PPtrVisitor>) {
        // The list's backing array has spare elements, which are null.
        if (place) TransferArray<T>(transfer, field, GetScriptListItems(field, place));
    } else {
        MonoObject* elements = CopyScriptListElements(field, place);
        TransferArray<T>(transfer, field, elements);
        if constexpr (Context::kIsReading) SetScriptListElements(field, place, elements);
    }
}

}  // namespace ScriptFieldDetail

template <class Context>
void TransferScriptFields(Context& transfer, const ScriptFieldLayout& layout, char* start) {
    using namespace ScriptFieldDetail;
    for (const ScriptField& field : layout.fields) {
        char* place = start + field.offset;
        VisitFieldType(field.kind, [&]<class T>() {
            if (field.isArray) {
                TransferArray<ArrayElement<T>>(transfer, field, *reinterpret_cast<MonoObject**>(place));
            } else if (field.listClass) {
                TransferList<ArrayElement<T>>(transfer, field, *reinterpret_cast<MonoObject**>(place));
            } else {
                TransferValue<T>(transfer, field, place);
            }
        });
    }
}
