#pragma once

#include <cstddef>
#include <cstdint>
#include <set>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ManagedRoot.h"

class MonoBehaviour;

enum class BehaviourUpdate { kUpdate, kFixedUpdate, kLateUpdate };
constexpr int kBehaviourUpdateCount = 3;

// The behaviours that a manager calls, in ascending order of their instance IDs. Adjacent scripts are called
// by one managed loop, which costs a fraction of calling each of them from here.
class BehaviourCallList {
 public:
    explicit BehaviourCallList(BehaviourUpdate update) : m_Update(update) {}
    ~BehaviourCallList();
    BehaviourCallList(const BehaviourCallList&) = delete;
    BehaviourCallList& operator=(const BehaviourCallList&) = delete;

    void SetBehaviours(const std::set<InstanceID>& behaviours);
    // A behaviour that is disabled or destroyed before its turn is skipped.
    void CallAll();

    // Scripts in the list report their changes through these.
    void SetScriptOn(size_t place, bool isOn) { m_IsOn[place] = isOn; }
    void ForgetScript(size_t place);

 private:
    struct Entry {
        InstanceID instanceID;
        // Null for behaviours that are called one by one.
        MonoBehaviour* script;
    };

    void EnterScript(MonoBehaviour& script, MonoObject* call);
    void AddBehaviour(InstanceID instanceID);
    void StartScripts();
    void CallOne(InstanceID instanceID);
    void CallScripts(size_t first, size_t end);

    BehaviourUpdate m_Update;
    std::vector<Entry> m_Entries;
    // Managed arrays parallel to the entries: the delegates, and whether each is enabled. Native code writes
    // the second.
    ManagedRoot m_Calls;
    ManagedRoot m_Switches;
    uint8_t* m_IsOn = nullptr;
};
