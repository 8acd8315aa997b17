#pragma once

#include "Runtime/BaseClasses/EditorExtension.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Utilities/EnumFlags.h"

struct MessageData;

// Posted to the notification manager by a component that is being destroyed.
extern const MessageIdentifier kOnDestroyedComponent;

// The events of its game object that a component wants to be notified of.
enum EventInterest : int32_t {
    kInterestCollisionStay = 1,
    kInterestCollisionEnterExit = 2,
    kInterestTransformChanged = 8,
    kInterestWillRender = 0x10,
};
template <>
constexpr bool kIsFlagEnum<EventInterest> = true;

// Why a game object is deactivated: normally, or to be kept through a level load.
enum DeactivationMode { kDeactivate = 0, kDeactivateForLevelLoad = 1 };

namespace Orvel {

// A part of a game object. It belongs to at most one.
class Component : public EditorExtension {
    ENGINE_CLASS(Component, EditorExtension, 2)
    ENGINE_FIELDS

    using EditorExtension::EditorExtension;
    void Withdraw() override;

    // Returns the game object's name, or the class name without a game object.
    const std::string& GetName() const override;
    void SetName(const std::string& name) override;
    void CheckConsistency() override;
    void ClearHideFlagsAndLinks() override;

    virtual EventInterest GetEventInterestMask() { return {}; }
    virtual void OnEventInterestChanged(EventInterest mask) { (void)mask; }
    virtual void OnGameObjectActivated() {}
    virtual void OnGameObjectDeactivated(DeactivationMode) {}
    virtual void AttachToGameObject(GameObject* gameObject);

    // A destroyed component keeps its game object, and through it its siblings.
    GameObject* GetGameObject() const;
    // Called when the game object is unloaded while its file still has it.
    void ForgetGameObjectAddress();
    // False for a component that is dying or destroyed, even if its game object is active.
    bool IsGameObjectActive() const;

    // Sends to all components of the game object, this one included. A destroyed component sends nothing.
    void DispatchMessageToGameObject(const MessageIdentifier& message, const MessageData& data);

 private:
    ObjectRef<GameObject> m_GameObject;
};

}  // namespace Orvel
