#include "Runtime/Utilities/Thread.h"

#include <cerrno>
#include <cmath>
#include <cstring>
#include <ctime>
#include <string>

#include "Runtime/Utilities/Report.h"

Thread::~Thread() {
    if (IsRunning()) {
        PrintConsole("***Thread was not cleaned up!***\n");
        pthread_detach(m_Handle);
    } else {
        Join();
    }
}

void Thread::Run(EntryFunction entry, void* userData) {
    WaitForExit();
    m_State->entry = entry;
    m_State->userData = userData;
    m_State->isQuitRequested = false;
    m_State->isRunning = true;

    auto* state = new std::shared_ptr<State>(m_State);
    const int error = pthread_create(&m_Handle, nullptr, &Thread::Main, state);
    m_MustJoin = error == 0;
    if (error != 0) {
        delete state;
        m_State->isRunning = false;
        ReportError(std::string("Error creating thread: ") + std::strerror(error));
    }
}

void* Thread::Main(void* argument) {
    const std::unique_ptr<std::shared_ptr<State>> state(static_cast<std::shared_ptr<State>*>(argument));
    void* result = (*state)->entry((*state)->userData);
    (*state)->isRunning = false;
    return result;
}

void Thread::WaitForExit() {
    m_State->isQuitRequested = true;
    Join();
    if (IsRunning()) ReportError("Thread shouldn't be running anymore");
    m_State->isRunning = false;
}

void Thread::Join() {
    if (m_MustJoin && pthread_join(m_Handle, nullptr) != 0) ReportError("Error joining threads");
    m_MustJoin = false;
}

void Thread::Sleep(double seconds) {
    const double wholeSeconds = std::floor(seconds);
    timespec left;
    left.tv_sec = static_cast<time_t>(wholeSeconds);
    left.tv_nsec = static_cast<long>((seconds - wholeSeconds) * 1000000) * 1000;
    while (nanosleep(&left, &left) != 0 && errno == EINTR) {
    }
}
