#include "Runtime/BaseClasses/Component.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/NotificationManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

const MessageIdentifier kOnDestroyedComponent("OnDestroyedComponent", kNotification);

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(Component)

void Component::Withdraw() {
    GameObject* gameObject = m_GameObject.ResolveIfLoaded();
    if (gameObject && IsPersistent()) {
        gameObject->ForgetComponentAddress(*this);
    } else if (gameObject) {
        gameObject->DetachComponent(*this);
    }
    PostNotification(*this, kOnDestroyedComponent);
    Super::Withdraw();
}

GameObject* Component::GetGameObject() const {
    return m_GameObject.Resolve();
}

void Component::ForgetGameObjectAddress() {
    m_GameObject.ForgetAddress();
}

void Component::AttachToGameObject(GameObject* gameObject) {
    m_GameObject = gameObject;
}

const std::string& Component::GetName() const {
    const GameObject* gameObject = GetGameObject();
    return gameObject ? gameObject->GetName() : GetClassName();
}

void Component::SetName(const std::string& name) {
    if (GameObject* gameObject = GetGameObject()) gameObject->SetName(name);
}

void Component::CheckConsistency() {
    // A damaged file may name a game object that does not list this component, and so would never clear the
    // link.
    const GameObject* gameObject = GetGameObject();
    if (!gameObject || gameObject->GetComponentIndex(this) != -1) return;
    ReportError("Component (" + GetClassName() + ") is not part of its game object! Detaching it!", this);
    m_GameObject = nullptr;
}

void Component::ClearHideFlagsAndLinks() {
    Super::ClearHideFlagsAndLinks();
    m_GameObject = nullptr;
}

bool Component::IsGameObjectActive() const {
    const GameObject* gameObject = GetGameObject();
    return gameObject && gameObject->IsActive() && !IsDyingOrDestroyed();
}

void Component::DispatchMessageToGameObject(const MessageIdentifier& message, const MessageData& data) {
    GameObject* gameObject = GetGameObject();
    if (gameObject && !IsDestroyed()) gameObject->DispatchMessage(message, data);
}

template <class Context>
void Component::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    if (!transfer.HasFlag(kTransferBindingTree))
        transfer.Transfer(m_GameObject, "m_GameObject", kMetaOwningLink);
}
IMPLEMENT_ENGINE_FIELDS(Component)

}  // namespace Orvel
