#include "Runtime/Mono/BehaviourCallList.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

static constexpr ScriptCallback kCallbacks[kBehaviourUpdateCount] = {kScriptUpdate, kScriptFixedUpdate,
                                                                     kScriptLateUpdate};
static constexpr void (Behaviour::*kMethods[kBehaviourUpdateCount])() = {
    &Behaviour::Update, &Behaviour::FixedUpdate, &Behaviour::LateUpdate};

static MonoObject* AsObject(MonoArray* array) {
    return reinterpret_cast<MonoObject*>(array);
}
static MonoArray* AsArray(const ManagedRoot& root) {
    return reinterpret_cast<MonoArray*>(root.Get());
}

// Returns null for a method with a result, which may be a coroutine that has to be started.
static MonoObject* MakeScriptCall(const MonoBehaviour& script, MonoMethod* method) {
    MonoType* result = mono_signature_get_return_type(mono_method_signature(method));
    if (mono_type_get_type(result) != MONO_TYPE_VOID) return nullptr;
    void* arguments[] = {script.GetInstance(),
                         mono_method_get_object(mono_domain_get(), method, mono_method_get_class(method))};
    return InvokeStaticScriptMethod(GetWellKnownScriptClasses().makeScriptCall, arguments);
}

BehaviourCallList::~BehaviourCallList() {
    for (const Entry& entry : m_Entries) {
        if (entry.script) entry.script->LeaveCallList(m_Update);
    }
}

void BehaviourCallList::ForgetScript(size_t place) {
    m_IsOn[place] = false;
    m_Entries[place].script = nullptr;
}

void BehaviourCallList::SetBehaviours(const std::set<InstanceID>& behaviours) {
    const std::vector<Entry> oldEntries = std::exchange(m_Entries, {});
    const ManagedRoot oldCalls = std::exchange(m_Calls, ManagedRoot());
    m_Entries.reserve(behaviours.size());
    // Without a script runtime there are no scripts either.
    if (MonoClass* callClass = GetWellKnownScriptClasses().scriptCall) {
        m_Calls = ManagedRoot(AsObject(CreateScriptArray(behaviours.size(), callClass)));
        m_Switches = ManagedRoot(AsObject(CreateScriptArray(behaviours.size(), mono_get_boolean_class())));
        m_IsOn = static_cast<uint8_t*>(GetScriptArrayData(AsArray(m_Switches)));
    }

    auto old = oldEntries.begin();
    const auto dropUpTo = [&](auto end) {
        for (; old != end; ++old)
            if (old->script) old->script->LeaveCallList(m_Update);
    };
    // Both lists are sorted, so scripts that stay can keep their delegates.
    for (const InstanceID instanceID : behaviours) {
        dropUpTo(std::ranges::lower_bound(old, oldEntries.end(), instanceID, {}, &Entry::instanceID));
        if (old != oldEntries.end() && old->instanceID == instanceID && old->script) {
            MonoObject* call = mono_array_get(AsArray(oldCalls), MonoObject*, old - oldEntries.begin());
            EnterScript(*old->script, call);
            ++old;
        } else {
            AddBehaviour(instanceID);
        }
    }
    dropUpTo(oldEntries.end());
    StartScripts();
}

void BehaviourCallList::EnterScript(MonoBehaviour& script, MonoObject* call) {
    const size_t place = m_Entries.size();
    m_Entries.push_back({script.GetInstanceID(), &script});
    SetScriptArrayElement(AsArray(m_Calls), place, call);
    script.EnterCallList(m_Update, *this, place);
}

void BehaviourCallList::AddBehaviour(InstanceID instanceID) {
    MonoBehaviour* script = ObjectCast<MonoBehaviour>(InstanceIDToObject(instanceID));
    MonoMethod* method = script ? script->GetCallback(kCallbacks[static_cast<int>(m_Update)]) : nullptr;
    if (MonoObject* call = method ? MakeScriptCall(*script, method) : nullptr) {
        EnterScript(*script, call);
    } else {
        m_Entries.push_back({instanceID, nullptr});
    }
}

// Scripts that appeared after the last delayed calls have not had their Start yet.
void BehaviourCallList::StartScripts() {
    for (const Entry& entry : m_Entries)
        if (entry.script) entry.script->InvokeStartOnce();
}

void BehaviourCallList::CallAll() {
    for (size_t i = 0; i < m_Entries.size();) {
        if (!m_Entries[i].script) {
            CallOne(m_Entries[i++].instanceID);
            continue;
        }
        const size_t first = i;
        while (i < m_Entries.size() && m_Entries[i].script) ++i;
        CallScripts(first, i);
    }
}

void BehaviourCallList::CallOne(InstanceID instanceID) {
    Behaviour* behaviour = static_cast<Behaviour*>(InstanceIDToObject(instanceID));
    const auto method = kMethods[static_cast<int>(m_Update)];
    if (behaviour && behaviour->IsAddedToManager()) (behaviour->*method)();
}

void BehaviourCallList::CallScripts(size_t first, size_t end) {
    int32_t next = static_cast<int32_t>(first);
    int32_t last = static_cast<int32_t>(end);
    while (next < last) {
        MonoObject* exception = nullptr;
        void* arguments[] = {m_Calls.Get(), m_Switches.Get(), &next, &last, &exception};
        MonoObject* reached = InvokeStaticScriptMethod(GetWellKnownScriptClasses().runScriptCalls, arguments);
        if (!reached) return;
        next = *static_cast<const int32_t*>(mono_object_unbox(reached));
        if (!exception) continue;
        ReportScriptException(exception, "", m_Entries[static_cast<size_t>(next)].script);
        ++next;
    }
}
