#pragma once

#include "Runtime/BaseClasses/Component.h"

// A component that can be disabled, and that the behaviour managers call while it is enabled.
class Behaviour : public Component {
    ENGINE_ABSTRACT_CLASS(Behaviour, Component, 8)
    ENGINE_FIELDS

    using Component::Component;

    void Withdraw() override;
    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override { UpdateEnabledState(IsGameObjectActive()); }
    void OnGameObjectDeactivated(DeactivationMode) override { UpdateEnabledState(false); }

    virtual void Update() {}
    virtual void FixedUpdate() {}
    virtual void LateUpdate() {}
    virtual void SetEnabled(bool enabled);
    virtual bool HasEnabledToggle() const { return true; }

    // Register with and unregister from the managers that call this class.
    virtual void AddToManager();
    virtual void RemoveFromManager();
    // Called on a behaviour that has stayed enabled through a level load, to register with the new level's
    // managers. Must not call scripts.
    virtual void RejoinLevelManagers() {}

    // The component's own flag, regardless of whether the game object is active.
    bool GetEnabled() const { return m_Enabled; }
    // Whether it is enabled and its game object active.
    bool IsAddedToManager() const { return m_IsAddedToManager; }

 protected:
    void UpdateEnabledState(bool isGameObjectActive);

 private:
    bool m_Enabled = true;
    bool m_IsAddedToManager = false;
};
