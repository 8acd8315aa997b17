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

void DelayedCallManager::ScheduleCall(Object& object, DelayedCallMode mode, float delay,
                                      DelayedCallback callback, float repeatRate) {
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
    call.callback = std::make_shared<const DelayedCallback>(std::move(callback));
    call.object = object.GetInstanceID();
    call.mode = mode;
    call.pass = m_Pass;
    const std::pair key(call.object, call.serial);
    m_CallsByObject[key] = m_Calls.insert(std::move(call));
}

void DelayedCallManager::Update(DelayedCallMode points) {
    const double now = GetTimeManager().GetCurrentTime();
    const int32_t frame = GetTimeManager().GetFrameCount();
    ++m_Pass;
    m_Next = m_Calls.begin();
    while (m_Next != m_Calls.end() && m_Next->dueTime <= now) {
        const Calls::iterator call = m_Next++;
        if ((call->mode & points) && call->pass != m_Pass && frame >= call->firstFrame) Run(call);
    }
    m_Next = m_Calls.end();
}

void DelayedCallManager::Run(Calls::iterator call) {
    Object* object = ResolveInstanceID<Object>(call->object);
    const std::shared_ptr<const DelayedCallback> callback = call->callback;
    if (object && call->repeatRate != 0) {
        Repeat(call);
    } else {
        Remove(call);
    }
    if (object) (*callback)(*object);
}

// The call is visited again in this pass while it is due, but only if its due time grows, so that the pass
// ends.
void DelayedCallManager::Repeat(Calls::iterator call) {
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
    m_CallsByObject[{again->object, again->serial}] = again;
}

// What the callback owns may schedule or cancel calls as it ends, so it ends last.
void DelayedCallManager::Remove(Calls::iterator call) {
    if (call == m_Next) ++m_Next;
    m_CallsByObject.erase({call->object, call->serial});
    const auto removed = m_Calls.extract(call);
}

bool DelayedCallManager::HasMatchingCall(const Object& object, const Condition& condition) const {
    const auto first = m_CallsByObject.upper_bound({object.GetInstanceID(), 0});
    const auto end = m_CallsByObject.upper_bound({object.GetInstanceID(), m_LastSerial});
    return std::any_of(first, end, [&](const auto& entry) { return condition(*entry.second->callback); });
}

// No iterator is kept across a removal, which may schedule or cancel other calls.
void DelayedCallManager::CancelMatchingCalls(const Object& object, const Condition& condition) {
    const InstanceID instanceID = object.GetInstanceID();
    for (uint64_t serial = 0;;) {
        const auto next = m_CallsByObject.upper_bound({instanceID, serial});
        if (next == m_CallsByObject.end() || next->second->object != instanceID) return;
        serial = next->second->serial;
        if (condition(*next->second->callback)) Remove(next->second);
    }
}
