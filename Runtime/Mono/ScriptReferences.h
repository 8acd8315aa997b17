#pragma once

#include <cstddef>
#include <unordered_map>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ManagedRoot.h"

class MonoBehaviour;

// Finds the engine objects that scripts hold in whatever way: in private fields, collections, structures,
// delegates, or the local variables of a coroutine.
class ScriptReferences {
 public:
    // Passes over the managed objects that an earlier call has visited.
    std::vector<InstanceID> Find(MonoBehaviour& script);

 private:
    const std::vector<size_t>& GetOffsets(MonoClass* objectClass);
    void Follow(MonoObject* object);
    void Add(MonoObject* object);

    // Held by roots, which pin them: the collector may run in another thread at any time, and moves objects.
    std::unordered_map<MonoObject*, ManagedRoot> m_Visited;
    std::vector<MonoObject*> m_Pending;
    std::unordered_map<MonoClass*, std::vector<size_t>> m_Offsets;
    std::vector<InstanceID> m_Found;
};
