#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <variant>
#include <vector>

#include "Runtime/Utilities/Mutex.h"

// What travels with a queued message: nothing, a number, a text, or a list of these.
struct MessageArgument {
    std::variant<std::monostate, int32_t, float, std::string, std::vector<MessageArgument>> value;
};

// A call of a method on all scripts of a game object.
struct QueuedMessage {
    std::string objectName;  // or its path
    std::string methodName;
    MessageArgument argument;
};

// Takes messages to scripts from native code on any thread, and delivers them on the main thread once a
// frame.
class NativeMessageQueue {
 public:
    void Post(QueuedMessage message);
    // Also what is posted meanwhile.
    void Drain();

 private:
    Mutex m_Mutex;
    std::deque<QueuedMessage> m_Messages;
};

NativeMessageQueue& GetNativeMessageQueue();
