#include "Runtime/BaseClasses/CloneObject.h"

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/BaseClasses/Transform.h"

namespace {
struct PendingScript {
    Component* clone;
    std::vector<uint8_t> state;
};
}  // namespace

void CloneObjects(std::vector<Object*>& objects, InstanceIDRemap& clones) {
    for (Object* object : objects)
        if (object) CollectReferencedObjects(*object, clones);

    // Reading a script runs its constructor, which may change the source or the clone. So scripts are read
    // last, when the source is no longer needed and the clone's hierarchy is linked.
    std::vector<PendingScript> scripts;
    std::vector<uint8_t> state;
    for (const auto& [sourceID, cloneID] : clones) {
        Object* source = ResolveInstanceID<Object>(sourceID);
        Object* clone = InstanceIDToObject(cloneID);
        if (!source || !clone) continue;
        WriteObjectToVector(*source, state);
        if (Component* script = clone->HasScriptDefinedFields() ? ObjectCast<Component>(clone) : nullptr) {
            script->AttachToGameObject(static_cast<Component*>(source)->GetGameObject());
            scripts.push_back({script, state});
        } else {
            ReadObjectFromVector(*clone, state);
        }
        RemapObjectReferences(*clone, clones, kRemapIsCloning);
        // Activated when all copies are complete.
        if (GameObject* gameObject = ObjectCast<GameObject>(clone)) gameObject->ClearActiveFlag();
    }
    for (PendingScript& script : scripts)
        if (!script.clone->IsDestroyed()) ReadObjectFromVector(*script.clone, script.state);
    // A script can only refer to another one that has been read.
    for (const PendingScript& script : scripts)
        if (!script.clone->IsDestroyed()) RemapObjectReferences(*script.clone, clones, kRemapIsCloning);

    for (Object*& object : objects)
        if (object) object = InstanceIDToObject(clones.at(object->GetInstanceID()));
}

static Object* CloneAndRename(Object* source, InstanceIDRemap& clones) {
    std::vector<Object*> objects = {source};
    CloneObjects(objects, clones);
    Object* clone = objects.front();
    if (clone) clone->SetName(clone->GetName() + "(Clone)");
    return clone;
}

static Transform* FindTransform(Object& object) {
    const GameObject* gameObject = ObjectCast<GameObject>(&object);
    if (const Component* component = ObjectCast<Component>(&object)) gameObject = component->GetGameObject();
    return gameObject ? FindComponent<Transform>(*gameObject) : nullptr;
}

Object* CloneObject(Object* source, const Vector3f& position, const Quaternionf& rotation,
                    InstanceIDRemap& clones) {
    Object* clone = CloneAndRename(source, clones);
    if (!clone) return nullptr;
    if (Transform* transform = FindTransform(*clone)) {
        transform->SetPosition(position);
        transform->SetRotationUnnormalized(rotation);
    }
    return clone;
}

void AwakeClonedObjects(const InstanceIDRemap& clones) {
    const DestructionScope scope;
    std::vector<Object*> objects;
    objects.reserve(clones.size());
    for (const auto& [sourceID, cloneID] : clones)
        if (Object* clone = InstanceIDToObject(cloneID)) objects.push_back(clone);
    for (Object* object : objects) {
        object->SetHideFlags({});
        if (GameObject* gameObject = ObjectCast<GameObject>(object)) gameObject->BecomeActive();
    }
    NotifyDataReady(objects, kDataReadyAtRunTime);
}

Object* InstantiateObject(Object* source, const Vector3f& position, const Quaternionf& rotation) {
    InstanceIDRemap clones;
    Object* clone = CloneObject(source, position, rotation, clones);
    AwakeClonedObjects(clones);
    return clone;
}

Object* CloneSingle(Object* source) {
    InstanceIDRemap clones;
    Object* clone = CloneAndRename(source, clones);
    AwakeClonedObjects(clones);
    return clone;
}
