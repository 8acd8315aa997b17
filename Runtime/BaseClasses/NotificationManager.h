#pragma once

#include <map>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/Message.h"

// The sender is null for posts without one.
using NotificationCallback = void (*)(Object* sender, Object& receiver);

// Notifies objects of what happens to another: a receiver registers for a notification of one sender, which
// posts it.
class NotificationManager : public GlobalGameManager {
    ENGINE_CLASS(NotificationManager, GlobalGameManager, 52)

    explicit NotificationManager(ObjectCreationMode mode);

    // A null sender stands for posts without one.
    void AddNotification(const MessageIdentifier& notification, NotificationCallback callback,
                         Object& receiver, const Object* sender);
    // Calls the receiver that registered first, and only that one.
    void PostNotification(const MessageIdentifier& notification, Object* sender);
    // Unregisters the receiver from every sender. Returns whether it was registered with any.
    bool RemoveNotification(const MessageIdentifier& notification, const Object& receiver);

 private:
    struct Registration {
        InstanceID receiver;
        NotificationCallback callback;
    };
    struct Registrations {
        bool RemoveReceiver(InstanceID receiver);

        std::multimap<InstanceID, Registration> bySender;
        // Lets a receiver unregister without a search through all senders.
        std::map<InstanceID, std::vector<InstanceID>> sendersByReceiver;
    };

    // By notification number.
    std::vector<Registrations> m_Registrations;
};

NotificationManager* GetNotificationManager();

// Does nothing before start-up and after shutdown.
void PostNotification(Object& sender, const MessageIdentifier& notification);
