#include "Runtime/Mono/RefCounted.h"

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptValues.h"

void RefCounted::Release() {
    if (--m_OwnerCount > 0) return;
    // OnReleased may drop a script's last reference.
    AddScriptReference();
    OnReleased();
    ReleaseScriptReference();
}

void RefCounted::ReleaseScriptReference() {
    if (--m_ScriptCount == 0 && m_OwnerCount == 0) delete this;
}

MonoObject* CreateRefCountedWrapper(RefCounted* object, MonoClass* wrapperClass) {
    if (!object) return nullptr;
    MonoObject* wrapper = mono_object_new(mono_domain_get(), wrapperClass);
    GetFirstScriptField<RefCounted*>(wrapper) = object;
    object->AddScriptReference();
    return wrapper;
}

void ReleaseRefCountedWrapper(MonoObject* wrapper) {
    RefCounted* object = GetFirstScriptField<RefCounted*>(wrapper);
    if (!object) return;
    const auto release = [](void* released) { static_cast<RefCounted*>(released)->ReleaseScriptReference(); };
    ReleaseOnMainThread(release, object);
}
