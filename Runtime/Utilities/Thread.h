#pragma once

#include <pthread.h>

#include <atomic>
#include <memory>

// One thread at a time, which ends when its entry function returns. The entry function may poll
// IsQuitRequested to end early; nothing ends it from outside, where it might hold a lock.
class Thread {
 public:
    using EntryFunction = void* (*)(void* userData);

    Thread() = default;
    // A thread that is still running is reported and detached.
    ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    void Run(EntryFunction entry, void* userData);
    // Asks the thread to quit and waits until it has.
    void WaitForExit();

    bool IsRunning() const { return m_State->isRunning; }
    bool IsQuitRequested() const { return m_State->isQuitRequested; }

    static void Sleep(double seconds);
    // What debuggers call the calling thread: at most 15 characters.
    static void SetName(const char* name) { pthread_setname_np(pthread_self(), name); }

 private:
    // Shared with the running thread, which may outlive this object.
    struct State {
        EntryFunction entry = nullptr;
        void* userData = nullptr;
        std::atomic<bool> isRunning = false;
        std::atomic<bool> isQuitRequested = false;
    };

    static void* Main(void* state);
    void Join();

    std::shared_ptr<State> m_State = std::make_shared<State>();
    pthread_t m_Handle{};
    bool m_MustJoin = false;
};
