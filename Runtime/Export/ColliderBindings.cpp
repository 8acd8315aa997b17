#include "Runtime/Dynamics/BoxCollider.h"
#include "Runtime/Dynamics/CapsuleCollider.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Runtime/Dynamics/MeshCollider.h"
#include "Runtime/Dynamics/PhysicMaterial.h"
#include "Runtime/Dynamics/RaycastCollider.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Dynamics/SphereCollider.h"
#include "Runtime/Dynamics/TerrainCollider.h"
#include "Runtime/Dynamics/WheelCollider.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Export/RaycastHitRecord.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Terrain/TerrainData.h"

static bool Raycast(Collider& collider, const Ray& ray, RaycastHitRecord& record, float distance) {
    SetScriptReference(record.collider, nullptr);
    RaycastHit hit;
    if (!collider.Raycast(ray, distance, hit)) return false;
    record.Set(hit);
    return true;
}

// As scripts have it.
struct WheelHitRecord {
    Vector3f point;
    Vector3f normal;
    Vector3f forward;
    Vector3f sideways;
    float force;
    float forwardSlip;
    float sidewaysSlip;
    MonoObject* collider;
};

static bool GetGroundHit(const WheelCollider& wheel, WheelHitRecord& record) {
    const PhysicsKit::WheelContact* contact = wheel.GetGroundContact();
    if (!contact) return false;
    record.point = contact->point;
    record.normal = contact->normal;
    record.forward = contact->forward;
    record.sideways = contact->sideways;
    record.force = contact->force;
    record.forwardSlip = contact->forwardSlip;
    record.sidewaysSlip = contact->sidewaysSlip;
    SetScriptReference(record.collider, GetOrCreateManagedWrapper(contact->shape->GetCollider()));
    return true;
}

static void CreatePhysicMaterial(MonoObject* wrapper, const std::string& name) {
    PhysicMaterial* material = NewObject<PhysicMaterial>();
    material->SetName(name);
    AttachManagedWrapper(*material, wrapper);
}

static const InternalCalls s_ColliderCalls([] {
    Bind<"OrvelEngine.Collider::get_attachedRigidbody", &Collider::GetRigidbody>();
    BindProperty<"OrvelEngine.Collider", "isTrigger", &Collider::GetIsTrigger, &Collider::SetIsTrigger>();
    BindProperty<"OrvelEngine.Collider", "material", &Collider::GetInstantiatedMaterial,
                 &Collider::SetSharedMaterial>();
    BindProperty<"OrvelEngine.Collider", "sharedMaterial", &Collider::GetSharedMaterial,
                 &Collider::SetSharedMaterial>();
    Bind<"OrvelEngine.Collider::get_bounds", &Collider::GetBounds>();
    Bind<"OrvelEngine.Collider::INTERNAL_CALL_ClosestPointOnBounds", &Collider::ClosestPointOnBounds>();
    Bind<"OrvelEngine.Collider::INTERNAL_CALL_Internal_Raycast", &Raycast>();

    BindProperty<"OrvelEngine.BoxCollider", "center", &BoxCollider::GetCenter, &BoxCollider::SetCenter>();
    BindProperty<"OrvelEngine.BoxCollider", "size", &BoxCollider::GetSize, &BoxCollider::SetSize>();

    BindProperty<"OrvelEngine.SphereCollider", "center", &SphereCollider::GetCenter,
                 &SphereCollider::SetCenter>();
    BindProperty<"OrvelEngine.SphereCollider", "radius", &SphereCollider::GetRadius,
                 &SphereCollider::SetRadius>();

    BindProperty<"OrvelEngine.CapsuleCollider", "center", &CapsuleCollider::GetCenter,
                 &CapsuleCollider::SetCenter>();
    BindProperty<"OrvelEngine.CapsuleCollider", "radius", &CapsuleCollider::GetRadius,
                 &CapsuleCollider::SetRadius>();
    BindProperty<"OrvelEngine.CapsuleCollider", "height", &CapsuleCollider::GetHeight,
                 &CapsuleCollider::SetHeight>();
    BindProperty<"OrvelEngine.CapsuleCollider", "direction", &CapsuleCollider::GetDirection,
                 &CapsuleCollider::SetDirection>();

    BindProperty<"OrvelEngine.MeshCollider", "sharedMesh", &MeshCollider::GetSharedMesh,
                 &MeshCollider::SetSharedMesh>();
    BindProperty<"OrvelEngine.MeshCollider", "convex", &MeshCollider::GetConvex, &MeshCollider::SetConvex>();
    BindProperty<"OrvelEngine.MeshCollider", "smoothSphereCollisions",
                 &MeshCollider::GetSmoothSphereCollisions, &MeshCollider::SetSmoothSphereCollisions>();

    BindProperty<"OrvelEngine.TerrainCollider", "terrainData", &TerrainCollider::GetTerrainData,
                 &TerrainCollider::SetTerrainData>();

    BindProperty<"OrvelEngine.RaycastCollider", "center", &RaycastCollider::GetCenter,
                 &RaycastCollider::SetCenter>();
    BindProperty<"OrvelEngine.RaycastCollider", "length", &RaycastCollider::GetLength,
                 &RaycastCollider::SetLength>();

    BindProperty<"OrvelEngine.WheelCollider", "center", &WheelCollider::GetCenter,
                 &WheelCollider::SetCenter>();
    BindProperty<"OrvelEngine.WheelCollider", "radius", &WheelCollider::GetRadius,
                 &WheelCollider::SetRadius>();
    BindProperty<"OrvelEngine.WheelCollider", "suspensionDistance", &WheelCollider::GetSuspensionDistance,
                 &WheelCollider::SetSuspensionDistance>();
    BindProperty<"OrvelEngine.WheelCollider", "suspensionSpring", &WheelCollider::GetSuspensionSpring,
                 &WheelCollider::SetSuspensionSpring>();
    BindProperty<"OrvelEngine.WheelCollider", "mass", &WheelCollider::GetMass, &WheelCollider::SetMass>();
    BindProperty<"OrvelEngine.WheelCollider", "forwardFriction", &WheelCollider::GetForwardFriction,
                 &WheelCollider::SetForwardFriction>();
    BindProperty<"OrvelEngine.WheelCollider", "sidewaysFriction", &WheelCollider::GetSidewaysFriction,
                 &WheelCollider::SetSidewaysFriction>();
    BindProperty<"OrvelEngine.WheelCollider", "motorTorque", &WheelCollider::GetMotorTorque,
                 &WheelCollider::SetMotorTorque>();
    BindProperty<"OrvelEngine.WheelCollider", "brakeTorque", &WheelCollider::GetBrakeTorque,
                 &WheelCollider::SetBrakeTorque>();
    BindProperty<"OrvelEngine.WheelCollider", "steerAngle", &WheelCollider::GetSteerAngle,
                 &WheelCollider::SetSteerAngle>();
    Bind<"OrvelEngine.WheelCollider::get_isGrounded",
         [](const WheelCollider& wheel) { return wheel.GetGroundContact() != nullptr; }>();
    Bind<"OrvelEngine.WheelCollider::get_rpm", &WheelCollider::GetRpm>();
    Bind<"OrvelEngine.WheelCollider::INTERNAL_CALL_GetGroundHit", &GetGroundHit>();

    Bind<"OrvelEngine.CharacterController::INTERNAL_CALL_Move", &CharacterController::Move>();
    Bind<"OrvelEngine.CharacterController::INTERNAL_CALL_SimpleMove", &CharacterController::SimpleMove>();
    Bind<"OrvelEngine.CharacterController::get_isGrounded", &CharacterController::IsGrounded>();
    Bind<"OrvelEngine.CharacterController::get_velocity", &CharacterController::GetVelocity>();
    Bind<"OrvelEngine.CharacterController::get_collisionFlags", &CharacterController::GetCollisionFlags>();
    BindProperty<"OrvelEngine.CharacterController", "radius", &CharacterController::GetRadius,
                 &CharacterController::SetRadius>();
    BindProperty<"OrvelEngine.CharacterController", "height", &CharacterController::GetHeight,
                 &CharacterController::SetHeight>();
    BindProperty<"OrvelEngine.CharacterController", "center", &CharacterController::GetCenter,
                 &CharacterController::SetCenter>();
    BindProperty<"OrvelEngine.CharacterController", "slopeLimit", &CharacterController::GetSlopeLimit,
                 &CharacterController::SetSlopeLimit>();
    BindProperty<"OrvelEngine.CharacterController", "stepOffset", &CharacterController::GetStepOffset,
                 &CharacterController::SetStepOffset>();
    BindProperty<"OrvelEngine.CharacterController", "detectCollisions",
                 &CharacterController::GetDetectCollisions, &CharacterController::SetDetectCollisions>();

    Bind<"OrvelEngine.PhysicMaterial::INTERNAL_CALL_Internal_CreateDynamicsMaterial",
         &CreatePhysicMaterial>();
    BindProperty<"OrvelEngine.PhysicMaterial", "dynamicFriction", &PhysicMaterial::GetDynamicFriction,
                 &PhysicMaterial::SetDynamicFriction>();
    BindProperty<"OrvelEngine.PhysicMaterial", "staticFriction", &PhysicMaterial::GetStaticFriction,
                 &PhysicMaterial::SetStaticFriction>();
    BindProperty<"OrvelEngine.PhysicMaterial", "bouncyness", &PhysicMaterial::GetBouncyness,
                 &PhysicMaterial::SetBouncyness>();
    BindProperty<"OrvelEngine.PhysicMaterial", "frictionDirection2", &PhysicMaterial::GetFrictionDirection2,
                 &PhysicMaterial::SetFrictionDirection2>();
    BindProperty<"OrvelEngine.PhysicMaterial", "dynamicFriction2", &PhysicMaterial::GetDynamicFriction2,
                 &PhysicMaterial::SetDynamicFriction2>();
    BindProperty<"OrvelEngine.PhysicMaterial", "staticFriction2", &PhysicMaterial::GetStaticFriction2,
                 &PhysicMaterial::SetStaticFriction2>();
    BindProperty<"OrvelEngine.PhysicMaterial", "frictionCombine", &PhysicMaterial::GetFrictionCombine,
                 &PhysicMaterial::SetFrictionCombine>();
    BindProperty<"OrvelEngine.PhysicMaterial", "bounceCombine", &PhysicMaterial::GetBounceCombine,
                 &PhysicMaterial::SetBounceCombine>();
});
