#include "Runtime/Utilities/ParallelFor.h"

#include <algorithm>
#include <atomic>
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
        std::unique_lock lock(m_Mutex);
        ORVEL_ASSERT(m_WorkingCount == 0);
        m_Work = &work;
        m_Count = count;
        m_Next = 0;
        TakePart(lock);
        m_Finished.wait(lock, [&] { return m_WorkingCount == 0; });
    }

 private:
    static constexpr unsigned kMostThreads = 4;
    // What the threads divide all calls into, if there are more.
    static constexpr size_t kShares = 64;

    static void* Help(void* helpers) {
        auto& self = *static_cast<Helpers*>(helpers);
        for (std::unique_lock lock(self.m_Mutex);;) {
            self.m_Started.wait(lock, [&] { return self.m_Next < self.m_Count; });
            self.TakePart(lock);
        }
    }

    void TakePart(std::unique_lock<std::mutex>& lock) {
        ++m_WorkingCount;
        lock.unlock();
        // Each thread wakes the next one, which takes some time.
        m_Started.notify_one();
        // Of many short calls, a thread makes several at a time, or it would often wait for the others here.
        const size_t share = m_Count / kShares + 1;
        for (size_t begin = m_Next.fetch_add(share); begin < m_Count; begin = m_Next.fetch_add(share))
            for (size_t i = begin; i < std::min(begin + share, m_Count); ++i) (*m_Work)(i);
        lock.lock();
        if (--m_WorkingCount == 0) m_Finished.notify_one();
    }

    std::vector<Thread> m_Threads;
    std::mutex m_Mutex;
    std::condition_variable m_Started, m_Finished;
    int m_WorkingCount = 0;
    // These change only while no thread is working.
    const Work* m_Work = nullptr;
    size_t m_Count = 0;
    std::atomic<size_t> m_Next = 0;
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
