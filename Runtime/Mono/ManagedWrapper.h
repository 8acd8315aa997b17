#pragma once

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Mono/ScriptTypes.h"

// Binds a managed object to the engine object that it stands for from now on.
void AttachManagedWrapper(Object& object, MonoObject* managedObject);

// The managed counterpart of an engine object, made on first use; null for null.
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
