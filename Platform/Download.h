#pragma once

#include <atomic>
#include <future>
#include <optional>
#include <string>

namespace Platform {

// Fetches an http or https URL on a thread of its own. Destroying the download cancels it.
class Download {
 public:
    struct Result {
        std::string body;   // truncated after a megabyte
        std::string error;  // empty on success
    };

    explicit Download(const std::string& url);
    ~Download() { m_Cancelled = true; }

    // Returns the result once; nothing while the download is in progress, unless told to wait for it.
    std::optional<Result> TakeResult(bool wait);

 private:
    std::atomic<bool> m_Cancelled = false;
    std::future<Result> m_Result;  // last, because its destructor waits for the thread
};

}  // namespace Platform
