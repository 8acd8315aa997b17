#include "Runtime/BaseClasses/Object.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/InstanceIDMap.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Utilities/Assert.h"

static InstanceIDMap& LiveObjects() {
    // Never destroyed: static objects may still hold engine objects when the process ends.
    static InstanceIDMap& map = *new InstanceIDMap;
    return map;
}

// The ID that ObjectFactory passes to the constructor of the object it creates.
static InstanceID s_PendingInstanceID = 0;
static InstanceID s_LastRunTimeInstanceID = 0;
static bool s_DisallowImmediateDestruction = false;
static ManagedHandleFunctions s_ManagedHandles = {};

void Object::RegisterClass() {
    ::RegisterClass(kClassID, -1, kClassName, typeid(Object*).name(), sizeof(Object), nullptr, true);
}

Object::Object(ObjectCreationMode mode) {
    if (mode != kCreateRegistered) return;
    if (s_PendingInstanceID != 0) {
        m_InstanceID = s_PendingInstanceID;
        s_PendingInstanceID = 0;
    } else {
        s_LastRunTimeInstanceID -= 2;
        m_InstanceID = s_LastRunTimeInstanceID;
    }
    LiveObjects().Insert(m_InstanceID, this);
}

Object::~Object() {
    // An object on the stack, or one that its owner deletes, has not been through UnloadObject.
    if (!m_IsDestroyed) Unregister();
}

void Object::Unregister() {
    if (LiveObjects().Find(m_InstanceID) == this) LiveObjects().Erase(m_InstanceID);
    SetManagedWrapper(nullptr);
}

const std::string& Object::GetName() const {
    static const std::string noName;
    return noName;
}

void SetManagedHandleFunctions(const ManagedHandleFunctions& functions) {
    s_ManagedHandles = functions;
}

void Object::SetManagedWrapper(void* managedObject) {
    if (managedObject) {
        ORVEL_ASSERT(!m_IsDestroyed);
        m_ManagedHandle = s_ManagedHandles.newPinned(managedObject);
        m_ManagedWrapper = static_cast<ManagedWrapper*>(managedObject);
    } else if (m_ManagedHandle != 0) {
        m_ManagedWrapper->nativeObject = nullptr;
        s_ManagedHandles.release(m_ManagedHandle);
        m_ManagedHandle = 0;
        m_ManagedWrapper = nullptr;
    }
}

int32_t Object::FindAllDerivedObjects(ClassID classID, std::vector<Object*>* found) {
    std::vector<std::pair<InstanceID, Object*>> matches;
    LiveObjects().ForEach([&](Object* object) {
        if (IsObjectOfClassOrSubclass(*object, classID))
            matches.emplace_back(object->GetInstanceID(), object);
    });
    if (found) {
        // The table has no useful order, but games often take the one in which their objects are found for
        // granted.
        std::sort(matches.begin(), matches.end());
        for (const auto& [instanceID, object] : matches) found->push_back(object);
    }
    return static_cast<int32_t>(matches.size());
}

Object* ObjectFactory(ClassID classID, InstanceID instanceID, ObjectCreationMode mode) {
    const ClassRecord* record = FindClassRecord(classID);
    if (!record || !record->factory) return nullptr;
    if (mode != kCreateRegistered) {
        Object* object = record->factory(mode);
        if (object) object->m_InstanceID = instanceID;
        return object;
    }
    s_PendingInstanceID = instanceID;
    Object* object = record->factory(mode);
    // The factory of an abstract class creates nothing, and the next object must not take its ID.
    s_PendingInstanceID = 0;
    return object;
}

Object* InstanceIDToObject(InstanceID instanceID) {
    return LiveObjects().Find(instanceID);
}

Object* LoadObjectByInstanceID(InstanceID instanceID, ClassID expectedClassID) {
    PersistentManager* manager = GetPersistentManager();
    if (instanceID == 0 || !manager) return nullptr;
    // A damaged reference must not load a scene's object before its level. ReadObject reports unknown
    // classes.
    const ClassID storedClassID = manager->GetSerializedClassID(instanceID);
    if (FindClassRecord(storedClassID) && !IsDerivedFrom(storedClassID, expectedClassID)) return nullptr;
    return manager->ReadObject(instanceID);
}

bool IsInstanceIDAvailable(InstanceID instanceID) {
    if (InstanceIDToObject(instanceID)) return true;
    PersistentManager* manager = GetPersistentManager();
    return manager && manager->IsInstanceLoadable(instanceID);
}

int32_t GetLiveObjectCount() {
    return static_cast<int32_t>(LiveObjects().GetSize());
}

void UnloadObject(Object* object) {
    if (!object || object->m_IsDyingOrDestroyed) return;
    const DestructionScope scope;
    object->m_IsDyingOrDestroyed = true;
    object->Withdraw();
    object->Unregister();
    object->m_IsDestroyed = true;
    scope.DeleteLater(object);
}

void DestroyObjectNow(Object* object) {
    if (!object || object->IsDyingOrDestroyed()) return;
    if (PersistentManager* manager = GetPersistentManager())
        manager->DetachObjectFromFile(object->GetInstanceID(), kDetachAndRememberInstanceID);
    UnloadObject(object);
}

void ScheduleObjectDestruction(Object* object, float delaySeconds) {
    GetDelayedCallManager().ScheduleCall(*object, kDelayedCallFixedStep | kDelayedCallUpdate, delaySeconds,
                                         [](Object& target) { DestroyObjectNow(&target); });
}

void SetDisallowImmediateDestruction(bool disallow) {
    s_DisallowImmediateDestruction = disallow;
}

bool IsImmediateDestructionDisallowed() {
    return s_DisallowImmediateDestruction;
}
