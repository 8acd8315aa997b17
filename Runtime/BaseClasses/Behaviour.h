#pragma once

#include "Runtime/BaseClasses/Component.h"

// A component that can be switched off, and that the behaviour managers call while it is on.
class Behaviour : public Component {
    ENGINE_ABSTRACT_CLASS(Behaviour, Component, 8)
    ENGINE_FIELDS

    using Component::Component;

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override { UpdateEnabledState(IsGameObjectActive()); }
    void OnGameObjectDeactivated(int32_t) override { UpdateEnabledState(false); }

    virtual void Update() {}
    virtual void FixedUpdate() {}
    virtual void LateUpdate() {}
    virtual void SetEnabled(bool enabled);
    virtual bool HasEnabledToggle() const { return true; }

    // Enter and leave the managers that this class wants to be called by.
    virtual void AddToManager();
    virtual void RemoveFromManager();
    // Called on a behaviour that has stayed enabled through a level load, to register with the new level's
    // managers. Must not call scripts.
    virtual void RejoinLevelManagers() {}

    // The user's switch, whatever the game object does.
    bool GetEnabled() const { return m_Enabled; }
    // On, and on an active game object.
    bool IsAddedToManager() const { return m_IsAddedToManager; }

 protected:
    void UpdateEnabledState(bool isGameObjectActive);

 private:
    bool m_Enabled = true;
    bool m_IsAddedToManager = false;
};
