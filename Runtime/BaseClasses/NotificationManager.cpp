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
    registrations.emplace(GetSenderKey(sender), Registration{receiver.GetInstanceID(), callback});
}

void NotificationManager::PostNotification(const MessageIdentifier& notification, Object* sender) {
    Registrations& registrations = m_Registrations.at(static_cast<size_t>(notification.messageID));
    const auto [first, last] = registrations.equal_range(GetSenderKey(sender));
    for (auto registration = first; registration != last;) {
        if (Object* receiver = InstanceIDToObject(registration->second.receiver)) {
            registration->second.callback(sender, *receiver);
            return;
        }
        // The receiver has gone without a word.
        registration = registrations.erase(registration);
    }
}

bool NotificationManager::RemoveNotification(const MessageIdentifier& notification, const Object& receiver) {
    Registrations& registrations = m_Registrations.at(static_cast<size_t>(notification.messageID));
    return std::erase_if(registrations, [&](const auto& entry) {
               return entry.second.receiver == receiver.GetInstanceID();
           }) > 0;
}
