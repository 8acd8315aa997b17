#include "Runtime/Network/PingTime.h"

std::string PingTime::GetAddress() const {
    const Mutex::AutoLock lock(m_Mutex);
    return m_Address;
}

bool PingTime::IsDone() const {
    const Mutex::AutoLock lock(m_Mutex);
    return m_IsDone;
}

void PingTime::SetDone(bool isDone) {
    const Mutex::AutoLock lock(m_Mutex);
    m_IsDone = isDone;
}

int32_t PingTime::GetTime() const {
    const Mutex::AutoLock lock(m_Mutex);
    return m_Time;
}

void PingTime::SetTime(int32_t time) {
    const Mutex::AutoLock lock(m_Mutex);
    m_Time = time;
}
