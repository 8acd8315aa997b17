#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

class Object;

// Names the type of a message's argument; tags are compared by address.
using MessageTypeTag = const char*;

template <class T>
MessageTypeTag GetMessageTypeTag() {
    return typeid(T).name();
}

// The tag of an argument that is a managed script object already.
extern const char kManagedObjectTag[];

enum MessageOptions {
    kEngineMessage = 0,
    // Scripts receive the message too.
    kScriptMessage = 1,
    // Delivered by the notification manager to registered receivers, never to components.
    kNotification = 2,
};

// Describes a message. It is a static object of the class that sends the message; identifiers of the same
// name get the same ID.
class MessageIdentifier {
 public:
    MessageIdentifier(const char* name, MessageOptions options, MessageTypeTag parameterType = nullptr,
                      const char* scriptParameterClass = nullptr);

    bool IsNotification() const { return options == kNotification; }
    bool IsForScripts() const { return options == kScriptMessage; }

    const char* name;
    MessageTypeTag parameterType;
    // The managed type that a script method must take for an integer argument, such as "NetworkPlayer".
    const char* scriptParameterClass;
    // -1 until start-up numbers the messages.
    mutable int32_t messageID = -1;
    MessageOptions options;
};

// All identifiers, in the order of their construction.
std::vector<MessageIdentifier*>& GetMessageIdentifierList();

// A message's argument: an integer, bool, float, enumerator or pointer, and the tag of its type.
struct MessageData {
    MessageTypeTag type = nullptr;
    uint64_t value = 0;

    MessageData() = default;
    template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_pointer_v<T>) MessageData(T argument)
        : type(GetMessageTypeTag<T>()) {
        static_assert(sizeof(T) <= sizeof value);
        std::memcpy(&value, &argument, sizeof argument);
    }
    static MessageData ForManagedObject(void* managedObject) {
        MessageData data(managedObject);
        data.type = kManagedObjectTag;
        return data;
    }

    template <class T>
    T Get() const {
        T argument;
        std::memcpy(&argument, &value, sizeof argument);
        return argument;
    }
};
