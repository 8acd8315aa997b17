#pragma once

#include <deque>
#include <memory>

#include "Runtime/Network/PingTime.h"
#include "Runtime/Utilities/Thread.h"

// Measures pings one after the other, on a thread of its own.
class PingQueue {
 public:
    ~PingQueue() { Cancel(); }

    void Start(std::shared_ptr<PingTime> ping);
    // Once a frame: goes on with the next.
    void Update();
    // Those that were not measured yet never are.
    void Cancel();

 private:
    static void* PingThread(void* queue);

    Thread m_Thread;
    // The thread's own while it runs.
    std::shared_ptr<PingTime> m_Current;
    std::deque<std::shared_ptr<PingTime>> m_Waiting;
};
