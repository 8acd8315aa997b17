#include "Runtime/BaseClasses/GameObject.h"

#include <algorithm>

#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

const MessageIdentifier kOnLayersChanged("OnLayersChanged", kEngineMessage);
const MessageIdentifier kOnDidAddComponent("OnDidAddComponent", kEngineMessage,
                                           GetMessageTypeTag<Component*>());
static const MessageIdentifier kOnDidRemoveComponent("OnDidRemoveComponent", kEngineMessage,
                                                     GetMessageTypeTag<Component*>());

namespace Orvel {

IMPLEMENT_ENGINE_CLASS(GameObject)

ActiveGameObjectLists& GetActiveGameObjectLists() {
    static ActiveGameObjectLists lists;
    return lists;
}

GameObject* FindGameObjectWithTag(uint16_t tag) {
    for (GameObject& gameObject : GetActiveGameObjectLists().tagged)
        if (gameObject.GetTag() == tag) return &gameObject;
    return nullptr;
}

GameObject::GameObject(ObjectCreationMode mode) : EditorExtension(mode), m_ActiveNode(this) {
    UpdateActiveListMembership();
}

GameObject::~GameObject() {
    m_ActiveNode.Unlink();
    if (!IsPersistent()) {
        DestroyComponents();
        return;
    }
    for (const ComponentEntry& entry : m_Component)
        if (Component* component = entry.component.ResolveIfLoaded()) component->ForgetGameObjectAddress();
}

void GameObject::DestroyComponents() {
    const bool wasActive = m_IsActive;
    m_IsBeingDestroyed = true;
    m_IsActive = false;
    while (!m_Component.empty()) {
        Component* component = m_Component.back().component.Resolve();
        if (component && wasActive) component->OnGameObjectDeactivated(kDeactivate);
        if (component) component->AttachToGameObject(nullptr);
        m_Component.pop_back();
        DestroyObjectNow(component);
    }
}

void GameObject::ApplyDefaults() {
    m_Tag = 0;
    m_Layer = GetDefaultLayer();
    UpdateActiveListMembership();
}

void GameObject::OnDataReady(DataReadyMode mode) {
    (void)mode;
    if (m_Layer >= kLayerCount) {
        ReportError("The layer of the game object " + m_Name + " is out of range: " + std::to_string(m_Layer),
                    this);
        m_Layer = GetDefaultLayer();
    }
    RefreshEventInterestMask();
    UpdateActiveListMembership();
}

void GameObject::CheckConsistency() {
    const auto isMissing = [this](const ComponentEntry& entry) {
        if (IsInstanceIDAvailable(entry.component.GetInstanceID())) return false;
        ReportError("Component could not be loaded. Cleaning up!", this);
        return true;
    };
    std::erase_if(m_Component, isMissing);

    // Loading a component may load others, which look at this list.
    for (size_t i = 0; i < m_Component.size(); ++i) m_Component[i].component.Resolve();

    const auto isForeign = [this](const ComponentEntry& entry) {
        Component* component = entry.component.Resolve();
        if (component && component->GetGameObject() == this) return false;
        const std::string className = component ? component->GetClassName() : ClassIDToName(entry.classID);
        ReportError("Failed to load component (" + className + ")! Removing it!", this);
        if (component) component->SetHideFlags(kHideFlagsEngineOwned);
        return true;
    };
    std::erase_if(m_Component, isForeign);
    RefreshEventInterestMask();
}

void GameObject::SetName(const std::string& name) {
    m_Name = name;
    MarkChanged();
}

void GameObject::ClearHideFlagsAndLinks() {
    Super::ClearHideFlagsAndLinks();
    m_Component.clear();
}

void GameObject::SetHideFlags(uint32_t flags) {
    Super::SetHideFlags(flags);
    for (const ComponentEntry& entry : m_Component)
        if (Component* component = entry.component.Resolve()) component->SetHideFlags(flags);
}

void GameObject::AttachComponent(Component& component) {
    m_Component.push_back({component.GetClassID(), &component});
    component.AttachToGameObject(this);
    if (m_IsActive) {
        component.OnGameObjectActivated();
    } else {
        component.OnDataReady(kDataReadyAtRunTime);
    }
    component.SetHideFlags(GetHideFlags());
    component.MarkChanged();
    MarkChanged();
    if (DispatchMessage(kOnDidAddComponent, &component)) RefreshEventInterestMask();
}

void GameObject::DetachComponent(Component& component) {
    if (!DispatchMessage(kOnDidRemoveComponent, &component)) return;
    const int32_t index = GetComponentIndex(&component);
    if (index != -1) RemoveComponentAtIndex(index);
}

void GameObject::RemoveComponentAtIndex(int32_t index) {
    Component* component = GetComponentAtIndex(index);
    if (component && m_IsActive) component->OnGameObjectDeactivated(kDeactivate);
    m_Component.erase(m_Component.begin() + index);
    if (component) {
        component->AttachToGameObject(nullptr);
        component->MarkChanged();
    }
    MarkChanged();
    RefreshEventInterestMask();
}

void GameObject::ForgetComponent(const Component& component) {
    const auto isComponent = [&](const ComponentEntry& entry) {
        return entry.component.GetInstanceID() == component.GetInstanceID();
    };
    if (!component.IsPersistent()) {
        std::erase_if(m_Component, isComponent);
        return;
    }
    const auto entry = std::find_if(m_Component.begin(), m_Component.end(), isComponent);
    if (entry != m_Component.end()) entry->component.ForgetAddress();
}

int32_t GameObject::GetComponentIndex(const Component* component) const {
    for (int32_t i = 0; i < GetComponentCount(); ++i)
        if (GetComponentAtIndex(i) == component) return i;
    return -1;
}

Component* GameObject::FindComponentByClassID(ClassID classID) const {
    for (const ComponentEntry& entry : m_Component)
        if (IsDerivedFrom(entry.classID, classID)) return entry.component.Resolve();
    return nullptr;
}

int32_t GameObject::CountDerivedComponents(ClassID classID) const {
    return static_cast<int32_t>(std::count_if(
        m_Component.begin(), m_Component.end(),
        [classID](const ComponentEntry& entry) { return IsDerivedFrom(entry.classID, classID); }));
}

void GameObject::BecomeActive() {
    if (m_IsActive) return;
    m_IsActive = true;
    // A component may add or remove others when it is activated, or destroy the game object.
    const InstanceID ownID = GetInstanceID();
    for (int32_t i = 0; i < GetComponentCount(); ++i) {
        Component* component = GetComponentAtIndex(i);
        if (!component) continue;
        component->AttachToGameObject(this);
        component->OnGameObjectActivated();
        if (InstanceIDToObject(ownID) != this) return;
    }
    UpdateActiveListMembership();
    MarkChanged();
}

void GameObject::BecomeInactive(DeactivationMode mode) {
    if (!m_IsActive) return;
    m_IsActive = false;
    const InstanceID ownID = GetInstanceID();
    for (int32_t i = 0; i < GetComponentCount(); ++i) {
        Component* component = GetComponentAtIndex(i);
        if (!component) continue;
        component->OnGameObjectDeactivated(mode);
        if (InstanceIDToObject(ownID) != this) return;
        if (i < GetComponentCount() && GetComponentAtIndex(i) == component)
            component->AttachToGameObject(this);
    }
    m_ActiveNode.Unlink();
    MarkChanged();
}

void GameObject::ClearActiveFlag() {
    m_IsActive = false;
    UpdateActiveListMembership();
}

void GameObject::UpdateActiveListMembership() {
    m_ActiveNode.Unlink();
    if (!m_IsActive) return;
    ActiveGameObjectLists& lists = GetActiveGameObjectLists();
    (m_Tag != 0 ? lists.tagged : lists.untagged).Append(m_ActiveNode);
}

void GameObject::SetTag(uint16_t tag) {
    m_Tag = tag;
    UpdateActiveListMembership();
    MarkChanged();
    DispatchMessage(kOnLayersChanged, {});
}

void GameObject::SetLayer(uint32_t layer) {
    if (layer >= kLayerCount) {
        ReportError("A game object can only be in one layer. The layer needs to be in the range [0...32]");
        return;
    }
    m_Layer = layer;
    MarkChanged();
    DispatchMessage(kOnLayersChanged, {});
}

int32_t GameObject::CollectEventInterests() {
    m_EventInterestMask = 0;
    for (int32_t i = 0; i < GetComponentCount(); ++i)
        if (Component* component = GetComponentAtIndex(i))
            m_EventInterestMask |= component->GetEventInterestMask();
    return m_EventInterestMask;
}

void GameObject::RefreshEventInterestMask() {
    const int32_t oldMask = m_EventInterestMask;
    m_EventInterestMask = kMaskUnknown;
    if (m_IsBeingDestroyed || !m_IsActive) return;
    const int32_t mask = GetEventInterestMask();
    if (mask == oldMask) return;
    for (int32_t i = 0; i < GetComponentCount(); ++i)
        if (Component* component = GetComponentAtIndex(i)) component->OnEventInterestChanged(mask);
}

bool GameObject::DispatchMessage(const MessageIdentifier& message, const MessageData& data) {
    const MessageHandler& messages = GetMessageHandler();
    const InstanceID ownID = GetInstanceID();
    for (int32_t i = 0; i < GetComponentCount(); ++i) {
        const ClassID classID = GetComponentClassIDAtIndex(i);
        if (!messages.ClassHandlesMessage(classID, message.messageID)) continue;
        Component* component = GetComponentAtIndex(i);
        if (!component) continue;
        messages.InvokeHandler(*component, classID, message.messageID, data);
        if (InstanceIDToObject(ownID) != this) return false;
    }
    return true;
}

bool GameObject::AnyComponentHandles(const MessageIdentifier& message) const {
    const MessageHandler& messages = GetMessageHandler();
    for (int32_t i = 0; i < GetComponentCount(); ++i) {
        const ClassID classID = GetComponentClassIDAtIndex(i);
        if (!messages.ClassHandlesMessage(classID, message.messageID)) continue;
        Component* component = GetComponentAtIndex(i);
        if (component && messages.CanReceiverHandle(*component, classID, message.messageID)) return true;
    }
    return false;
}

template <class Context>
void GameObject::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Component, "m_Component", kMetaOwningLink);
    transfer.Transfer(m_Layer, "m_Layer");
    transfer.Transfer(m_Name, "m_Name");
    transfer.Transfer(m_Tag, "m_Tag");
    // Stored as a byte, not as a bool.
    transfer.TransferAs("UInt8", m_IsActive, "m_IsActive", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(GameObject)

}  // namespace Orvel
