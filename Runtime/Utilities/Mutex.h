#pragma once

#include <mutex>

// A recursive mutex.
class Mutex {
 public:
    void Lock() { m_Mutex.lock(); }
    void Unlock() { m_Mutex.unlock(); }

    // Holds the mutex to the end of the scope.
    class AutoLock {
     public:
        explicit AutoLock(Mutex& mutex) : m_Lock(mutex.m_Mutex) {}

     private:
        std::lock_guard<std::recursive_mutex> m_Lock;
    };

 private:
    std::recursive_mutex m_Mutex;
};
