#include "Runtime/Dynamics/PhysicMaterial.h"

#include <cmath>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(PhysicMaterial)

// Of new materials. A data file without frictions means 0.
constexpr float kDefaultFriction = 0.4f;
constexpr float kMinDirectionLength = 0.1f;

PhysicMaterial::PhysicMaterial(ObjectCreationMode mode)
    : NamedObject(mode), m_Surface(std::make_shared<PhysicsKit::Surface>()) {}

template <class Context>
void PhysicMaterial::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Surface->dynamicFriction, "dynamicFriction", kMetaSetting);
    transfer.Transfer(m_Surface->staticFriction, "staticFriction", kMetaSetting);
    transfer.Transfer(m_Surface->bounciness, "bouncyness", kMetaSetting);
    transfer.Transfer(m_Surface->frictionCombine, "frictionCombine");
    transfer.Transfer(m_Surface->bounceCombine, "bounceCombine");
    transfer.Transfer(m_FrictionDirection2, "frictionDirection2");
    transfer.Transfer(m_Surface->dynamicFriction2, "dynamicFriction2");
    transfer.Transfer(m_Surface->staticFriction2, "staticFriction2");
}
IMPLEMENT_ENGINE_FIELDS(PhysicMaterial)

void PhysicMaterial::ApplyDefaults() {
    m_Surface->dynamicFriction = m_Surface->staticFriction = kDefaultFriction;
}

void PhysicMaterial::OnDataReady(DataReadyMode) {
    UpdateAnisotropy();
    RefreshIfDefault();
}

void PhysicMaterial::UpdateAnisotropy() {
    const float length = Magnitude(m_FrictionDirection2);
    const bool isUsable = length >= kMinDirectionLength && std::isfinite(length);
    m_Surface->direction2 = isUsable ? m_FrictionDirection2 / length : Vector3f();
}

void PhysicMaterial::CopyToDefaultMaterial() const {
    GetPhysicsScene().defaultSurface = *m_Surface;
}

void PhysicMaterial::WakeBodies() const {
    GetPhysicsScene().WakeOn(*m_Surface);
}

void PhysicMaterial::RefreshIfDefault() {
    const auto* manager = static_cast<PhysicsManager*>(PeekManagerBySlot(kPhysicsManagerSlot));
    if (manager && manager->IsDefaultMaterial(*this)) CopyToDefaultMaterial();
}

// For the default material, these two reach the scene only when the manager applies its settings again.
void PhysicMaterial::SetDynamicFriction(float friction) {
    Change(m_Surface->dynamicFriction, friction);
}

void PhysicMaterial::SetStaticFriction(float friction) {
    Change(m_Surface->staticFriction, friction);
}

void PhysicMaterial::SetFrictionDirection2(const Vector3f& direction) {
    m_FrictionDirection2 = direction;
    UpdateAnisotropy();
    RefreshIfDefault();
    MarkChanged();
}

PhysicMaterial* GetInstantiatedMaterial(PhysicMaterial* material, const Object& owner) {
    if (material && material->m_Owner == owner.GetInstanceID()) return material;
    PhysicMaterial* instance = NewObject<PhysicMaterial>();
    instance->SetName(material ? material->GetName() + " (Instance)" : "Default (Instance)");
    instance->m_Owner = owner.GetInstanceID();
    if (material) {
        *instance->m_Surface = *material->m_Surface;
        instance->m_FrictionDirection2 = material->m_FrictionDirection2;
        instance->SetHideFlags(material->GetHideFlags());
        instance->OnDataReady(kDataReadyAtRunTime);
    }
    return instance;
}
