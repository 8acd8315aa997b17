#pragma once

#include "Runtime/BaseClasses/EditorExtension.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/PPtr.h"

struct MessageData;

// Posted to the notification manager by a component that is being destroyed.
extern const MessageIdentifier kOnDestroyedComponent;

// The events of its game object that a component wants to hear of.
enum EventInterest : int32_t {
    kInterestCollisionStay = 1,
    kInterestCollisionEnterExit = 2,
    kInterestTransformChanged = 8,
    kInterestWillRender = 0x10,
};

// How a game object is deactivated: for good, or while a level load keeps it.
enum DeactivationMode { kDeactivate = 0, kDeactivateForLevelLoad = 1 };

namespace Orvel {
class GameObject;

// What a game object is made of. It belongs to one game object at most, and knows it.
class Component : public EditorExtension {
    ENGINE_CLASS(Component, EditorExtension, 2)
    ENGINE_FIELDS

    using EditorExtension::EditorExtension;
    void Withdraw() override;

    // The game object's name, or the class's where there is none.
    const std::string& GetName() const override;
    void SetName(const std::string& name) override;
    void CheckConsistency() override;
    void ClearHideFlagsAndLinks() override;

    virtual int32_t GetEventInterestMask() { return 0; }
    virtual void OnEventInterestChanged(int32_t mask) { (void)mask; }
    virtual void OnGameObjectActivated() {}
    virtual void OnGameObjectDeactivated(int32_t mode) { (void)mode; }
    virtual void AttachToGameObject(GameObject* gameObject);

    // A destroyed component keeps its game object, and through it its siblings.
    GameObject* GetGameObject() const;
    // For a game object that leaves memory while its file still has it.
    void ForgetGameObjectAddress();
    // False for a component that is dying or destroyed, whatever its game object does.
    bool IsGameObjectActive() const;

    // To all components of the game object, this one included. A destroyed component sends nothing.
    void DispatchMessageToGameObject(const MessageIdentifier& message, const MessageData& data);

 private:
    ObjectRef<GameObject> m_GameObject;
};

}  // namespace Orvel

using Orvel::Component;
using Orvel::GameObject;
