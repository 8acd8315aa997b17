#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/RefCounted.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Mono/ScriptValues.h"

// How C++ types cross between the engine and the scripts.
//
//   C++                                  managed
//   bool, numbers, enumerations, void*   the same, IntPtr for the last
//   plain structures                     the same, by value or by reference as the managed name tells
//   float&, Vector3f&                    ref or out: the script sees what is written
//   Camera&                              Camera; null or destroyed raises the null-reference exception
//   Camera*, PPtr<Camera>                Camera or null
//   AnimationState& (any RefCounted)     its managed class; null raises the null-reference exception
//   AnimationState*                      the same or null
//   std::string, std::string_view        string; null arrives as the empty text
//   std::u16string_view                  the same, of the script's own text, without a copy
//   std::vector, std::span               array; null raises the null-reference exception
//   std::optional of one of these two    array or null
//   MonoClass*                           System.Type
//   MonoObject*, MonoArray*, MonoString* any object, as it is

// A native record of which the managed object holds the address, or all bytes, behind its header.
enum class ManagedRecord { kNone, kHeldByAddress, kHeldInline };
// Specialised beside the bindings of such a record.
template <class T>
inline constexpr ManagedRecord kManagedRecord = ManagedRecord::kNone;

// What the script API must declare in a place for the C++ type to fit.
struct CrossingType {
    enum Kind : uint8_t {
        kVoid,
        kNumber,
        kFloatingPoint,
        kStructure,
        kReference,
        kObject,
        kString,
        kArray,
        kAnyObject
    };
    Kind kind = kVoid;
    // Of the value, of what is referred to, or of one array element (0 for elements that are objects).
    uint32_t size = 0;
    // Of an engine object, or of the objects in an array.
    const char* className = nullptr;
};

namespace ScriptCrossing {

// Both are false, not errors, for classes that are only declared.
template <class T>
concept EngineObject = std::is_convertible_v<const T*, const Object*>;
template <class T>
concept Counted = std::is_convertible_v<const T*, const RefCounted*>;

template <class T>
constexpr bool kHasRecordForm = kManagedRecord<std::remove_const_t<T>> != ManagedRecord::kNone;
template <class T>
concept Record = Counted<T> || kHasRecordForm<T>;

template <class T>
concept Number = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::same_as<T, void*>;
template <class T>
concept Text = std::same_as<T, std::string> || std::same_as<T, std::string_view>;
template <class T>
concept Structure =
    std::is_class_v<T> && std::is_trivially_copyable_v<T> && !Text<T> && !EngineObject<T> && !Record<T>;

template <class T>
concept Plain = Number<T> || Structure<T>;
template <class T>
concept Writable = Plain<T> && !std::is_const_v<T>;
template <class T>
concept PassedByValue = !EngineObject<T> && !Record<T>;
template <class T>
concept ManagedObject =
    std::same_as<T, MonoObject> || std::same_as<T, MonoArray> || std::same_as<T, MonoString>;

template <class T>
constexpr CrossingType DescribeValue() {
    constexpr uint32_t size = sizeof(T);
    if constexpr (std::is_floating_point_v<T>) return {CrossingType::kFloatingPoint, size};
    if constexpr (Number<T>) return {CrossingType::kNumber, size};
    return {CrossingType::kStructure, size};
}

// Elements of arrays: values as they are, engine objects and texts one by one.
template <class T>
struct Element {
    using Managed = T;
    static constexpr uint32_t kSize = std::is_pointer_v<T> ? 0 : sizeof(T);
    static constexpr const char* kClassName = nullptr;
};
template <EngineObject T>
struct Element<T*> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = T::kClassName;
    static T* FromScript(MonoObject* object) {
        return GetNativeObject<T>(reinterpret_cast<const ManagedWrapper*>(object));
    }
    static MonoObject* ToScript(T* object) { return GetOrCreateManagedWrapper(object); }
};
template <EngineObject T>
struct Element<PPtr<T>> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = T::kClassName;
    static PPtr<T> FromScript(MonoObject* object) { return Element<T*>::FromScript(object); }
    static MonoObject* ToScript(const PPtr<T>& object) { return GetOrCreateManagedWrapper(object.Resolve()); }
};
template <>
struct Element<std::string> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = nullptr;
    static std::string FromScript(MonoObject* text) {
        return ManagedStringToStdString(reinterpret_cast<MonoString*>(text));
    }
    static MonoObject* ToScript(const std::string& text) {
        return reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text));
    }
};
template <class T>
concept ConvertedElement =
    std::same_as<typename Element<T>::Managed, MonoObject*> && !std::same_as<T, MonoObject*>;

// The elements lie behind each other in the managed array, which stays where it is as long as the stack names
// it.
template <class T>
std::span<T> GetElements(MonoArray* array) {
    return {static_cast<T*>(GetScriptArrayData(array)), GetScriptArrayLength(array)};
}

template <class T>
std::vector<T> ReadArray(MonoArray* array) {
    if constexpr (ConvertedElement<T>) {
        std::vector<T> elements;
        elements.reserve(GetScriptArrayLength(array));
        for (MonoObject* element : GetElements<MonoObject*>(array))
            elements.push_back(Element<T>::FromScript(element));
        return elements;
    } else {
        const std::span<T> elements = GetElements<T>(array);
        return {elements.begin(), elements.end()};
    }
}

template <class T>
MonoArray* MakeArray(std::span<const T> elements, MonoClass* elementClass) {
    if constexpr (ConvertedElement<T>) {
        MonoArray* array = CreateScriptArray(elements.size(), elementClass);
        for (size_t i = 0; i < elements.size(); ++i)
            SetScriptArrayElement(array, i, Element<T>::ToScript(elements[i]));
        return array;
    } else {
        return CreateScriptArrayFromData(elements.data(), elements.size(), elementClass);
    }
}

// One parameter: `Wire` is what the script passes, `FromScript` makes of it what the C++ function takes.
// Structures of more than one word arrive by reference when the managed name says so.
template <class T, bool kByReference>
struct Parameter;

template <Number T, bool kByReference>
struct Parameter<T, kByReference> {
    using Wire = T;
    static constexpr CrossingType kType = DescribeValue<T>();
    static T FromScript(Wire wire) { return wire; }
};
template <bool kByReference>
struct Parameter<bool, kByReference> {
    using Wire = uint8_t;
    static constexpr CrossingType kType = DescribeValue<bool>();
    static bool FromScript(Wire wire) { return wire != 0; }
};
template <Structure T, bool kByReference>
struct Parameter<T, kByReference> {
    static constexpr bool kIsReference = kByReference && sizeof(T) > 4;
    using Wire = std::conditional_t<kIsReference, const T*, T>;
    static constexpr CrossingType kType =
        kIsReference ? CrossingType{CrossingType::kReference, sizeof(T)} : DescribeValue<T>();
    static std::conditional_t<kIsReference, const T&, T> FromScript(Wire wire) {
        if constexpr (kIsReference) {
            return *wire;
        } else {
            return wire;
        }
    }
};
template <Writable T, bool kByReference>
struct Parameter<T&, kByReference> {
    using Wire = T*;
    static constexpr CrossingType kType{CrossingType::kReference, sizeof(T)};
    static T& FromScript(Wire wire) { return *wire; }
};
template <EngineObject T, bool kByReference>
struct Parameter<T&, kByReference> {
    using Wire = const ManagedWrapper*;
    static constexpr CrossingType kType{CrossingType::kObject, 0, T::kClassName};
    static T& FromScript(Wire wire) { return GetNativeObjectOrThrow<std::remove_const_t<T>>(wire); }
};
template <EngineObject T, bool kByReference>
struct Parameter<T*, kByReference> {
    using Wire = const ManagedWrapper*;
    static constexpr CrossingType kType{CrossingType::kObject, 0, T::kClassName};
    static T* FromScript(Wire wire) { return GetNativeObject<std::remove_const_t<T>>(wire); }
};
template <EngineObject T, bool kByReference>
struct Parameter<PPtr<T>, kByReference> {
    using Wire = const ManagedWrapper*;
    static constexpr CrossingType kType{CrossingType::kObject, 0, T::kClassName};
    static PPtr<T> FromScript(Wire wire) { return PPtr<T>::FromInstanceID(wire ? wire->instanceID : 0); }
};
template <Text T, bool kByReference>
struct Parameter<T, kByReference> {
    using Wire = MonoString*;
    static constexpr CrossingType kType{CrossingType::kString};
    static std::string FromScript(Wire wire) { return ManagedStringToStdString(wire); }
};
template <bool kByReference>
struct Parameter<std::u16string_view, kByReference> {
    using Wire = MonoString*;
    static constexpr CrossingType kType{CrossingType::kString};
    static std::u16string_view FromScript(Wire wire) { return GetScriptStringUnits(wire); }
};
template <class T, bool kByReference>
struct Parameter<std::vector<T>, kByReference> {
    using Wire = MonoArray*;
    static constexpr CrossingType kType{CrossingType::kArray, Element<T>::kSize, Element<T>::kClassName};
    static std::vector<T> FromScript(Wire wire) {
        if (!wire) RaiseNullReferenceException();
        return ReadArray<T>(wire);
    }
};
template <class T, bool kByReference>
struct Parameter<std::span<T>, kByReference> {
    static_assert(!ConvertedElement<std::remove_const_t<T>>, "these elements need a std::vector");
    using Wire = MonoArray*;
    static constexpr CrossingType kType{CrossingType::kArray, sizeof(T)};
    static std::span<T> FromScript(Wire wire) {
        if (!wire) RaiseNullReferenceException();
        return GetElements<T>(wire);
    }
};
template <class T, bool kByReference>
struct Parameter<std::optional<T>, kByReference> {
    using Wire = MonoArray*;
    static constexpr CrossingType kType = Parameter<T, kByReference>::kType;
    static std::optional<T> FromScript(Wire wire) {
        if (!wire) return std::nullopt;
        return Parameter<T, kByReference>::FromScript(wire);
    }
};
// The wrapper itself, for the few that ask whether its object still exists.
template <bool kByReference>
struct Parameter<const ManagedWrapper*, kByReference> {
    using Wire = const ManagedWrapper*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static const ManagedWrapper* FromScript(Wire wire) { return wire; }
};
template <bool kByReference>
struct Parameter<MonoClass*, kByReference> {
    using Wire = MonoReflectionType*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static MonoClass* FromScript(Wire wire) { return ScriptTypeObjectToClass(wire); }
};
template <ManagedObject T, bool kByReference>
struct Parameter<T*, kByReference> {
    using Wire = T*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static T* FromScript(Wire wire) { return wire; }
};
template <Record T, bool kByReference>
struct Parameter<T*, kByReference> {
    using Wire = MonoObject*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static T* FromScript(Wire wire) {
        if (!wire) return nullptr;
        if constexpr (Counted<T>) {
            return static_cast<T*>(GetFirstScriptField<RefCounted*>(wire));
        } else if constexpr (kManagedRecord<std::remove_const_t<T>> == ManagedRecord::kHeldInline) {
            return &GetFirstScriptField<T>(wire);
        } else {
            return GetFirstScriptField<T*>(wire);
        }
    }
};
template <Record T, bool kByReference>
struct Parameter<T&, kByReference> : Parameter<T*, kByReference> {
    static T& FromScript(MonoObject* wire) {
        T* record = Parameter<T*, kByReference>::FromScript(wire);
        if (!record) RaiseNullReferenceException();
        return *record;
    }
};
// Constant references take what their type takes by value.
template <PassedByValue T, bool kByReference>
struct Parameter<const T&, kByReference> : Parameter<T, kByReference> {};

// The result. What crosses unchanged needs no `ToScript`; arrays are made of the class that the managed
// declaration names.
template <class T>
struct Result;

template <>
struct Result<void> {
    using Wire = void;
    static constexpr CrossingType kType{CrossingType::kVoid};
};
template <Plain T>
struct Result<T> {
    using Wire = T;
    static constexpr CrossingType kType = DescribeValue<T>();
};
template <>
struct Result<bool> {
    using Wire = uint8_t;
    static constexpr CrossingType kType = DescribeValue<bool>();
    static Wire ToScript(bool value, MonoClass*) { return value; }
};
template <EngineObject T>
struct Result<T*> {
    using Wire = MonoObject*;
    static constexpr CrossingType kType{CrossingType::kObject, 0, T::kClassName};
    static Wire ToScript(T* object, MonoClass*) { return GetOrCreateManagedWrapper(object); }
};
template <EngineObject T>
struct Result<T> : Result<T*> {
    static MonoObject* ToScript(T& object, MonoClass*) { return GetOrCreateManagedWrapper(&object); }
};
template <EngineObject T>
struct Result<PPtr<T>> : Result<T*> {
    static MonoObject* ToScript(const PPtr<T>& object, MonoClass*) {
        return GetOrCreateManagedWrapper(object.Resolve());
    }
};
template <Counted T>
struct Result<T*> {
    using Wire = MonoObject*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static Wire ToScript(T* object, MonoClass* wrapperClass) {
        return CreateRefCountedWrapper(object, wrapperClass);
    }
};
template <Text T>
struct Result<T> {
    using Wire = MonoString*;
    static constexpr CrossingType kType{CrossingType::kString};
    static Wire ToScript(const T& text, MonoClass*) { return CreateScriptStringFromStd(text); }
};
template <class T>
struct Result<std::vector<T>> {
    using Wire = MonoArray*;
    static constexpr CrossingType kType{CrossingType::kArray, Element<T>::kSize, Element<T>::kClassName};
    static Wire ToScript(const std::vector<T>& elements, MonoClass* elementClass) {
        return MakeArray<T>(elements, elementClass);
    }
};
// Null for no array.
template <class T>
struct Result<std::optional<std::vector<T>>> : Result<std::vector<T>> {
    static MonoArray* ToScript(const std::optional<std::vector<T>>& elements, MonoClass* elementClass) {
        return elements ? MakeArray<T>(*elements, elementClass) : nullptr;
    }
};
template <class T>
struct Result<std::span<T>> {
    using Wire = MonoArray*;
    using Value = std::remove_const_t<T>;
    static constexpr CrossingType kType{CrossingType::kArray, Element<Value>::kSize,
                                        Element<Value>::kClassName};
    static Wire ToScript(std::span<const Value> elements, MonoClass* elementClass) {
        return MakeArray<Value>(elements, elementClass);
    }
};
template <>
struct Result<MonoClass*> {
    using Wire = MonoReflectionType*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
    static Wire ToScript(MonoClass* scriptClass, MonoClass*) {
        return scriptClass ? ScriptClassToTypeObject(scriptClass) : nullptr;
    }
};
template <ManagedObject T>
struct Result<T*> {
    using Wire = T*;
    static constexpr CrossingType kType{CrossingType::kAnyObject};
};

}  // namespace ScriptCrossing
