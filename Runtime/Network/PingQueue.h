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
    // Starts the next ping when the thread is idle; called once a frame.
    void Update();
    // Pings that are still waiting never become done.
    void Cancel();

 private:
    static void* PingThread(void* queue);

    Thread m_Thread;
    // Only the thread uses this while it runs.
    std::shared_ptr<PingTime> m_Current;
    std::deque<std::shared_ptr<PingTime>> m_Waiting;
};
