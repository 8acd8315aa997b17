#pragma once

#include <functional>
#include <set>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Serialize/TransferFunctions/PPtrVisitor.h"

// Finds everything that a set of objects refers to, directly or not. References into data files load what
// they name.
class ReachableObjects : private GenerateIDFunctor {
 public:
    // Objects for which `isFollowed` is false are left out, with what only they refer to.
    explicit ReachableObjects(std::function<bool(const Object&)> isFollowed = {});

    void AddRoot(InstanceID instanceID);
    void FollowReferences();

    bool Contains(const Object& object) const { return m_Visited.contains(object.GetInstanceID()); }
    const std::set<InstanceID>& GetInstanceIDs() const { return m_Visited; }

 private:
    InstanceID RemapID(InstanceID instanceID, TransferMetaFlags) override;

    std::function<bool(const Object&)> m_IsFollowed;
    std::set<InstanceID> m_Visited;
    std::set<InstanceID> m_Pending;
};
