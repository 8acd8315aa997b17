#include "Runtime/BaseClasses/Message.h"

const char kManagedObjectTag[] = "MonoObjectPtr";

std::vector<MessageIdentifier*>& GetMessageIdentifierList() {
    static std::vector<MessageIdentifier*> identifiers;
    return identifiers;
}

MessageIdentifier::MessageIdentifier(const char* name, MessageOptions options, MessageTypeTag parameterType,
                                     const char* scriptParameterClass)
    : name(name), parameterType(parameterType), scriptParameterClass(scriptParameterClass), options(options) {
    GetMessageIdentifierList().push_back(this);
}
