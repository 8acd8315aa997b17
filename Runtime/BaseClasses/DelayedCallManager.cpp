#include "Runtime/BaseClasses/DelayedCallManager.h"

#include <algorithm>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/BaseClasses/TimeManager.h"

IMPLEMENT_ENGINE_CLASS(DelayedCallManager)

DelayedCallManager& GetDelayedCallManager() {
    return *static_cast<DelayedCallManager*>(GetManagerBySlot(kDelayedCallManagerSlot));
}

DelayedCallManager::~DelayedCallManager() {
    RemoveMatching([](const DelayedCall&) { return true; });
}

void DelayedCallManager::ScheduleCall(DelayedCallback callback, Object* object, float delay, void* userData,
                                      float repeatRate, DelayedCallCleanup cleanUp, int32_t mode) {
    const TimeManager& time = GetTimeManager();
    DelayedCall call = {};
    // No delay means due already, whatever the clock does.
    call.dueTime = time.GetCurrentTime() + (delay == 0 ? -1 : delay);
    call.firstFrame = mode & kDelayedCallNotBeforeNextFrame ? time.GetFrameCount() + 1 : -1;
    call.repeatRate = repeatRate;
    call.userData = userData;
    call.callback = callback;
    call.cleanUp = cleanUp;
    call.object = object ? object->GetInstanceID() : 0;
    call.mode = mode;
    call.pass = m_Pass;
    m_Calls.insert(call);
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
        m_Calls.erase(call);
        once.callback(object, once.userData);
        if (once.cleanUp && once.userData) once.cleanUp(once.userData);
    }
}

// The call goes back to its new place before it runs. It is visited again in this pass as long as it is due,
// but only while its due time grows, so that the pass comes to an end.
void DelayedCallManager::RunRepeating(Calls::iterator call, Object& object) {
    auto node = m_Calls.extract(call);
    DelayedCall& record = node.value();
    const double oldDueTime = record.dueTime;
    record.dueTime += record.repeatRate;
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
    m_Running = &*again;
    m_WasRunningCancelled = false;
    running.callback(&object, running.userData);
    m_Running = nullptr;
    if (m_WasRunningCancelled && running.cleanUp && running.userData) running.cleanUp(running.userData);
}

void DelayedCallManager::Remove(Calls::iterator call) {
    if (call == m_Next) ++m_Next;
    if (&*call == m_Running) {
        m_WasRunningCancelled = true;
        m_Running = nullptr;
        m_Calls.erase(call);
        return;
    }
    const DelayedCall removed = *call;
    m_Calls.erase(call);
    if (removed.cleanUp && removed.userData) removed.cleanUp(removed.userData);
}

// A clean-up may schedule or cancel calls, so that the walk starts anew after each.
template <class Condition>
void DelayedCallManager::RemoveMatching(Condition condition) {
    for (;;) {
        const auto found = std::find_if(m_Calls.begin(), m_Calls.end(), condition);
        if (found == m_Calls.end()) return;
        Remove(found);
    }
}

bool DelayedCallManager::HasScheduledCall(const Object* object, DelayedCallback callback,
                                          DelayedCallPredicate predicate, void* predicateData) const {
    return std::any_of(m_Calls.begin(), m_Calls.end(), [&](const DelayedCall& call) {
        return call.object == object->GetInstanceID() && call.callback == callback &&
               (!predicate || predicate(call.userData, predicateData));
    });
}

void DelayedCallManager::CancelScheduledCalls(const Object* object, DelayedCallback callback,
                                              DelayedCallPredicate predicate, void* predicateData) {
    const InstanceID instanceID = object->GetInstanceID();
    RemoveMatching([&](const DelayedCall& call) {
        return call.object == instanceID && call.callback == callback &&
               (!predicate || predicate(call.userData, predicateData));
    });
}

void DelayedCallManager::CancelCallsForCallbacks(const Object* object, DelayedCallback callbackA,
                                                 DelayedCallback callbackB) {
    const InstanceID instanceID = object->GetInstanceID();
    RemoveMatching([&](const DelayedCall& call) {
        return call.object == instanceID && (call.callback == callbackA || call.callback == callbackB);
    });
}
