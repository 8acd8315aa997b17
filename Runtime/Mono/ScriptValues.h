#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "Runtime/Mono/ScriptTypes.h"

// Converts to UTF-8; null gives an empty string.
std::string ManagedStringToStdString(MonoString* text);
// A view of the characters in managed memory, valid while the string is referenced from the stack.
std::u16string_view GetScriptStringUnits(MonoString* text);
// Null gives an empty string, and each byte that is not valid UTF-8 becomes U+FFFD.
MonoString* CreateScriptString(const char* text);
MonoString* CreateScriptStringFromStd(std::string_view text);

// A new managed array with copies of the elements.
MonoArray* CreateScriptArrayFromData(const void* data, size_t count, MonoClass* elementClass);
// Filled with null or zero.
MonoArray* CreateScriptArray(size_t count, MonoClass* elementClass);
// The total over all dimensions.
size_t GetScriptArrayLength(MonoArray* array);
void* GetScriptArrayData(MonoArray* array);
void SetScriptArrayElement(MonoArray* array, size_t index, MonoObject* element);
// Stores a reference in managed memory, with the collector's write barrier.
void SetScriptReference(MonoObject*& place, MonoObject* object);

// A managed object's fields start after this many bytes.
constexpr size_t kScriptObjectHeaderSize = 2 * sizeof(void*);
template <class T>
T& GetFirstScriptField(MonoObject* object) {
    return *reinterpret_cast<T*>(reinterpret_cast<char*>(object) + kScriptObjectHeaderSize);
}

// Zeroed, without running a constructor. Null when no loaded assembly has the class.
MonoObject* CreateScriptObjectOfClass(const char* className, const char* nameSpace);

// The class that a System.Type stands for; null for null.
MonoClass* ScriptTypeObjectToClass(MonoReflectionType* type);
MonoReflectionType* ScriptClassToTypeObject(MonoClass* scriptClass);

// True only for a boxed Boolean that is true.
bool ScriptObjectIsTrue(MonoObject* boxed);
