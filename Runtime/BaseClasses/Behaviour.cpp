#include "Runtime/BaseClasses/Behaviour.h"

#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Behaviour)

void Behaviour::Withdraw() {
    // An inactive game object does not notify its components, but its deactivation may not have come this
    // far.
    UpdateEnabledState(false);
    Super::Withdraw();
}

void Behaviour::OnDataReady(DataReadyMode) {
    UpdateEnabledState(IsGameObjectActive());
}

void Behaviour::UpdateEnabledState(bool isGameObjectActive) {
    const bool shouldBeAdded = isGameObjectActive && m_Enabled;
    if (shouldBeAdded == m_IsAddedToManager) return;
    m_IsAddedToManager = shouldBeAdded;
    if (shouldBeAdded) {
        AddToManager();
    } else {
        RemoveFromManager();
    }
}

void Behaviour::SetEnabled(bool enabled) {
    if (enabled == m_Enabled) return;
    m_Enabled = enabled;
    UpdateEnabledState(IsGameObjectActive());
    MarkChanged();
}

void Behaviour::AddToManager() {
    GetBehaviourManager().AddBehaviour(GetInstanceID());
}

void Behaviour::RemoveFromManager() {
    GetBehaviourManager().RemoveBehaviour(GetInstanceID());
}

template <class Context>
void Behaviour::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Enabled, "m_Enabled", kMetaInternal);
    transfer.Align();
}
IMPLEMENT_ENGINE_FIELDS(Behaviour)
