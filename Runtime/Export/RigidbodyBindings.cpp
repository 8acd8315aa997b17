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
    BindProperty<"OrvelEngine.Rigidbody", "velocity", &Ask<&Body::GetVelocity>,
                 &Tell<&Body::SetVelocity, const Vector3f&>>();
    BindProperty<"OrvelEngine.Rigidbody", "angularVelocity", &Ask<&Body::GetAngularVelocity>,
                 &Tell<&Body::SetAngularVelocity, const Vector3f&>>();
    BindProperty<"OrvelEngine.Rigidbody", "drag", &Ask<&Body::GetLinearDamping>, &Rigidbody::SetDrag>();
    BindProperty<"OrvelEngine.Rigidbody", "angularDrag", &Ask<&Body::GetAngularDamping>,
                 &Rigidbody::SetAngularDrag>();
    BindProperty<"OrvelEngine.Rigidbody", "mass", &Ask<&Body::GetMass>, &Rigidbody::SetMass>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_SetDensity", &Rigidbody::SetDensity>();
    BindProperty<"OrvelEngine.Rigidbody", "useGravity", &Ask<&Body::GetUsesGravity>,
                 &Rigidbody::SetUseGravity>();
    BindProperty<"OrvelEngine.Rigidbody", "isKinematic", &Rigidbody::GetIsKinematic,
                 &Rigidbody::SetIsKinematic>();
    BindProperty<"OrvelEngine.Rigidbody", "freezeRotation", &Ask<&Body::IsRotationFrozen>,
                 &Rigidbody::SetFreezeRotation>();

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

    BindProperty<"OrvelEngine.Rigidbody", "centerOfMass", &Ask<&Body::GetCenterOfMass>,
                 &Rigidbody::SetCenterOfMass>();
    Bind<"OrvelEngine.Rigidbody::get_worldCenterOfMass", [](Rigidbody& rigidbody) {
        const Body& body = rigidbody.GetBody();
        return body.GetPose().TransformPoint(body.GetCenterOfMass());
    }>();
    BindProperty<"OrvelEngine.Rigidbody", "inertiaTensorRotation", &Ask<&Body::GetInertiaRotation>,
                 &Rigidbody::SetInertiaTensorRotation>();
    BindProperty<"OrvelEngine.Rigidbody", "inertiaTensor", &Ask<&Body::GetInertia>,
                 &Rigidbody::SetInertiaTensor>();
    BindProperty<"OrvelEngine.Rigidbody", "detectCollisions", &Ask<&Body::GetDetectsCollisions>,
                 &Tell<&Body::SetDetectsCollisions, bool>>();
    BindProperty<"OrvelEngine.Rigidbody", "useConeFriction", &Rigidbody::GetUseConeFriction,
                 &Rigidbody::SetUseConeFriction>();

    BindProperty<"OrvelEngine.Rigidbody", "position", &Rigidbody::GetPosition, &Rigidbody::SetPosition>();
    BindProperty<"OrvelEngine.Rigidbody", "rotation", &Rigidbody::GetRotation, &Rigidbody::SetRotation>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_MovePosition", &Rigidbody::MovePosition>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_MoveRotation", &Rigidbody::MoveRotation>();
    BindProperty<"OrvelEngine.Rigidbody", "interpolation",
                 [](const Rigidbody& rigidbody) -> int32_t { return rigidbody.GetInterpolation(); },
                 [](Rigidbody& rigidbody, int32_t interpolation) {
                     rigidbody.SetInterpolation(static_cast<RigidbodyInterpolation>(interpolation));
                 }>();

    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_Sleep", &Ask<&Body::PutToSleep>>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_IsSleeping", &Ask<&Body::IsSleeping>>();
    Bind<"OrvelEngine.Rigidbody::INTERNAL_CALL_WakeUp", &Ask<&Body::WakeUp>>();
    BindProperty<"OrvelEngine.Rigidbody", "solverIterationCount", &Ask<&Body::GetSolverIterations>,
                 &Tell<&Body::SetSolverIterations, int32_t>>();
    BindProperty<"OrvelEngine.Rigidbody", "sleepVelocity", &Ask<&Body::GetSleepVelocity>,
                 [](Rigidbody& rigidbody, float velocity) {
                     Body& body = rigidbody.GetBody();
                     body.SetSleepVelocities(velocity, body.GetSleepAngularVelocity());
                 }>();
    BindProperty<"OrvelEngine.Rigidbody", "sleepAngularVelocity", &Ask<&Body::GetSleepAngularVelocity>,
                 [](Rigidbody& rigidbody, float velocity) {
                     Body& body = rigidbody.GetBody();
                     body.SetSleepVelocities(body.GetSleepVelocity(), velocity);
                 }>();
    BindProperty<"OrvelEngine.Rigidbody", "maxAngularVelocity", &Ask<&Body::GetMaxAngularVelocity>,
                 &Tell<&Body::SetMaxAngularVelocity, float>>();

    BindProperty<"OrvelEngine.ConstantForce", "force", &ConstantForce::GetForce, &ConstantForce::SetForce>();
    BindProperty<"OrvelEngine.ConstantForce", "relativeForce", &ConstantForce::GetRelativeForce,
                 &ConstantForce::SetRelativeForce>();
    BindProperty<"OrvelEngine.ConstantForce", "torque", &ConstantForce::GetTorque,
                 &ConstantForce::SetTorque>();
    BindProperty<"OrvelEngine.ConstantForce", "relativeTorque", &ConstantForce::GetRelativeTorque,
                 &ConstantForce::SetRelativeTorque>();
});
