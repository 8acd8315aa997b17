#include "Runtime/BaseClasses/BehaviourManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Mono/BehaviourCallList.h"

IMPLEMENT_ENGINE_CLASS(BaseBehaviourManager)
IMPLEMENT_ENGINE_CLASS(BehaviourManager)
IMPLEMENT_ENGINE_CLASS(FixedBehaviourManager)
IMPLEMENT_ENGINE_CLASS(LateBehaviourManager)
IMPLEMENT_ENGINE_CLASS(UpdateManager)

BaseBehaviourManager::BaseBehaviourManager(ObjectCreationMode mode) : LevelGameManager(mode) {}
BaseBehaviourManager::~BaseBehaviourManager() = default;

void BaseBehaviourManager::Withdraw() {
    m_CallList.reset();
    Super::Withdraw();
}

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

void BaseBehaviourManager::CallAll(BehaviourUpdate update) {
    if (!m_CallList) m_CallList = std::make_unique<BehaviourCallList>(update);
    if (!m_PendingChanges.empty()) {
        IntegratePendingChanges();
        m_CallList->SetBehaviours(m_Behaviours);
    }
    m_CallList->CallAll();
}

void BehaviourManager::Update() {
    CallAll(BehaviourUpdate::kUpdate);
}
void FixedBehaviourManager::Update() {
    CallAll(BehaviourUpdate::kFixedUpdate);
}
void LateBehaviourManager::Update() {
    CallAll(BehaviourUpdate::kLateUpdate);
}
void UpdateManager::Update() {
    CallAll(BehaviourUpdate::kUpdate);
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
