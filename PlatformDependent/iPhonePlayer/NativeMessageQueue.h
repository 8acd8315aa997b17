#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <variant>
#include <vector>

#include "Runtime/Utilities/Mutex.h"

// A message's argument: nothing, a number, a string, or a list of these.
struct MessageArgument {
    std::variant<std::monostate, int32_t, float, std::string, std::vector<MessageArgument>> value;
};

// A method call on all scripts of a game object.
struct QueuedMessage {
    std::string objectName;  // or its path
    std::string methodName;
    MessageArgument argument;
};

// Accepts messages for scripts from any thread, and delivers them on the main thread once per frame.
class NativeMessageQueue {
 public:
    void Post(QueuedMessage message);
    // Also delivers the messages that are posted while it runs.
    void Drain();

 private:
    Mutex m_Mutex;
    std::deque<QueuedMessage> m_Messages;
};

NativeMessageQueue& GetNativeMessageQueue();
