#include "Runtime/Dynamics/ConstantForce.h"

#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(ConstantForce)
REQUIRE_COMPONENT(ConstantForce, Rigidbody)

template <class Context>
void ConstantForce::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Force, "m_Force");
    transfer.Transfer(m_RelativeForce, "m_RelativeForce");
    transfer.Transfer(m_Torque, "m_Torque");
    transfer.Transfer(m_RelativeTorque, "m_RelativeTorque");
}
IMPLEMENT_ENGINE_FIELDS(ConstantForce)

void ConstantForce::AddToManager() {
    GetFixedBehaviourManager().AddBehaviour(GetInstanceID());
}

void ConstantForce::RemoveFromManager() {
    GetFixedBehaviourManager().RemoveBehaviour(GetInstanceID());
}

void ConstantForce::FixedUpdate() {
    Rigidbody* body = FindSibling<Rigidbody>(*this);
    // A force would set free what another player holds still.
    if (!body || body->GetBody().IsPinned()) return;
    body->AddForce(m_Force, PhysicsKit::kSteadyForce);
    body->AddRelativeForce(m_RelativeForce, PhysicsKit::kSteadyForce);
    body->AddTorque(m_Torque, PhysicsKit::kForce);
    body->AddRelativeTorque(m_RelativeTorque, PhysicsKit::kForce);
}
