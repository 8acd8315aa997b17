#pragma once

#include <cstdint>

#include "Runtime/Mono/ScriptTypes.h"

// A native object that scripts may hold although it is not an Object. It starts with one owner reference, and
// lives until neither the engine nor a script refers to it.
class RefCounted {
 public:
    RefCounted() = default;
    RefCounted(const RefCounted&) = delete;
    RefCounted& operator=(const RefCounted&) = delete;
    virtual ~RefCounted() = default;

    void AddReference() { ++m_OwnerCount; }
    void Release();
    bool IsOwned() const { return m_OwnerCount > 0; }

    // The references of managed wrappers. Main thread only.
    void AddScriptReference() { ++m_ScriptCount; }
    void ReleaseScriptReference();

 protected:
    // Called when the last owner has released it; scripts may still hold it.
    virtual void OnReleased() {}

 private:
    int32_t m_OwnerCount = 1;
    int32_t m_ScriptCount = 0;
};

// A new managed object of a class derived from OrvelEngine.RefCounted that holds the native one; null for
// null.
MonoObject* CreateRefCountedWrapper(RefCounted* object, MonoClass* wrapperClass);
// From the wrapper's finaliser, on its thread.
void ReleaseRefCountedWrapper(MonoObject* wrapper);
