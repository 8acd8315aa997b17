#include "Runtime/Mono/ManagedWrapper.h"

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptException.h"

void AttachManagedWrapper(Object& object, MonoObject* managedObject) {
    ManagedWrapper* wrapper = reinterpret_cast<ManagedWrapper*>(managedObject);
    wrapper->instanceID = object.GetInstanceID();
    wrapper->nativeObject = &object;
    object.SetManagedWrapper(managedObject);
}

// Classes that the script API does not know appear as the nearest base that it knows. Managers do not appear
// at all: a script could destroy them.
static MonoClass* GetWrapperClass(const Object& object) {
    if (IsObjectOfClassOrSubclass(object, GameManager::kClassID)) return nullptr;
    for (ClassID classID = object.GetClassID();; classID = GetSuperClassID(classID)) {
        MonoClass* scriptClass = ScriptClassForClassID(classID);
        if (scriptClass || classID == Object::kClassID) return scriptClass;
    }
}

MonoObject* GetOrCreateManagedWrapper(Object* object) {
    if (!object || object->IsDestroyed()) return nullptr;
    if (ManagedWrapper* wrapper = object->GetManagedWrapper()) return reinterpret_cast<MonoObject*>(wrapper);
    // A script component's wrapper is its script instance, which it creates itself; without a script there is
    // none.
    if (IsObjectOfClassOrSubclass(*object, MonoBehaviour::kClassID)) return nullptr;
    MonoClass* wrapperClass = GetWrapperClass(*object);
    if (!wrapperClass) return nullptr;
    MonoObject* managedObject = mono_object_new(mono_domain_get(), wrapperClass);
    AttachManagedWrapper(*object, managedObject);
    return managedObject;
}

Object* FindNativeObject(const ManagedWrapper* wrapper, ClassID classID) {
    if (!wrapper || wrapper->instanceID == 0) return nullptr;
    Object* object = InstanceIDToObject(wrapper->instanceID);
    if (!object) object = LoadObjectByInstanceID(wrapper->instanceID);
    return object && IsObjectOfClassOrSubclass(*object, classID) ? object : nullptr;
}

Object& ResolveNativeObjectOrThrow(const ManagedWrapper* wrapper, ClassID classID) {
    Object* object = FindNativeObject(wrapper, classID);
    if (!object) RaiseNullReferenceException();
    return *object;
}
