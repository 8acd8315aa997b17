#include "Runtime/Utilities/ParallelFor.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "Runtime/Utilities/Assert.h"
#include "Runtime/Utilities/Thread.h"

namespace {

using Work = std::function<void(size_t)>;

// Threads that sleep until there is work. One that wakes too late finds nothing left, and nobody waits for
// it.
class Helpers {
 public:
    Helpers() : m_Threads(std::clamp(std::thread::hardware_concurrency(), 1u, kMostThreads) - 1) {
        for (Thread& thread : m_Threads) thread.Run(&Helpers::Help, this);
    }

    void Share(size_t count, const Work& work) {
        {
            const std::lock_guard lock(m_Mutex);
            ORVEL_ASSERT(m_WorkingCount == 0);
            m_Work = &work;
            m_Count = count;
            m_Next = 0;
            ++m_WorkingCount;
        }
        TakePart();
        // A thread that has seen the last call left joins before it unlocks the mutex. It must not do so once
        // the next work is here.
        const std::lock_guard lock(m_Mutex);
        while (m_WorkingCount > 0) std::this_thread::yield();
    }

 private:
    static constexpr unsigned kMostThreads = 8;
    // What the threads divide all calls into, if there are more.
    static constexpr size_t kShares = 64;

    static void* Help(void* helpers) {
        Thread::SetName("ParallelFor");
        for (auto& self = *static_cast<Helpers*>(helpers);;) {
            self.AwaitWork();
            self.TakePart();
        }
    }

    void AwaitWork() {
        // A step of the physics shares work several times. A thread that slept in between would wake too late
        // for much of it.
        constexpr auto kTimeUntilSleep = std::chrono::microseconds(400);
        const auto end = std::chrono::steady_clock::now() + kTimeUntilSleep;
        while (m_Next >= m_Count && std::chrono::steady_clock::now() < end) std::this_thread::yield();
        std::unique_lock lock(m_Mutex);
        m_Started.wait(lock, [&] { return m_Next < m_Count; });
        ++m_WorkingCount;
    }

    void TakePart() {
        // Each thread wakes two more, which takes some time.
        for (int i = 0; i < 2; ++i) m_Started.notify_one();
        // Of many short calls, a thread makes several at a time, or it would often wait for the others here.
        const size_t count = m_Count, share = count / kShares + 1;
        for (size_t begin = m_Next.fetch_add(share); begin < count; begin = m_Next.fetch_add(share))
            for (size_t i = begin; i < std::min(begin + share, count); ++i) (*m_Work)(i);
        --m_WorkingCount;
    }

    std::vector<Thread> m_Threads;
    std::mutex m_Mutex;
    std::condition_variable m_Started;
    std::atomic<int> m_WorkingCount = 0;
    std::atomic<size_t> m_Next = 0;
    // These change only while no thread is working.
    const Work* m_Work = nullptr;
    std::atomic<size_t> m_Count = 0;
};

}  // namespace

void ParallelFor(size_t count, float sharedTime, const Work& work) noexcept {
    if (count < 2 || sharedTime < gShortestSharedTime) {
        for (size_t i = 0; i < count; ++i) work(i);
        return;
    }
    // Its threads run until the process ends.
    static Helpers& helpers = *new Helpers;
    helpers.Share(count, work);
}
