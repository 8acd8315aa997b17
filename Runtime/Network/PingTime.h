#pragma once

#include <atomic>
#include <cstdint>
#include <string>

// The round-trip time to a host, written by the ping thread and polled by scripts.
class PingTime {
 public:
    explicit PingTime(const std::string& address) : m_Address(address) {}

    const std::string& GetAddress() const { return m_Address; }
    bool IsDone() const { return m_IsDone; }
    void SetDone(bool isDone) { m_IsDone = isDone; }
    // In milliseconds; -1 without an answer.
    int32_t GetTime() const { return m_Time; }
    void SetTime(int32_t time) { m_Time = time; }

 private:
    const std::string m_Address;
    std::atomic<int32_t> m_Time = -1;
    std::atomic<bool> m_IsDone = false;
};
