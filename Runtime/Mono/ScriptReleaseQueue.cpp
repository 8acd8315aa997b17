#include "Runtime/Mono/ScriptReleaseQueue.h"

#include <mutex>
#include <vector>

namespace {
struct Release {
    void (*release)(void*);
    void* object;
};

struct Queue {
    std::mutex mutex;
    std::vector<Release> releases;
};
}  // namespace

// Never destroyed: a finaliser may still run while the process ends.
static Queue& GetQueue() {
    static Queue& queue = *new Queue;
    return queue;
}

void ReleaseOnMainThread(void (*release)(void*), void* object) {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    queue.releases.push_back({release, object});
}

void RunQueuedScriptReleases() {
    Queue& queue = GetQueue();
    std::vector<Release> releases;
    {
        const std::lock_guard lock(queue.mutex);
        releases.swap(queue.releases);
    }
    for (const Release& entry : releases) entry.release(entry.object);
}
