#pragma once

#include <cstdint>
#include <string>

#include "Runtime/Utilities/Mutex.h"

// The round-trip time to a host, written by the ping thread and polled by scripts.
class PingTime {
 public:
    explicit PingTime(const std::string& address) : m_Address(address) {}

    std::string GetAddress() const;
    bool IsDone() const;
    void SetDone(bool isDone);
    // In milliseconds; -1 without an answer.
    int32_t GetTime() const;
    void SetTime(int32_t time);

 private:
    mutable Mutex m_Mutex;
    std::string m_Address;
    int32_t m_Time = -1;
    bool m_IsDone = false;
};
