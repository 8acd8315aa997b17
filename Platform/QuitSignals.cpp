#include "Platform/QuitSignals.h"

#include <atomic>
#include <chrono>

namespace Platform {

using Clock = std::chrono::steady_clock;

// Supervisors such as timeout(1) signal the process and then its group. Signals this close together count as
// one, so that the game still saves.
static constexpr std::chrono::milliseconds kDuplicateInterval{100};
static constexpr Clock::time_point kNever = Clock::time_point::max();

static std::atomic<Clock::time_point> s_FirstSignalTime = kNever;
static_assert(decltype(s_FirstSignalTime)::is_always_lock_free, "a signal handler must not take a lock");

static void HandleSignal(int number) {
    const Clock::time_point now = Clock::now();
    Clock::time_point first = kNever;
    if (s_FirstSignalTime.compare_exchange_strong(first, now)) return;
    // A closing terminal sends SIGHUP more than once.
    if (number == SIGHUP || now - first < kDuplicateInterval) return;
    std::signal(number, SIG_DFL);
    std::raise(number);
}

QuitSignals::QuitSignals() {
    s_FirstSignalTime = kNever;
    struct sigaction action = {};
    action.sa_handler = HandleSignal;
    action.sa_flags = SA_RESTART;
    for (size_t i = 0; i < kSignals.size(); ++i) {
        sigaction(kSignals[i], nullptr, &m_PreviousActions[i]);
        if (m_PreviousActions[i].sa_handler != SIG_IGN) sigaction(kSignals[i], &action, nullptr);
    }
}

QuitSignals::~QuitSignals() {
    for (size_t i = 0; i < kSignals.size(); ++i) sigaction(kSignals[i], &m_PreviousActions[i], nullptr);
}

bool QuitSignals::WasReceived() const {
    return s_FirstSignalTime.load() != kNever;
}

}  // namespace Platform
