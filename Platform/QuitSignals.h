#pragma once

#include <array>
#include <csignal>

namespace Platform {

// Turns SIGINT, SIGTERM and SIGHUP into a request to quit, for as long as it exists. A frame that never
// returns cannot honour the request, so a further SIGINT or SIGTERM terminates the process at once. Signals
// that the process was started to ignore (by nohup, for example) stay ignored.
class QuitSignals {
 public:
    QuitSignals();
    ~QuitSignals();
    QuitSignals(const QuitSignals&) = delete;
    QuitSignals& operator=(const QuitSignals&) = delete;

    bool WasReceived() const;

 private:
    static constexpr std::array kSignals = {SIGINT, SIGTERM, SIGHUP};

    std::array<struct sigaction, kSignals.size()> m_PreviousActions;
};

}  // namespace Platform
