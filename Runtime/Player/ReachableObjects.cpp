#include "Runtime/Player/ReachableObjects.h"

#include <utility>

#include "Runtime/BaseClasses/PPtr.h"

ReachableObjects::ReachableObjects(std::function<bool(const Object&)> isFollowed)
    : m_IsFollowed(std::move(isFollowed)) {}

void ReachableObjects::AddRoot(InstanceID instanceID) {
    if (instanceID != 0 && !m_Visited.contains(instanceID)) m_Pending.insert(instanceID);
}

void ReachableObjects::FollowReferences() {
    while (!m_Pending.empty()) {
        const InstanceID instanceID = m_Pending.extract(m_Pending.begin()).value();
        Object* object = ResolveInstanceID<Object>(instanceID);
        if (!object || (m_IsFollowed && !m_IsFollowed(*object))) continue;
        m_Visited.insert(instanceID);
        PPtrVisitor visitor(*this);
        object->TransferRemap(visitor);
    }
}

InstanceID ReachableObjects::RemapID(InstanceID instanceID, TransferMetaFlags) {
    AddRoot(instanceID);
    return instanceID;
}
