#pragma once

#include <memory>
#include <set>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"

class BehaviourCallList;
enum class BehaviourUpdate;

// Calls each of its behaviours once per update, in ascending order of their instance IDs. Additions and
// removals take effect at the next update.
class BaseBehaviourManager : public LevelGameManager {
    ENGINE_ABSTRACT_CLASS(BaseBehaviourManager, LevelGameManager, 34)

    explicit BaseBehaviourManager(ObjectCreationMode mode);
    ~BaseBehaviourManager() override;
    void Withdraw() override;

    virtual void Update() = 0;

    void AddBehaviour(InstanceID instanceID) { m_PendingChanges.push_back({true, instanceID}); }
    void RemoveBehaviour(InstanceID instanceID) { m_PendingChanges.push_back({false, instanceID}); }

 protected:
    void CallAll(BehaviourUpdate update);

 private:
    struct PendingChange {
        bool isAddition;
        InstanceID instanceID;
    };

    void IntegratePendingChanges();

    std::set<InstanceID> m_Behaviours;
    std::vector<PendingChange> m_PendingChanges;
    // The behaviours as of the last IntegratePendingChanges.
    std::unique_ptr<BehaviourCallList> m_CallList;
};

class BehaviourManager : public BaseBehaviourManager {
    ENGINE_CLASS(BehaviourManager, BaseBehaviourManager, 7)
    using BaseBehaviourManager::BaseBehaviourManager;
    void Update() override;
};

class FixedBehaviourManager : public BaseBehaviourManager {
    ENGINE_CLASS(FixedBehaviourManager, BaseBehaviourManager, 46)
    using BaseBehaviourManager::BaseBehaviourManager;
    void Update() override;
};

class LateBehaviourManager : public BaseBehaviourManager {
    ENGINE_CLASS(LateBehaviourManager, BaseBehaviourManager, 35)
    using BaseBehaviourManager::BaseBehaviourManager;
    void Update() override;
};

// Runs last in the frame, for behaviours that follow all others.
class UpdateManager : public BaseBehaviourManager {
    ENGINE_CLASS(UpdateManager, BaseBehaviourManager, 63)
    using BaseBehaviourManager::BaseBehaviourManager;
    void Update() override;
};

BehaviourManager& GetBehaviourManager();
FixedBehaviourManager& GetFixedBehaviourManager();
LateBehaviourManager& GetLateBehaviourManager();
UpdateManager& GetUpdateManager();
