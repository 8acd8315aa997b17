#include "Runtime/BaseClasses/DelayedCallManager.h"

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/BaseClasses/TimeManager.h"

IMPLEMENT_ENGINE_CLASS(DelayedCallManager)

DelayedCallManager& GetDelayedCallManager() {
    return *static_cast<DelayedCallManager*>(GetManagerBySlot(kDelayedCallManagerSlot));
}

void DelayedCallManager::Withdraw() {
    while (!m_Calls.empty()) Remove(m_Calls.begin());
    Super::Withdraw();
}

void DelayedCallManager::ScheduleCall(DelayedCallback callback, Object* object, float delay, void* userData,
                                      float repeatRate, DelayedCallCleanup cleanUp, int32_t mode) {
    const TimeManager& time = GetTimeManager();
    // NaN has no place in the order of the calls, and would hold up all others.
    if (std::isnan(delay)) delay = 0;
    DelayedCall call = {};
    // A call without delay is due at once, even if the clock runs backwards.
    call.dueTime = time.GetCurrentTime() + (delay == 0 ? -1 : delay);
    call.repeatOrigin = time.GetCurrentTime() + std::max(delay, 0.0f);
    call.serial = ++m_LastSerial;
    call.firstFrame = mode & kDelayedCallNotBeforeNextFrame ? time.GetFrameCount() + 1 : -1;
    call.repeatRate = repeatRate;
    call.userData = userData;
    call.callback = callback;
    call.cleanUp = cleanUp;
    call.object = object ? object->GetInstanceID() : 0;
    call.mode = mode;
    call.pass = m_Pass;
    m_CallsByObject[{call.object, call.serial}] = m_Calls.insert(call);
}

void DelayedCallManager::Update(int32_t modeMask) {
    const double now = GetTimeManager().GetCurrentTime();
    const int32_t frame = GetTimeManager().GetFrameCount();
    ++m_Pass;
    m_Next = m_Calls.begin();
    while (m_Next != m_Calls.end() && m_Next->dueTime <= now) {
        const Calls::iterator call = m_Next++;
        if ((call->mode & modeMask) && call->pass != m_Pass && frame >= call->firstFrame) Run(call);
    }
    m_Next = m_Calls.end();
}

void DelayedCallManager::Run(Calls::iterator call) {
    Object* object = ResolveInstanceID<Object>(call->object);
    if (!object) {
        Remove(call);
    } else if (call->repeatRate != 0) {
        RunRepeating(call, *object);
    } else {
        const DelayedCall once = *call;
        Erase(call);
        once.callback(object, once.userData);
        if (once.cleanUp && once.userData) once.cleanUp(once.userData);
    }
}

// The call is re-inserted before it runs. It is visited again in this pass while it is due, but only if its
// due time grows, so that the pass ends.
void DelayedCallManager::RunRepeating(Calls::iterator call, Object& object) {
    auto node = m_Calls.extract(call);
    DelayedCall& record = node.value();
    const double oldDueTime = record.dueTime;
    record.repeatOrigin += record.repeatRate;
    record.dueTime = record.repeatOrigin;
    if (record.mode & kDelayedCallNotBeforeNextFrame)
        record.firstFrame = GetTimeManager().GetFrameCount() + 1;

    Calls::iterator again;
    if (record.dueTime > oldDueTime) {
        again = m_Calls.insert(std::move(node));
        if (m_Next == m_Calls.end() || again->dueTime < m_Next->dueTime) m_Next = again;
    } else {
        again = m_Calls.insert(m_Calls.lower_bound(record), std::move(node));
    }

    const DelayedCall running = *again;
    m_CallsByObject[{running.object, running.serial}] = again;
    m_Running = &*again;
    m_WasRunningCancelled = false;
    running.callback(&object, running.userData);
    m_Running = nullptr;
    if (m_WasRunningCancelled && running.cleanUp && running.userData) running.cleanUp(running.userData);
}

void DelayedCallManager::Erase(Calls::iterator call) {
    if (call == m_Next) ++m_Next;
    m_CallsByObject.erase({call->object, call->serial});
    m_Calls.erase(call);
}

void DelayedCallManager::Remove(Calls::iterator call) {
    if (&*call == m_Running) {
        m_WasRunningCancelled = true;
        m_Running = nullptr;
        Erase(call);
        return;
    }
    const DelayedCall removed = *call;
    Erase(call);
    if (removed.cleanUp && removed.userData) removed.cleanUp(removed.userData);
}

// A clean-up may schedule or cancel calls, so no iterator is kept across it.
template <class Condition>
void DelayedCallManager::RemoveMatching(InstanceID object, Condition condition) {
    for (uint64_t serial = 0;;) {
        const auto next = m_CallsByObject.upper_bound({object, serial});
        if (next == m_CallsByObject.end() || next->second->object != object) return;
        serial = next->second->serial;
        if (condition(*next->second)) Remove(next->second);
    }
}

bool DelayedCallManager::HasScheduledCall(const Object* object, DelayedCallback callback,
                                          DelayedCallPredicate predicate, void* predicateData) const {
    const auto first = m_CallsByObject.upper_bound({object->GetInstanceID(), 0});
    const auto end = m_CallsByObject.upper_bound({object->GetInstanceID(), m_LastSerial});
    return std::any_of(first, end, [&](const auto& entry) {
        const DelayedCall& call = *entry.second;
        return call.callback == callback && (!predicate || predicate(call.userData, predicateData));
    });
}

void DelayedCallManager::CancelScheduledCalls(const Object* object, DelayedCallback callback,
                                              DelayedCallPredicate predicate, void* predicateData) {
    RemoveMatching(object->GetInstanceID(), [&](const DelayedCall& call) {
        return call.callback == callback && (!predicate || predicate(call.userData, predicateData));
    });
}

void DelayedCallManager::CancelCallsForCallbacks(const Object* object, DelayedCallback callbackA,
                                                 DelayedCallback callbackB) {
    RemoveMatching(object->GetInstanceID(), [&](const DelayedCall& call) {
        return call.callback == callbackA || call.callback == callbackB;
    });
}
