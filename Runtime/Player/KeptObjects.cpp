#include "Runtime/Player/KeptObjects.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptReferences.h"
#include "Runtime/Player/ObjectUnloading.h"
#include "Runtime/Player/ReachableObjects.h"
#include "Runtime/Player/SceneLoading.h"
#include "Runtime/Serialize/TransferUtility.h"

KeptObjects::KeptObjects(const std::set<InstanceID>& kept) {
    std::set<InstanceID> owned;
    for (InstanceID instanceID : kept)
        if (Object* object = ResolveInstanceID<Object>(instanceID)) CollectReferencedIDs(*object, owned);
    for (InstanceID instanceID : owned)
        if (Object* object = ResolveInstanceID<Object>(instanceID)) Protect(*object);
    // After the deactivation, in which scripts may still change parents and assets.
    for (InstanceID instanceID : owned)
        if (Transform* transform = ObjectCast<Transform>(InstanceIDToObject(instanceID))) {
            // A parent takes its children with it when it is destroyed.
            const Transform* parent = transform->GetParent();
            if (parent && !parent->IsPersistent() && !owned.contains(parent->GetInstanceID()))
                transform->SetParent(nullptr, true);
        }
    ProtectAssets(kept);
}

void KeptObjects::RemoveProtection() {
    for (InstanceID instanceID : m_Marked)
        if (Object* object = InstanceIDToObject(instanceID))
            object->SetHideFlags(object->GetHideFlags() & ~kHideFlagDontUnload);
}

void KeptObjects::Reactivate() {
    for (InstanceID instanceID : m_Deactivated)
        if (GameObject* gameObject = ObjectCast<GameObject>(InstanceIDToObject(instanceID)))
            gameObject->BecomeActive();
}

void KeptObjects::Protect(Object& object) {
    const InstanceID instanceID = object.GetInstanceID();
    if (!IsProtected(object)) {
        object.SetHideFlags(object.GetHideFlags() | kHideFlagDontUnload);
        m_Marked.insert(instanceID);
    }
    GameObject* gameObject = ObjectCast<GameObject>(&object);
    if (gameObject && gameObject->IsActive()) {
        m_Deactivated.insert(instanceID);
        gameObject->BecomeInactive(kDeactivateForLevelLoad);
    }
}

// What a script has made for itself is often in a private field or in a collection.
static void FollowUnstoredReferences(ReachableObjects& used) {
    ScriptReferences references;
    for (size_t count = 0; count != used.GetInstanceIDs().size();) {
        count = used.GetInstanceIDs().size();
        for (InstanceID instanceID : std::set(used.GetInstanceIDs()))
            if (MonoBehaviour* script = ObjectCast<MonoBehaviour>(InstanceIDToObject(instanceID)))
                for (InstanceID reference : references.Find(*script))
                    if (InstanceIDToObject(reference)) used.AddRoot(reference);
        used.FollowReferences();
    }
}

// Assets that scripts have made, or that lie in the old level's file, would go with the scene. Objects that
// stay because of their hide flags need theirs too.
void KeptObjects::ProtectAssets(const std::set<InstanceID>& kept) {
    ReachableObjects used([](const Object& object) {
        return IsProtected(object) || object.IsPersistent() || !IsGameObjectOrComponent(object);
    });
    for (InstanceID instanceID : kept) used.AddRoot(instanceID);
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    for (const Object* gameObject : gameObjects)
        if (IsProtected(*gameObject)) used.AddRoot(gameObject->GetInstanceID());
    used.FollowReferences();
    FollowUnstoredReferences(used);
    for (InstanceID instanceID : used.GetInstanceIDs())
        if (Object* asset = InstanceIDToObject(instanceID);
            asset && !asset->IsPersistent() && !IsProtected(*asset))
            Protect(*asset);
}
