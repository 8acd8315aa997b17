#include "Runtime/Network/PingQueue.h"

#include "Runtime/Network/NetworkUtility.h"
#include "Runtime/Utilities/Report.h"

void PingQueue::Start(std::shared_ptr<PingTime> ping) {
    m_Waiting.push_back(std::move(ping));
    Update();
}

void PingQueue::Update() {
    if (m_Waiting.empty() || m_Thread.IsRunning()) return;
    m_Current = std::move(m_Waiting.front());
    m_Waiting.pop_front();
    if (m_Current->GetAddress().empty()) {
        ReportError("No IP present in PingTime structure.");
    } else {
        m_Thread.Run(&PingThread, this);
    }
}

void PingQueue::Cancel() {
    m_Waiting.clear();
    m_Thread.WaitForExit();
    m_Current = nullptr;
}

void* PingQueue::PingThread(void* queue) {
    PingQueue& self = *static_cast<PingQueue*>(queue);
    MeasurePing(*self.m_Current, self.m_Thread);
    return nullptr;
}
