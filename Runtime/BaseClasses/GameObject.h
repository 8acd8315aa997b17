#pragma once

#include <vector>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Utilities/IntrusiveList.h"

// Messages that a game object sends to its components.
extern const MessageIdentifier kOnLayersChanged;
extern const MessageIdentifier kOnDidAddComponent;

namespace Orvel {

// A named object of the scene: an ordered list of components that do all the work, a layer, a tag, and an
// active flag.
class GameObject : public EditorExtension {
    ENGINE_CLASS(GameObject, EditorExtension, 1)
    ENGINE_FIELDS

    explicit GameObject(ObjectCreationMode mode);

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void ApplyDefaults() override;
    const std::string& GetName() const override { return m_Name; }
    void SetName(const std::string& name) override;
    void ClearHideFlagsAndLinks() override;
    void SetHideFlags(HideFlags flags) override;

    // The components. These are the bare operations: requirements of component classes are checked by
    // AddComponent and its like. Nothing may be attached to a dying game object.
    void AttachComponent(Component& component);
    void DetachComponent(Component& component);
    void RemoveComponentAtIndex(int32_t index);
    // For a component that is unloaded while its file still has it.
    void ForgetComponentAddress(const Component& component);

    // Calls `visit(component, classID)` for each component in list order, until it returns false or the game
    // object is destroyed. The visitor may run scripts that add and remove components: none is skipped or
    // visited twice.
    template <class Visitor>
    void WalkComponents(Visitor visit);

    int32_t GetComponentCount() const { return static_cast<int32_t>(m_Component.size()); }
    Component* GetComponentAtIndex(int32_t index) const {
        return m_Component[static_cast<size_t>(index)].component.Resolve();
    }
    ClassID GetComponentClassIDAtIndex(int32_t index) const {
        return m_Component[static_cast<size_t>(index)].classID;
    }
    // Returns -1 if the component is not attached here.
    int32_t GetComponentIndex(const Component* component) const;
    // The first component of this class or one derived from it.
    Component* FindComponentByClassID(ClassID classID) const;
    int32_t CountDerivedComponents(ClassID classID) const;

    bool IsActive() const { return m_IsActive; }
    // Affects this game object only; its children have their own flags.
    void BecomeActive();
    void BecomeInactive(DeactivationMode mode);
    // For clones, which are activated when all of them are complete.
    void ClearActiveFlag();

    uint16_t GetTag() const { return m_Tag; }
    void SetTag(uint16_t tag);
    uint32_t GetLayer() const { return m_Layer; }
    void SetLayer(uint32_t layer);

    // The events that at least one component is interested in.
    EventInterest GetEventInterestMask() {
        return m_EventInterestMask != kMaskUnknown ? m_EventInterestMask : CollectEventInterests();
    }
    void RefreshEventInterestMask();

    void DispatchMessage(const MessageIdentifier& message, const MessageData& data);
    bool AnyComponentHandles(const MessageIdentifier& message) const;

    // This player has no static objects.
    bool IsStatic() const { return false; }
    void SetStatic(bool) {}

 private:
    struct ComponentEntry {
        static constexpr const char* kTypeName = "pair";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.TransferAs("SInt32", classID, "first");
            transfer.Transfer(component, "second");
        }

        ClassID classID = 0;
        ObjectRef<Component> component;
    };

    // The position of a WalkComponents in progress, which removals correct. Walks nest.
    struct Cursor {
        int32_t next;
        Cursor* outer;
    };

    static constexpr EventInterest kMaskUnknown = EventInterest(-1);

    EventInterest CollectEventInterests();
    void UpdateActiveListMembership();
    void DestroyComponents();
    void DeactivateAndRemove(Component& component);
    void EraseEntry(int32_t index);
    void RemoveDamagedEntries();
    void AddMissingTransform();

    std::vector<ComponentEntry> m_Component;
    Cursor* m_InnermostCursor = nullptr;
    uint32_t m_Layer = 0;
    uint16_t m_Tag = 0;
    bool m_IsActive = true;
    EventInterest m_EventInterestMask = {};
    std::string m_Name;
    IntrusiveListNode<GameObject> m_ActiveNode;
};

template <class Visitor>
void GameObject::WalkComponents(Visitor visit) {
    Cursor cursor = {0, m_InnermostCursor};
    m_InnermostCursor = &cursor;
    while (cursor.next < GetComponentCount() && !IsDestroyed()) {
        const ComponentEntry& entry = m_Component[static_cast<size_t>(cursor.next++)];
        const ClassID classID = entry.classID;
        Component* component = entry.component.Resolve();
        if (component && !visit(*component, classID)) break;
    }
    m_InnermostCursor = cursor.outer;
}

// Every active game object is in one of the two.
struct ActiveGameObjectLists {
    IntrusiveList<GameObject> tagged;
    IntrusiveList<GameObject> untagged;
};
ActiveGameObjectLists& GetActiveGameObjectLists();

// The first component of class T, or of one derived from it.
template <class T>
T* FindComponent(const GameObject& gameObject) {
    return static_cast<T*>(gameObject.FindComponentByClassID(T::kClassID));
}
template <class T>
T* FindSibling(const Component& component) {
    const GameObject* gameObject = component.GetGameObject();
    return gameObject ? FindComponent<T>(*gameObject) : nullptr;
}

}  // namespace Orvel

using Orvel::ActiveGameObjectLists;
using Orvel::FindComponent;
using Orvel::FindSibling;
using Orvel::GetActiveGameObjectLists;
