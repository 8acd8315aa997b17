#include "Runtime/BaseClasses/GameObject.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Assert.h"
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

GameObject::GameObject(ObjectCreationMode mode) : EditorExtension(mode), m_ActiveNode(this) {
    UpdateActiveListMembership();
}

void GameObject::Withdraw() {
    m_ActiveNode.Unlink();
    if (IsPersistent()) {
        for (const ComponentEntry& entry : m_Component)
            if (Component* component = entry.component.ResolveIfLoaded())
                component->ForgetGameObjectAddress();
    } else {
        DestroyComponents();
    }
    Super::Withdraw();
}

void GameObject::DestroyComponents() {
    const bool wasActive = std::exchange(m_IsActive, false);
    for (const ComponentEntry& entry : m_Component) entry.component.Resolve();
    std::vector<ComponentEntry> entries = m_Component;
    // From the last to the first, but the transform outlives the components that need it.
    for (const bool isTransform : {false, true}) {
        for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
            Component* component = entry->component;
            if (!component || (entry->classID == Transform::kClassID) != isTransform) continue;
            if (wasActive && !component->IsDestroyed()) component->OnGameObjectDeactivated(kDeactivate);
            const bool isDying = component->IsDyingOrDestroyed();
            DestroyObjectNow(component);
            // A transform whose own destruction has led here is still listed, and would be cloned with its
            // parent but without a game object. Any other would be sought in vain among all its siblings.
            if (isTransform && isDying) static_cast<Transform*>(component)->RemoveFromParent();
        }
    }
    // Each component has left the list, so that scripts could not find it. Functions that are still running
    // on the dead ones need their siblings back.
    m_Component = std::move(entries);
}

void GameObject::ApplyDefaults() {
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
    RemoveDamagedEntries();
    AddMissingTransform();
    RefreshEventInterestMask();
}

void GameObject::RemoveDamagedEntries() {
    std::erase_if(m_Component, [this](const ComponentEntry& entry) {
        if (IsInstanceIDAvailable(entry.component.GetInstanceID())) return false;
        ReportError("Component could not be loaded. Cleaning up!", this);
        return true;
    });

    for (int32_t i = 0; i < GetComponentCount();) {
        Component* component = GetComponentAtIndex(i);
        ClassID& classID = m_Component[static_cast<size_t>(i)].classID;
        if (!component || component->GetGameObject() != this) {
            const std::string& className = component ? component->GetClassName() : ClassIDToName(classID);
            ReportError("Failed to load component (" + className + ")! Removing it!", this);
            if (component) component->SetHideFlags(kHideFlagsEngineOwned);
            EraseEntry(i);
        } else if (GetComponentIndex(component) != i) {
            ReportError("Component (" + component->GetClassName() + ") is listed twice in " + m_Name, this);
            EraseEntry(i);
        } else {
            if (classID != component->GetClassID())
                ReportError("Component (" + component->GetClassName() + ") is listed with the class ID " +
                                std::to_string(classID) + " in " + m_Name,
                            this);
            classID = component->GetClassID();
            ++i;
        }
    }
}

void GameObject::AddMissingTransform() {
    const auto needsTransform = [](const ComponentEntry& entry) {
        return !GetRequiredComponents(entry.classID).empty();
    };
    if (FindComponent<Transform>(*this) || std::ranges::none_of(m_Component, needsTransform)) return;
    ReportError("The game object " + m_Name + " has no Transform. Adding one!", this);
    // Not through AttachComponent, which would notify components whose data is not ready.
    Transform* transform = NewObject<Transform>();
    transform->AttachToGameObject(this);
    // A prefab's transform must outlive the level, as the prefab does.
    if (IsPersistent() && !m_IsActive) transform->SetHideFlags(kHideFlagDontUnload);
    m_Component.insert(m_Component.begin(), {Transform::kClassID, transform});
}

void GameObject::SetName(const std::string& name) {
    m_Name = name;
    MarkChanged();
}

void GameObject::ClearHideFlagsAndLinks() {
    Super::ClearHideFlagsAndLinks();
    m_Component.clear();
}

void GameObject::SetHideFlags(HideFlags flags) {
    Super::SetHideFlags(flags);
    for (const ComponentEntry& entry : m_Component)
        if (Component* component = entry.component.Resolve()) component->SetHideFlags(flags);
}

void GameObject::AttachComponent(Component& component) {
    ORVEL_ASSERT(!IsDyingOrDestroyed() && !component.IsDyingOrDestroyed());
    ORVEL_ASSERT(!component.GetGameObject() && GetComponentIndex(&component) == -1);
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
    DispatchMessage(kOnDidAddComponent, &component);
    RefreshEventInterestMask();
}

void GameObject::DetachComponent(Component& component) {
    if (!IsDyingOrDestroyed()) DispatchMessage(kOnDidRemoveComponent, &component);
    if (GetComponentIndex(&component) != -1) DeactivateAndRemove(component);
}

void GameObject::RemoveComponentAtIndex(int32_t index) {
    if (Component* component = GetComponentAtIndex(index)) {
        DeactivateAndRemove(*component);
    } else {
        EraseEntry(index);
    }
}

void GameObject::DeactivateAndRemove(Component& component) {
    if (m_IsActive) component.OnGameObjectDeactivated(kDeactivate);
    // Scripts may have moved the entry, or removed it.
    const int32_t index = GetComponentIndex(&component);
    if (index == -1) return;
    EraseEntry(index);
    if (!component.IsDyingOrDestroyed()) component.AttachToGameObject(nullptr);
    component.MarkChanged();
    MarkChanged();
    RefreshEventInterestMask();
}

void GameObject::EraseEntry(int32_t index) {
    ORVEL_ASSERT(index >= 0 && index < GetComponentCount());
    m_Component.erase(m_Component.begin() + index);
    for (Cursor* cursor = m_InnermostCursor; cursor; cursor = cursor->outer)
        if (cursor->next > index) --cursor->next;
}

void GameObject::ForgetComponentAddress(const Component& component) {
    for (ComponentEntry& entry : m_Component)
        if (entry.component.GetInstanceID() == component.GetInstanceID()) entry.component.ForgetAddress();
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
    if (m_IsActive || IsDyingOrDestroyed()) return;
    m_IsActive = true;
    WalkComponents([this](Component& component, ClassID) {
        component.AttachToGameObject(this);
        if (!component.IsDyingOrDestroyed()) component.OnGameObjectActivated();
        // If a script has deactivated the game object again, all components have been notified of that.
        return m_IsActive;
    });
    UpdateActiveListMembership();
    MarkChanged();
}

void GameObject::BecomeInactive(DeactivationMode mode) {
    if (!m_IsActive) return;
    m_IsActive = false;
    WalkComponents([this, mode](Component& component, ClassID) {
        component.AttachToGameObject(this);
        component.OnGameObjectDeactivated(mode);
        return !m_IsActive;
    });
    UpdateActiveListMembership();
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

EventInterest GameObject::CollectEventInterests() {
    m_EventInterestMask = {};
    for (int32_t i = 0; i < GetComponentCount(); ++i)
        if (Component* component = GetComponentAtIndex(i))
            m_EventInterestMask |= component->GetEventInterestMask();
    return m_EventInterestMask;
}

void GameObject::RefreshEventInterestMask() {
    const EventInterest oldMask = m_EventInterestMask;
    m_EventInterestMask = kMaskUnknown;
    if (!m_IsActive) return;
    const EventInterest mask = GetEventInterestMask();
    if (mask == oldMask) return;
    for (int32_t i = 0; i < GetComponentCount(); ++i)
        if (Component* component = GetComponentAtIndex(i)) component->OnEventInterestChanged(mask);
}

void GameObject::DispatchMessage(const MessageIdentifier& message, const MessageData& data) {
    const MessageHandler& messages = GetMessageHandler();
    WalkComponents([&](Component& component, ClassID classID) {
        if (messages.ClassHandlesMessage(classID, message.messageID))
            messages.InvokeHandler(component, classID, message.messageID, data);
        return true;
    });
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
