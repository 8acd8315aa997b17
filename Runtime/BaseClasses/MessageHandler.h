#pragma once

#include <map>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/Object.h"

using MessageHandlerFunction = void (*)(Object& receiver, int32_t messageID, const MessageData& data);
using CanHandleFunction = bool (*)(Object& receiver, int32_t messageID, const MessageData& data);

// The message handlers of one class. Both vectors are indexed by message ID.
struct ClassMessageHandlers {
    std::vector<MessageHandlerFunction> handlers;
    std::vector<MessageTypeTag> parameterTypes;
    // For the messages that the class has no handler of its own for.
    MessageHandlerFunction genericDispatcher = nullptr;
    CanHandleFunction genericCanHandle = nullptr;
};

// Maps classes and messages to handlers. IDs are assigned at start-up; then the classes' initialise functions
// register their handlers, and BuildMessageHandlerTables makes the tables final.
class MessageHandler {
 public:
    void AssignMessageIDs();
    void BuildSupportTable(const std::vector<ClassMessageHandlers>& classes);

    bool ClassHandlesMessage(ClassID classID, int32_t messageID) const {
        const uint32_t classIndex = static_cast<uint32_t>(classID);
        return classIndex < m_Classes.size() && static_cast<uint32_t>(messageID) < m_Messages.size() &&
               m_SupportBits[static_cast<uint32_t>(messageID) * m_Classes.size() + classIndex];
    }
    // Whether this particular receiver handles the message; a script's class may or may not have the method.
    bool CanReceiverHandle(Object& receiver, ClassID classID, int32_t messageID) const;
    // The class must handle the message.
    void InvokeHandler(Object& receiver, ClassID classID, int32_t messageID, const MessageData& data) const;

    int32_t GetMessageCount() const { return static_cast<int32_t>(m_Messages.size()); }
    const MessageIdentifier& GetMessageIdentifier(int32_t messageID) const {
        return m_Messages[static_cast<size_t>(messageID)];
    }
    MessageTypeTag GetMessageParameterType(int32_t messageID) const {
        return GetMessageIdentifier(messageID).parameterType;
    }
    const char* GetMessageName(int32_t messageID) const { return GetMessageIdentifier(messageID).name; }
    // Returns -1 for an unknown name.
    int32_t MessageNameToID(const std::string& name) const;

 private:
    MessageHandlerFunction FindHandler(ClassID classID, int32_t messageID) const;
    bool DecideSupport(ClassID classID, int32_t messageID) const;

    std::vector<bool> m_SupportBits;
    std::vector<ClassMessageHandlers> m_Classes;
    std::vector<MessageIdentifier> m_Messages;
    std::map<std::string, int32_t> m_NameToID;
};

MessageHandler& GetMessageHandler();

// Collects the ordinary messages, or the notifications, by name. Contradictory declarations are reported.
void GetSortedMessageIdentifiers(std::map<std::string, MessageIdentifier>& sorted, bool notifications);

// Start-up, in this order: IDs, the classes' own registrations, tables.
void InitializeMessageHandler();
void AddClassMessageHandler(ClassID classID, const MessageIdentifier& message, MessageHandlerFunction handler,
                            MessageTypeTag parameterType);
void SetClassGenericMessageHandlers(ClassID classID, MessageHandlerFunction dispatcher,
                                    CanHandleFunction canHandle);
void BuildMessageHandlerTables();

namespace MessageDetail {
template <class>
struct HandlerMethod;
template <class Receiver>
struct HandlerMethod<void (Receiver::*)()> {
    using Class = Receiver;
    static MessageTypeTag GetParameterType() { return nullptr; }
    template <auto method>
    static void Call(Object& receiver, int32_t, const MessageData&) {
        (static_cast<Receiver&>(receiver).*method)();
    }
};
template <class Receiver, class Argument>
struct HandlerMethod<void (Receiver::*)(Argument)> {
    using Class = Receiver;
    static MessageTypeTag GetParameterType() { return GetMessageTypeTag<Argument>(); }
    template <auto method>
    static void Call(Object& receiver, int32_t, const MessageData& data) {
        (static_cast<Receiver&>(receiver).*method)(data.Get<Argument>());
    }
};
}  // namespace MessageDetail

// Registers a method without parameter, or with the message's one, as the handler of T's class:
// AddMessageHandler<Camera, &Camera::OnTransformChanged>(kOnTransformChanged).
template <class T, auto method>
void AddMessageHandler(const MessageIdentifier& message) {
    using Method = MessageDetail::HandlerMethod<decltype(method)>;
    AddClassMessageHandler(T::kClassID, message, &Method::template Call<method>, Method::GetParameterType());
}

// Does nothing if the receiver's class does not handle the message.
void SendMessageToObject(Object& receiver, const MessageIdentifier& message, const MessageData& data);
