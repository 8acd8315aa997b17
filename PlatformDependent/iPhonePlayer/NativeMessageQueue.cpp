#include "PlatformDependent/iPhonePlayer/NativeMessageQueue.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/ScriptBoxing.h"
#include "Runtime/Mono/ScriptMessages.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Utilities/Report.h"

NativeMessageQueue& GetNativeMessageQueue() {
    static NativeMessageQueue queue;
    return queue;
}

void NativeMessageQueue::Post(QueuedMessage message) {
    const Mutex::AutoLock lock(m_Mutex);
    m_Messages.push_back(std::move(message));
}

static MonoObject* ArgumentToScriptValue(const MessageArgument& argument);

namespace {

struct ScriptValueOf {
    MonoObject* operator()(std::monostate) const { return nullptr; }
    MonoObject* operator()(int32_t value) const { return BoxScriptInteger(value); }
    MonoObject* operator()(float value) const { return BoxScriptFloat(value); }
    MonoObject* operator()(const std::string& text) const {
        return reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text));
    }
    MonoObject* operator()(const std::vector<MessageArgument>& elements) const {
        MonoArray* array = CreateScriptObjectArray(elements.size());
        for (size_t i = 0; i < elements.size(); ++i)
            SetScriptArrayElement(array, i, ArgumentToScriptValue(elements[i]));
        return reinterpret_cast<MonoObject*>(array);
    }
};

}  // namespace

static MonoObject* ArgumentToScriptValue(const MessageArgument& argument) {
    return std::visit(ScriptValueOf(), argument.value);
}

static void Deliver(const QueuedMessage& message) {
    const Transform* transform = FindActiveTransformByPath(message.objectName);
    if (!transform) {
        PrintConsole("SendMessage: object %s not found!\n", message.objectName.c_str());
        return;
    }
    const bool wasReceived = SendScriptMessageToGameObject(*transform->GetGameObject(), message.methodName,
                                                           ArgumentToScriptValue(message.argument));
    if (!wasReceived) {
        PrintConsole("SendMessage: object %s does not have receiver for function %s!\n",
                     message.objectName.c_str(), message.methodName.c_str());
    }
}

void NativeMessageQueue::Drain() {
    const Mutex::AutoLock lock(m_Mutex);
    while (!m_Messages.empty()) {
        // Dequeued before delivery, because the receiver may post another message.
        const QueuedMessage message = std::move(m_Messages.front());
        m_Messages.pop_front();
        Deliver(message);
    }
}
