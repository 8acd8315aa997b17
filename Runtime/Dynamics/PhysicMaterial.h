#pragma once

#include <memory>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/Dynamics/Kit/Surface.h"

// How colliders slide and bounce.
class PhysicMaterial : public NamedObject {
    ENGINE_CLASS(PhysicMaterial, NamedObject, 134)
    ENGINE_FIELDS

    explicit PhysicMaterial(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;
    void ApplyDefaults() override;

    float GetDynamicFriction() const { return m_Surface->dynamicFriction; }
    void SetDynamicFriction(float friction);
    float GetStaticFriction() const { return m_Surface->staticFriction; }
    void SetStaticFriction(float friction);
    float GetBouncyness() const { return m_Surface->bounciness; }
    void SetBouncyness(float bounciness) { Set(m_Surface->bounciness, bounciness); }
    PhysicsKit::CombineMode GetFrictionCombine() const { return m_Surface->frictionCombine; }
    void SetFrictionCombine(PhysicsKit::CombineMode mode) { Set(m_Surface->frictionCombine, mode); }
    PhysicsKit::CombineMode GetBounceCombine() const { return m_Surface->bounceCombine; }
    void SetBounceCombine(PhysicsKit::CombineMode mode) { Set(m_Surface->bounceCombine, mode); }
    // The second pair of frictions applies along this direction. A vector shorter than 0.1 turns that off.
    const Vector3f& GetFrictionDirection2() const { return m_FrictionDirection2; }
    void SetFrictionDirection2(const Vector3f& direction);
    float GetDynamicFriction2() const { return m_Surface->dynamicFriction2; }
    void SetDynamicFriction2(float friction) { Set(m_Surface->dynamicFriction2, friction); }
    float GetStaticFriction2() const { return m_Surface->staticFriction2; }
    void SetStaticFriction2(float friction) { Set(m_Surface->staticFriction2, friction); }

    // Shapes share the surface, which may outlive the material.
    std::shared_ptr<const PhysicsKit::Surface> GetSurface() const { return m_Surface; }
    void CopyToDefaultMaterial() const;

 private:
    friend PhysicMaterial* GetInstantiatedMaterial(PhysicMaterial* material, const Object& owner);
    void UpdateAnisotropy();
    void RefreshIfDefault();
    template <class T>
    void Set(T& setting, const T& value) {
        Change(setting, value);
        RefreshIfDefault();
    }
    template <class T>
    void Change(T& setting, const T& value) {
        if (setting != value) {
            setting = value;
            WakeBodies();
        }
        MarkChanged();
    }
    void WakeBodies() const;

    std::shared_ptr<PhysicsKit::Surface> m_Surface;
    Vector3f m_FrictionDirection2;
    // The collider whose private copy this is.
    InstanceID m_Owner = 0;
};

// Returns the owner's private copy of the material, creating it if necessary. For null it creates a default
// material.
PhysicMaterial* GetInstantiatedMaterial(PhysicMaterial* material, const Object& owner);
