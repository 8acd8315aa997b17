#pragma once

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Mono/ScriptTypes.h"

// Makes the managed object the wrapper of the engine object.
void AttachManagedWrapper(Object& object, MonoObject* managedObject);

// Returns the engine object's wrapper, which is created on first use; null for null.
MonoObject* GetOrCreateManagedWrapper(Object* object);

// The engine object behind a wrapper, loaded when it is not in memory. Null for a null wrapper, for a
// destroyed object and for one that is not of the class.
Object* FindNativeObject(const ManagedWrapper* wrapper, ClassID classID);
// The same, but raises the managed null-reference exception.
Object& ResolveNativeObjectOrThrow(const ManagedWrapper* wrapper, ClassID classID);

template <class T>
T* GetNativeObject(const ManagedWrapper* wrapper) {
    if (wrapper && wrapper->nativeObject) [[likely]]
        return static_cast<T*>(static_cast<Object*>(wrapper->nativeObject));
    return static_cast<T*>(FindNativeObject(wrapper, T::kClassID));
}

template <class T>
T& GetNativeObjectOrThrow(const ManagedWrapper* wrapper) {
    if (wrapper && wrapper->nativeObject) [[likely]]
        return static_cast<T&>(*static_cast<Object*>(wrapper->nativeObject));
    return static_cast<T&>(ResolveNativeObjectOrThrow(wrapper, T::kClassID));
}
