#pragma once

#include <set>

#include "Runtime/BaseClasses/ClassID.h"

class Object;

// Keeps objects from being destroyed while a level is replaced, with all that they own and the assets that
// they use, and keeps them inactive meanwhile.
class KeptObjects {
 public:
    explicit KeptObjects(const std::set<InstanceID>& kept);

    // To be called when the old scene is gone.
    void RemoveProtection();
    // To be called when the new scene is there.
    void Reactivate();

 private:
    void Protect(Object& object);
    void ProtectAssets(const std::set<InstanceID>& kept);

    std::set<InstanceID> m_Marked;
    std::set<InstanceID> m_Deactivated;
};
