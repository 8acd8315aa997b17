#include "Runtime/Dynamics/ConstantForce.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Export/Bind.h"

using PhysicsKit::Body;

// Exposes a method of the kit's body as a method of the component.
template <auto kMethod>
static auto Ask(Rigidbody& rigidbody) {
    return (rigidbody.GetBody().*kMethod)();
}
template <auto kMethod, class T>
static void Tell(Rigidbody& rigidbody, T value) {
    (rigidbody.GetBody().*kMethod)(value);
}

static const InternalCalls s_RigidbodyCalls([] {
    Bind<"OrvelEngine.Rigidbody::get_velocity", &Rigidbody::GetVelocity>();
    Bind<"OrvelEngine.Rigidbody::set_velocity", &Rigidbody::SetVelocity>();
    Bind<"OrvelEngine.Rigidbody::get_angularVelocity", &Rigidbody::GetAngularVelocity>();
    Bind<"OrvelEngine.Rigidbody::set_angularVelocity", &Rigidbody::SetAngularVelocity>();
    Bind<"OrvelEngine.Rigidbody::get_drag", &Ask<&Body::GetLinearDamping>>();
    Bind<"OrvelEngine.Rigidbody::set_drag", &Rigidbody::SetDrag>();
    Bind<"OrvelEngine.Rigidbody::get_angularDrag", &Ask<&Body::GetAngularDamping>>();
    Bind<"OrvelEngine.Rigidbody::set_angularDrag", &Rigidbody::SetAngularDrag>();
    Bind<"OrvelEngine.Rigidbody::get_mass", &Rigidbody::GetMass>();
    Bind<"OrvelEngine.Rigidbody::set_mass", &Rigidbody::SetMass>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_SetDensity", &Rigidbody::SetDensity>();
    Bind<"OrvelEngine.Rigidbody::get_useGravity", &Ask<&Body::GetUsesGravity>>();
    Bind<"OrvelEngine.Rigidbody::set_useGravity", &Rigidbody::SetUseGravity>();
    Bind<"OrvelEngine.Rigidbody::get_isKinematic", &Ask<&Body::IsKinematic>>();
    Bind<"OrvelEngine.Rigidbody::set_isKinematic", &Rigidbody::SetIsKinematic>();
    Bind<"OrvelEngine.Rigidbody::get_freezeRotation", &Ask<&Body::IsRotationFrozen>>();
    Bind<"OrvelEngine.Rigidbody::set_freezeRotation", &Rigidbody::SetFreezeRotation>();

    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddForce", &Rigidbody::AddForce>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddRelativeForce", &Rigidbody::AddRelativeForce>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddTorque", &Rigidbody::AddTorque>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddRelativeTorque", &Rigidbody::AddRelativeTorque>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddForceAtPosition", &Rigidbody::AddForceAtPosition>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_AddExplosionForce", &Rigidbody::AddExplosionForce>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_ClosestPointOnBounds",
         [](Rigidbody& rigidbody, const Vector3f& point) {
             float squaredDistance;
             return rigidbody.ClosestPointOnBounds(point, squaredDistance);
         }>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_GetPointVelocity",
         [](Rigidbody& rigidbody, const Vector3f& point) {
             return rigidbody.GetBody().GetVelocityAt(point);
         }>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_GetRelativePointVelocity",
         [](Rigidbody& rigidbody, const Vector3f& point) {
             const Body& body = rigidbody.GetBody();
             return body.GetVelocityAt(body.GetPose().TransformPoint(point));
         }>();

    Bind<"OrvelEngine.Rigidbody::get_centerOfMass", &Ask<&Body::GetCenterOfMass>>();
    Bind<"OrvelEngine.Rigidbody::set_centerOfMass", &Rigidbody::SetCenterOfMass>();
    Bind<"OrvelEngine.Rigidbody::get_worldCenterOfMass", [](Rigidbody& rigidbody) {
        const Body& body = rigidbody.GetBody();
        return body.GetPose().TransformPoint(body.GetCenterOfMass());
    }>();
    Bind<"OrvelEngine.Rigidbody::get_inertiaTensorRotation", &Ask<&Body::GetInertiaRotation>>();
    Bind<"OrvelEngine.Rigidbody::set_inertiaTensorRotation", &Rigidbody::SetInertiaTensorRotation>();
    Bind<"OrvelEngine.Rigidbody::get_inertiaTensor", &Ask<&Body::GetInertia>>();
    Bind<"OrvelEngine.Rigidbody::set_inertiaTensor", &Rigidbody::SetInertiaTensor>();
    Bind<"OrvelEngine.Rigidbody::get_detectCollisions", &Ask<&Body::GetDetectsCollisions>>();
    Bind<"OrvelEngine.Rigidbody::set_detectCollisions", &Tell<&Body::SetDetectsCollisions, bool>>();
    Bind<"OrvelEngine.Rigidbody::get_useConeFriction", &Rigidbody::GetUseConeFriction>();
    Bind<"OrvelEngine.Rigidbody::set_useConeFriction", &Rigidbody::SetUseConeFriction>();

    Bind<"OrvelEngine.Rigidbody::get_position", &Rigidbody::GetPosition>();
    Bind<"OrvelEngine.Rigidbody::set_position", &Rigidbody::SetPosition>();
    Bind<"OrvelEngine.Rigidbody::get_rotation", &Rigidbody::GetRotation>();
    Bind<"OrvelEngine.Rigidbody::set_rotation", &Rigidbody::SetRotation>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_MovePosition", &Rigidbody::MovePosition>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_MoveRotation", &Rigidbody::MoveRotation>();
    Bind<"OrvelEngine.Rigidbody::get_interpolation",
         [](const Rigidbody& rigidbody) -> int32_t { return rigidbody.GetInterpolation(); }>();
    Bind<"OrvelEngine.Rigidbody::set_interpolation", [](Rigidbody& rigidbody, int32_t interpolation) {
        rigidbody.SetInterpolation(static_cast<RigidbodyInterpolation>(interpolation));
    }>();

    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_Sleep", &Ask<&Body::PutToSleep>>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_IsSleeping", &Ask<&Body::IsSleeping>>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_WakeUp", &Ask<&Body::WakeUp>>();
    Bind<"OrvelEngine.Rigidbody::get_solverIterationCount", &Ask<&Body::GetSolverIterations>>();
    Bind<"OrvelEngine.Rigidbody::set_solverIterationCount", &Tell<&Body::SetSolverIterations, int32_t>>();
    Bind<"OrvelEngine.Rigidbody::get_sleepVelocity", &Ask<&Body::GetSleepVelocity>>();
    Bind<"OrvelEngine.Rigidbody::set_sleepVelocity", [](Rigidbody& rigidbody, float velocity) {
        Body& body = rigidbody.GetBody();
        body.SetSleepVelocities(velocity, body.GetSleepAngularVelocity());
    }>();
    Bind<"OrvelEngine.Rigidbody::get_sleepAngularVelocity", &Ask<&Body::GetSleepAngularVelocity>>();
    Bind<"OrvelEngine.Rigidbody::set_sleepAngularVelocity", [](Rigidbody& rigidbody, float velocity) {
        Body& body = rigidbody.GetBody();
        body.SetSleepVelocities(body.GetSleepVelocity(), velocity);
    }>();
    Bind<"OrvelEngine.Rigidbody::get_maxAngularVelocity", &Ask<&Body::GetMaxAngularVelocity>>();
    Bind<"OrvelEngine.Rigidbody::set_maxAngularVelocity", &Tell<&Body::SetMaxAngularVelocity, float>>();

    Bind<"OrvelEngine.ConstantForce::get_force", &ConstantForce::GetForce>();
    Bind<"OrvelEngine.ConstantForce::set_force", &ConstantForce::SetForce>();
    Bind<"OrvelEngine.ConstantForce::get_relativeForce", &ConstantForce::GetRelativeForce>();
    Bind<"OrvelEngine.ConstantForce::set_relativeForce", &ConstantForce::SetRelativeForce>();
    Bind<"OrvelEngine.ConstantForce::get_torque", &ConstantForce::GetTorque>();
    Bind<"OrvelEngine.ConstantForce::set_torque", &ConstantForce::SetTorque>();
    Bind<"OrvelEngine.ConstantForce::get_relativeTorque", &ConstantForce::GetRelativeTorque>();
    Bind<"OrvelEngine.ConstantForce::set_relativeTorque", &ConstantForce::SetRelativeTorque>();
});
