#include "Runtime/BaseClasses/NotificationManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageHandler.h"

IMPLEMENT_ENGINE_CLASS(NotificationManager)

NotificationManager* GetNotificationManager() {
    return static_cast<NotificationManager*>(PeekManagerBySlot(kNotificationManagerSlot));
}

void PostNotification(Object& sender, const MessageIdentifier& notification) {
    if (NotificationManager* manager = GetNotificationManager())
        manager->PostNotification(notification, &sender);
}

// Notifications are numbered in the order of their names, like the ordinary messages.
NotificationManager::NotificationManager(ObjectCreationMode mode) : GlobalGameManager(mode) {
    std::map<std::string, MessageIdentifier> sorted;
    GetSortedMessageIdentifiers(sorted, true);
    m_Registrations.resize(sorted.size());
    int32_t number = 0;
    for (auto& [name, identifier] : sorted) identifier.messageID = number++;
    for (MessageIdentifier* identifier : GetMessageIdentifierList())
        if (identifier->IsNotification()) identifier->messageID = sorted.at(identifier->name).messageID;
}

static InstanceID GetSenderKey(const Object* sender) {
    return sender ? sender->GetInstanceID() : 0;
}

void NotificationManager::AddNotification(const MessageIdentifier& notification,
                                          NotificationCallback callback, Object& receiver,
                                          const Object* sender) {
    Registrations& registrations = m_Registrations.at(static_cast<size_t>(notification.messageID));
    registrations.bySender.emplace(GetSenderKey(sender), Registration{receiver.GetInstanceID(), callback});
    registrations.sendersByReceiver[receiver.GetInstanceID()].push_back(GetSenderKey(sender));
}

void NotificationManager::PostNotification(const MessageIdentifier& notification, Object* sender) {
    Registrations& registrations = m_Registrations.at(static_cast<size_t>(notification.messageID));
    for (;;) {
        const auto [first, last] = registrations.bySender.equal_range(GetSenderKey(sender));
        if (first == last) return;
        const Registration registration = first->second;
        if (Object* receiver = InstanceIDToObject(registration.receiver))
            return registration.callback(sender, *receiver);
        // The receiver was destroyed without unregistering.
        registrations.RemoveReceiver(registration.receiver);
    }
}

bool NotificationManager::RemoveNotification(const MessageIdentifier& notification, const Object& receiver) {
    Registrations& registrations = m_Registrations.at(static_cast<size_t>(notification.messageID));
    return registrations.RemoveReceiver(receiver.GetInstanceID());
}

bool NotificationManager::Registrations::RemoveReceiver(InstanceID receiver) {
    const auto senders = sendersByReceiver.extract(receiver);
    if (!senders) return false;
    for (const InstanceID sender : senders.mapped()) {
        auto [entry, last] = bySender.equal_range(sender);
        while (entry != last)
            entry = entry->second.receiver == receiver ? bySender.erase(entry) : std::next(entry);
    }
    return true;
}
