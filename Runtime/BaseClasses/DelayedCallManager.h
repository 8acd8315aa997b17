#pragma once

#include <set>

#include "Runtime/BaseClasses/GameManager.h"

// The points of the frame at which a delayed call may run.
enum DelayedCallMode : int32_t {
    kDelayedCallFixedStep = 0x1,
    kDelayedCallUpdate = 0x2,  // after the scripts' Update, and again after their LateUpdate
    kDelayedCallFrameStart = 0x4,
    kDelayedCallNotBeforeNextFrame = 0x8,
    kDelayedCallAfterSceneLoad = 0x10,
    kDelayedCallFrameEnd = 0x20,
};

using DelayedCallback = void (*)(Object* object, void* userData);
using DelayedCallCleanup = void (*)(void* userData);
using DelayedCallPredicate = bool (*)(void* userData, void* predicateData);

// Runs calls later: coroutines, invocations by scripts, their Start, destruction with a delay.
class DelayedCallManager : public GlobalGameManager {
    ENGINE_CLASS(DelayedCallManager, GlobalGameManager, 98)

    using GlobalGameManager::GlobalGameManager;
    ~DelayedCallManager() override;

    // The call runs only while the object exists; `cleanUp` gets the user data when the call is over or
    // dropped. Seconds; a repeat rate of 0 calls once.
    void ScheduleCall(DelayedCallback callback, Object* object, float delay, void* userData, float repeatRate,
                      DelayedCallCleanup cleanUp, int32_t mode);
    // Runs the calls that are due and meant for one of these points of the frame.
    virtual void Update(int32_t modeMask);

    // Without a predicate every user data passes.
    bool HasScheduledCall(const Object* object, DelayedCallback callback, DelayedCallPredicate predicate,
                          void* predicateData) const;
    void CancelScheduledCalls(const Object* object, DelayedCallback callback, DelayedCallPredicate predicate,
                              void* predicateData);
    void CancelCallsForCallbacks(const Object* object, DelayedCallback callbackA, DelayedCallback callbackB);

 private:
    struct DelayedCall {
        double dueTime;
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
    void Remove(Calls::iterator call);
    template <class Condition>
    void RemoveMatching(Condition condition);

    Calls m_Calls;
    // The call that a running Update visits next.
    Calls::iterator m_Next = m_Calls.end();
    int32_t m_Pass = 0;
    // The repeating call that runs now: cancelled by its own callback, it must keep its user data until that
    // returns.
    const DelayedCall* m_Running = nullptr;
    bool m_WasRunningCancelled = false;
};

DelayedCallManager& GetDelayedCallManager();
