#include "Runtime/BaseClasses/MessageHandler.h"

#include <cstdio>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Utilities/Report.h"

MessageHandler& GetMessageHandler() {
    static MessageHandler handler;
    return handler;
}

// Filled by the classes' initialise functions, emptied by BuildMessageHandlerTables.
static std::vector<ClassMessageHandlers>& StartupClasses() {
    static std::vector<ClassMessageHandlers> classes;
    return classes;
}

static void ReportContradictions(const MessageIdentifier& first, const MessageIdentifier& later) {
    const std::string name = first.name;
    const std::string differentParameter =
        "There are conflicting definitions of the message: " + name +
        ". The parameter of one message has to be the same across all definitions of that message.";
    const auto sameText = [](const char* a, const char* b) {
        return a == b || (a && b && std::strcmp(a, b) == 0);
    };
    if (first.parameterType != later.parameterType) ReportError(differentParameter);
    if (!sameText(first.scriptParameterClass, later.scriptParameterClass)) ReportError(differentParameter);
    if (first.options != later.options) ReportError("There are conflicting options of the message: " + name);
}

void GetSortedMessageIdentifiers(std::map<std::string, MessageIdentifier>& sorted, bool notifications) {
    for (const MessageIdentifier* identifier : GetMessageIdentifierList()) {
        if (identifier->IsNotification() != notifications) continue;
        const auto [known, isNew] = sorted.emplace(identifier->name, *identifier);
        if (!isNew) ReportContradictions(known->second, *identifier);
    }
}

void InitializeMessageHandler() {
    GetMessageHandler().AssignMessageIDs();
}

void MessageHandler::AssignMessageIDs() {
    std::map<std::string, MessageIdentifier> sorted;
    GetSortedMessageIdentifiers(sorted, false);

    m_Messages.clear();
    m_NameToID.clear();
    for (auto& [name, identifier] : sorted) {
        identifier.messageID = GetMessageCount();
        m_NameToID[name] = identifier.messageID;
        m_Messages.push_back(identifier);
    }
    for (MessageIdentifier* identifier : GetMessageIdentifierList()) {
        const int32_t messageID = MessageNameToID(identifier->name);
        if (messageID != -1) identifier->messageID = messageID;
    }
}

int32_t MessageHandler::MessageNameToID(const std::string& name) const {
    const auto found = m_NameToID.find(name);
    return found == m_NameToID.end() ? -1 : found->second;
}

static ClassMessageHandlers& GetStartupClass(ClassID classID) {
    std::vector<ClassMessageHandlers>& classes = StartupClasses();
    if (static_cast<size_t>(classID) >= classes.size()) classes.resize(static_cast<size_t>(classID) + 1);
    return classes[static_cast<size_t>(classID)];
}

void AddClassMessageHandler(ClassID classID, const MessageIdentifier& message, MessageHandlerFunction handler,
                            MessageTypeTag parameterType) {
    ClassMessageHandlers& entry = GetStartupClass(classID);
    const size_t slot = static_cast<size_t>(message.messageID);
    if (slot >= entry.handlers.size()) {
        entry.handlers.resize(slot + 1);
        entry.parameterTypes.resize(slot + 1);
    }
    entry.handlers[slot] = handler;
    entry.parameterTypes[slot] = parameterType;
}

void SetClassGenericMessageHandlers(ClassID classID, MessageHandlerFunction dispatcher,
                                    CanHandleFunction canHandle) {
    GetStartupClass(classID).genericDispatcher = dispatcher;
    GetStartupClass(classID).genericCanHandle = canHandle;
}

// A class without a handler of its own inherits that of its nearest base.
static void InheritHandlers(ClassMessageHandlers& entry, const ClassMessageHandlers& base) {
    if (entry.handlers.size() < base.handlers.size()) {
        entry.handlers.resize(base.handlers.size());
        entry.parameterTypes.resize(base.handlers.size());
    }
    for (size_t messageID = 0; messageID < base.handlers.size(); ++messageID) {
        if (entry.handlers[messageID]) continue;
        entry.handlers[messageID] = base.handlers[messageID];
        entry.parameterTypes[messageID] = base.parameterTypes[messageID];
    }
    if (!entry.genericDispatcher) {
        entry.genericDispatcher = base.genericDispatcher;
        entry.genericCanHandle = base.genericCanHandle;
    }
}

void BuildMessageHandlerTables() {
    std::vector<ClassMessageHandlers>& startup = StartupClasses();
    startup.resize(static_cast<size_t>(GetClassCount()));
    std::vector<ClassMessageHandlers> complete = startup;
    for (ClassID classID = 0; classID < GetClassCount(); ++classID)
        for (ClassID base = GetSuperClassID(classID); base != 0; base = GetSuperClassID(base))
            InheritHandlers(complete[static_cast<size_t>(classID)], startup[static_cast<size_t>(base)]);
    GetMessageHandler().BuildSupportTable(complete);
    startup.clear();
}

void MessageHandler::BuildSupportTable(const std::vector<ClassMessageHandlers>& classes) {
    m_Classes = classes;
    m_SupportBits.assign(m_Classes.size() * m_Messages.size(), false);
    for (size_t messageID = 0; messageID < m_Messages.size(); ++messageID)
        for (size_t classID = 0; classID < m_Classes.size(); ++classID)
            m_SupportBits[messageID * m_Classes.size() + classID] =
                DecideSupport(static_cast<ClassID>(classID), static_cast<int32_t>(messageID));
}

MessageHandlerFunction MessageHandler::FindHandler(ClassID classID, int32_t messageID) const {
    const ClassMessageHandlers& entry = m_Classes[static_cast<size_t>(classID)];
    return static_cast<size_t>(messageID) < entry.handlers.size()
               ? entry.handlers[static_cast<size_t>(messageID)]
               : nullptr;
}

bool MessageHandler::DecideSupport(ClassID classID, int32_t messageID) const {
    const ClassMessageHandlers& entry = m_Classes[static_cast<size_t>(classID)];
    const MessageIdentifier& message = GetMessageIdentifier(messageID);
    if (!FindHandler(classID, messageID)) return entry.genericDispatcher && message.IsForScripts();

    const MessageTypeTag parameterType = entry.parameterTypes[static_cast<size_t>(messageID)];
    if (!parameterType || parameterType == message.parameterType) return true;
    char text[512];
    std::snprintf(text, sizeof text,
                  "The message: %s in the class with classID: %d uses a parameter type that is different "
                  "from the messages parameter type.",
                  message.name, classID);
    ReportError(text);
    return false;
}

bool MessageHandler::CanReceiverHandle(Object& receiver, ClassID classID, int32_t messageID) const {
    if (!ClassHandlesMessage(classID, messageID)) return false;
    if (FindHandler(classID, messageID)) return true;
    const CanHandleFunction canHandle = m_Classes[static_cast<size_t>(classID)].genericCanHandle;
    return canHandle && canHandle(receiver, messageID, {});
}

void MessageHandler::InvokeHandler(Object& receiver, ClassID classID, int32_t messageID,
                                   const MessageData& data) const {
    MessageHandlerFunction handler = FindHandler(classID, messageID);
    if (!handler) handler = m_Classes[static_cast<size_t>(classID)].genericDispatcher;
    handler(receiver, messageID, data);
}

void SendMessageToObject(Object& receiver, const MessageIdentifier& message, const MessageData& data) {
    const MessageHandler& messages = GetMessageHandler();
    const ClassID classID = receiver.GetClassID();
    if (!receiver.IsDestroyed() && messages.ClassHandlesMessage(classID, message.messageID))
        messages.InvokeHandler(receiver, classID, message.messageID, data);
}
