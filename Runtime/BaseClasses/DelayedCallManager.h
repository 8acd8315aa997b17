#pragma once

#include <map>
#include <set>
#include <utility>

#include "Runtime/BaseClasses/GameManager.h"

// The points of the frame at which a delayed call may run.
enum DelayedCallMode : int32_t {
    kDelayedCallFixedStep = 0x1,
    kDelayedCallUpdate = 0x2,  // after the scripts' Update, and again after their LateUpdate
    kDelayedCallFrameStart = 0x4,
    kDelayedCallNotBeforeNextFrame = 0x8,
    kDelayedCallAfterSceneLoad = 0x10,
    kDelayedCallFrameEnd = 0x20,
    kDelayedCallSceneEnd = 0x40,  // while the scene's managers still exist
};

using DelayedCallback = void (*)(Object* object, void* userData);
using DelayedCallCleanup = void (*)(void* userData);
using DelayedCallPredicate = bool (*)(void* userData, void* predicateData);

// Runs calls later: coroutines, invocations by scripts, their Start, destruction with a delay.
class DelayedCallManager : public GlobalGameManager {
    ENGINE_CLASS(DelayedCallManager, GlobalGameManager, 98)

    using GlobalGameManager::GlobalGameManager;
    void Withdraw() override;

    // The call runs only while the object exists; `cleanUp` gets the user data when the call is over or
    // dropped. Times are in seconds. A repeat rate of 0 calls once; a delay that is NaN counts as 0.
    void ScheduleCall(DelayedCallback callback, Object* object, float delay, void* userData, float repeatRate,
                      DelayedCallCleanup cleanUp, int32_t mode);
    // Runs the calls that are due and meant for one of these points of the frame.
    virtual void Update(int32_t modeMask);

    // A null predicate accepts all user data.
    bool HasScheduledCall(const Object* object, DelayedCallback callback, DelayedCallPredicate predicate,
                          void* predicateData) const;
    void CancelScheduledCalls(const Object* object, DelayedCallback callback, DelayedCallPredicate predicate,
                              void* predicateData);
    void CancelCallsForCallbacks(const Object* object, DelayedCallback callbackA, DelayedCallback callbackB);

 private:
    struct DelayedCall {
        double dueTime;
        // What the next repetition is counted from. A call that was due in the past has nothing to catch up
        // on.
        double repeatOrigin;
        uint64_t serial;
        int32_t firstFrame;  // -1: any
        float repeatRate;
        void* userData;
        DelayedCallback callback;
        DelayedCallCleanup cleanUp;
        InstanceID object;
        int32_t mode;
        int32_t pass;

        bool operator<(const DelayedCall& other) const { return dueTime < other.dueTime; }
    };
    using Calls = std::multiset<DelayedCall>;

    void Run(Calls::iterator call);
    void RunRepeating(Calls::iterator call, Object& object);
    void Erase(Calls::iterator call);
    void Remove(Calls::iterator call);
    template <class Condition>
    void RemoveMatching(InstanceID object, Condition condition);

    Calls m_Calls;
    // The same calls by object and serial number, so that cancelling does not walk those of other objects.
    std::map<std::pair<InstanceID, uint64_t>, Calls::iterator> m_CallsByObject;
    uint64_t m_LastSerial = 0;
    // The call that a running Update visits next.
    Calls::iterator m_Next = m_Calls.end();
    int32_t m_Pass = 0;
    // The repeating call that is running. If its own callback cancels it, its user data must stay valid until
    // the callback returns.
    const DelayedCall* m_Running = nullptr;
    bool m_WasRunningCancelled = false;
};

DelayedCallManager& GetDelayedCallManager();
