#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "Runtime/Mono/ScriptTypes.h"

// The managed text as UTF-8; empty for null.
std::string ManagedStringToStdString(MonoString* text);
// Its characters where they are, in managed memory: valid as long as the stack names the text.
std::u16string_view GetScriptStringUnits(MonoString* text);
// A new managed text; the empty one for null and for bytes that are no UTF-8.
MonoString* CreateScriptString(const char* text);
MonoString* CreateScriptStringFromStd(std::string_view text);

// A new managed array with copies of the elements.
MonoArray* CreateScriptArrayFromData(const void* data, size_t count, MonoClass* elementClass);
// Filled with null or zero.
MonoArray* CreateScriptArray(size_t count, MonoClass* elementClass);
// Of all dimensions together.
size_t GetScriptArrayLength(MonoArray* array);
void* GetScriptArrayData(MonoArray* array);
void SetScriptArrayElement(MonoArray* array, size_t index, MonoObject* element);
// Stores a reference in managed memory, where the collector must hear of it.
void SetScriptReference(MonoObject*& place, MonoObject* object);

// What lies behind the header of every managed object.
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
