#include "Runtime/BaseClasses/BehaviourManager.h"

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/ManagerContext.h"

IMPLEMENT_ENGINE_CLASS(BaseBehaviourManager)
IMPLEMENT_ENGINE_CLASS(BehaviourManager)
IMPLEMENT_ENGINE_CLASS(FixedBehaviourManager)
IMPLEMENT_ENGINE_CLASS(LateBehaviourManager)
IMPLEMENT_ENGINE_CLASS(UpdateManager)

void BaseBehaviourManager::IntegratePendingChanges() {
    for (const PendingChange& change : m_PendingChanges) {
        if (change.isAddition) {
            m_Behaviours.insert(change.instanceID);
        } else {
            m_Behaviours.erase(change.instanceID);
        }
    }
    m_PendingChanges.clear();
}

void BaseBehaviourManager::CallAll(void (Behaviour::*update)()) {
    IntegratePendingChanges();
    for (const InstanceID instanceID : m_Behaviours) {
        Behaviour* behaviour = static_cast<Behaviour*>(InstanceIDToObject(instanceID));
        if (behaviour && behaviour->IsAddedToManager()) (behaviour->*update)();
    }
}

void BehaviourManager::Update() {
    CallAll(&Behaviour::Update);
}
void FixedBehaviourManager::Update() {
    CallAll(&Behaviour::FixedUpdate);
}
void LateBehaviourManager::Update() {
    CallAll(&Behaviour::LateUpdate);
}
void UpdateManager::Update() {
    CallAll(&Behaviour::Update);
}

BehaviourManager& GetBehaviourManager() {
    return *static_cast<BehaviourManager*>(GetManagerBySlot(kBehaviourManagerSlot));
}
FixedBehaviourManager& GetFixedBehaviourManager() {
    return *static_cast<FixedBehaviourManager*>(GetManagerBySlot(kFixedBehaviourManagerSlot));
}
LateBehaviourManager& GetLateBehaviourManager() {
    return *static_cast<LateBehaviourManager*>(GetManagerBySlot(kLateBehaviourManagerSlot));
}
UpdateManager& GetUpdateManager() {
    return *static_cast<UpdateManager*>(GetManagerBySlot(kUpdateManagerSlot));
}
