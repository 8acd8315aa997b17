#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/Utilities/EnumFlags.h"

// The points of the frame at which a delayed call may run.
enum DelayedCallMode : int32_t {
    kDelayedCallFixedStep = 0x1,
    kDelayedCallUpdate = 0x2,  // after the scripts' Update, and again after their LateUpdate
    kDelayedCallFrameStart = 0x4,
    kDelayedCallNotBeforeNextFrame = 0x8,
    kDelayedCallAfterSceneLoad = 0x10,
    kDelayedCallFrameEnd = 0x20,
    kDelayedCallSceneEnd = 0x40,  // while the scene's managers still exist
    kDelayedCallBeforeLevelLoad = 0x80,
};

template <>
constexpr bool kIsFlagEnum<DelayedCallMode> = true;

// What a call needs is the callback's own, and ends with it.
using DelayedCallback = std::function<void(Object& object)>;

// The delay of calls that must come before all others, in seconds.
constexpr float kBeforeOtherCalls = -10;

// Runs calls later: coroutines, invocations by scripts, their Start, destruction with a delay.
class DelayedCallManager : public GlobalGameManager {
    ENGINE_CLASS(DelayedCallManager, GlobalGameManager, 98)

    using GlobalGameManager::GlobalGameManager;
    void Withdraw() override;

    // The call runs only while the object exists, at one of the given points of the frame. Times are in
    // seconds. A repeat rate of 0 calls once; a delay that is NaN counts as 0.
    void ScheduleCall(Object& object, DelayedCallMode mode, float delay, DelayedCallback callback,
                      float repeatRate = 0);
    // Runs the calls that are due and meant for one of these points of the frame.
    virtual void Update(DelayedCallMode points);

    // These concern the object's calls whose callback has the given type, and is accepted by the condition if
    // there is one.
    template <class Callback>
    bool HasCall(const Object& object, const std::function<bool(const Callback&)>& condition = {}) const {
        return HasMatchingCall(object, MatchType(condition));
    }
    template <class Callback>
    void CancelCalls(const Object& object, const std::function<bool(const Callback&)>& condition = {}) {
        CancelMatchingCalls(object, MatchType(condition));
    }

    void CancelAllCalls(const Object& object) {
        CancelMatchingCalls(object, [](const DelayedCallback&) { return true; });
    }

 private:
    struct DelayedCall {
        double dueTime;
        // What the next repetition is counted from. A call that was due in the past has nothing to catch up
        // on.
        double repeatOrigin;
        uint64_t serial;
        int32_t firstFrame;  // -1: any
        float repeatRate;
        // Shared with the run, because a callback may cancel its own call.
        std::shared_ptr<const DelayedCallback> callback;
        InstanceID object;
        DelayedCallMode mode;
        int32_t pass;

        bool operator<(const DelayedCall& other) const { return dueTime < other.dueTime; }
    };
    using Calls = std::multiset<DelayedCall>;
    using Condition = std::function<bool(const DelayedCallback&)>;

    template <class Callback>
    static Condition MatchType(const std::function<bool(const Callback&)>& condition) {
        return [&condition](const DelayedCallback& callback) {
            const Callback* candidate = callback.target<Callback>();
            return candidate && (!condition || condition(*candidate));
        };
    }
    bool HasMatchingCall(const Object& object, const Condition& condition) const;
    void CancelMatchingCalls(const Object& object, const Condition& condition);

    void Run(Calls::iterator call);
    void Repeat(Calls::iterator call);
    void Remove(Calls::iterator call);

    Calls m_Calls;
    // The same calls by object and serial number, so that cancelling does not walk those of other objects.
    std::map<std::pair<InstanceID, uint64_t>, Calls::iterator> m_CallsByObject;
    uint64_t m_LastSerial = 0;
    // The call that a running Update visits next.
    Calls::iterator m_Next = m_Calls.end();
    int32_t m_Pass = 0;
};

DelayedCallManager& GetDelayedCallManager();
