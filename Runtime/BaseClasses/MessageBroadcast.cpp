#include "Runtime/BaseClasses/MessageBroadcast.h"

#include "Runtime/BaseClasses/GameObject.h"

void SendMessageToAllGameObjects(const MessageIdentifier& message, const MessageData& data) {
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    for (Object* object : gameObjects) {
        GameObject& gameObject = static_cast<GameObject&>(*object);
        if (gameObject.IsActive()) gameObject.DispatchMessage(message, data);
    }
}
