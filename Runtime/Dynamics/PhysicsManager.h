#pragma once

#include <cmath>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Dynamics/Kit/SceneSettings.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Math/Ray.h"

class Collider;
class PhysicMaterial;
namespace PhysicsKit {
class Scene;
}

// What a ray can hit. Triggers are not solid: nothing bounces off them, and they hide nothing.
enum class RayTargets { kAllColliders, kSolidColliders };

// Holds the physics settings, runs the fixed step and answers spatial queries.
class PhysicsManager : public GlobalGameManager {
    ENGINE_CLASS(PhysicsManager, GlobalGameManager, 55)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;
    static void InitializeClass();
    static void CleanupClass();

    // Applies the settings to the scene.
    void OnDataReady(DataReadyMode mode) override;

    // Advances the bodies by one fixed step, updates their transforms and notifies scripts of contacts.
    void PhysicsFixedStep();
    // Called before a frame's first fixed step: moves interpolated transforms back to their bodies' poses.
    void ResetInterpolations();
    // Called after the fixed steps: moves interpolated transforms to their bodies' poses at the frame's time.
    void UpdateInterpolation();
    // Replaces an empty scene between levels, so that each level runs the same way every time.
    void RecreateSceneIfEmpty();

    const Vector3f& GetGravity() const { return m_Gravity; }
    void SetGravity(const Vector3f& gravity) { Set(m_Gravity, gravity); }
    float GetMinPenetrationForPenalty() const { return m_Settings.allowedPenetration; }
    void SetMinPenetrationForPenalty(float depth) { Set(m_Settings.allowedPenetration, depth); }
    float GetBounceThreshold() const { return m_Settings.bounceThreshold; }
    void SetBounceThreshold(float speed) { Set(m_Settings.bounceThreshold, speed); }
    // The next four are defaults for new bodies.
    float GetSleepVelocity() const { return m_Settings.sleepVelocity; }
    void SetSleepVelocity(float speed) { Set(m_Settings.sleepVelocity, std::abs(speed)); }
    float GetSleepAngularVelocity() const { return m_Settings.sleepAngularVelocity; }
    void SetSleepAngularVelocity(float radiansPerSecond) {
        Set(m_Settings.sleepAngularVelocity, std::abs(radiansPerSecond));
    }
    float GetMaxAngularVelocity() const { return m_Settings.maxAngularVelocity; }
    void SetMaxAngularVelocity(float radiansPerSecond) {
        Set(m_Settings.maxAngularVelocity, radiansPerSecond);
    }
    int32_t GetSolverIterationCount() const { return m_Settings.solverIterations; }
    // Clamps the count to between 1 and 100.
    void SetSolverIterationCount(int32_t count) {
        Set(m_Settings.solverIterations, PhysicsKit::ClampSolverIterations(count));
    }

    // The material of all colliders that have none of their own.
    bool IsDefaultMaterial(const PhysicMaterial& material) const;
    void ApplyDefaultMaterial();

    // A ray's direction must be a unit vector; its distance may be infinite. Bit n of the mask selects layer
    // n.
    bool Raycast(const Ray& ray, float distance, uint32_t layerMask, RaycastHit& hit,
                 RayTargets targets = RayTargets::kAllColliders) const;
    std::vector<RaycastHit> RaycastAll(const Ray& ray, float distance, uint32_t layerMask) const;
    std::vector<Collider*> OverlapSphere(const Vector3f& center, float radius, uint32_t layerMask) const;
    bool CheckCapsule(const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask) const;
    // The setting lasts until either collider's shape is re-created.
    void IgnoreCollision(const Collider& a, const Collider& b, bool ignore);

 private:
    void ApplySettings();
    template <class T>
    void Set(T& setting, const T& value) {
        setting = value;
        ApplySettings();
        MarkChanged();
    }

    Vector3f m_Gravity{0, -9.81f, 0};
    PPtr<PhysicMaterial> m_DefaultMaterial;
    PhysicsKit::SceneSettings m_Settings;
};

PhysicsManager& GetPhysicsManager();

// The scene that holds all active bodies and colliders.
PhysicsKit::Scene& GetPhysicsScene();
