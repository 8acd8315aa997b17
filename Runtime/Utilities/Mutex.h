#pragma once

#include <mutex>

// A mutex that the thread which holds it may lock again; it must unlock as often.
class Mutex {
 public:
    void Lock() { m_Mutex.lock(); }
    void Unlock() { m_Mutex.unlock(); }

    // Holds the mutex to the end of a block.
    class AutoLock {
     public:
        explicit AutoLock(Mutex& mutex) : m_Lock(mutex.m_Mutex) {}

     private:
        std::lock_guard<std::recursive_mutex> m_Lock;
    };

 private:
    std::recursive_mutex m_Mutex;
};
