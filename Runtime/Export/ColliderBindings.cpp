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
    Bind<"OrvelEngine.Collider::get_isTrigger", &Collider::GetIsTrigger>();
    Bind<"OrvelEngine.Collider::set_isTrigger", &Collider::SetIsTrigger>();
    Bind<"OrvelEngine.Collider::get_material", &Collider::GetInstantiatedMaterial>();
    Bind<"OrvelEngine.Collider::set_material", &Collider::SetSharedMaterial>();
    Bind<"OrvelEngine.Collider::get_sharedMaterial", &Collider::GetSharedMaterial>();
    Bind<"OrvelEngine.Collider::set_sharedMaterial", &Collider::SetSharedMaterial>();
    Bind<"OrvelEngine.Collider::get_bounds", &Collider::GetBounds>();
    Bind<"OrvelEngine.Collider::INTERNAL_CALL_ClosestPointOnBounds", &Collider::ClosestPointOnBounds>();
    Bind<"OrvelEngine.Collider::INTERNAL_CALL_Internal_Raycast", &Raycast>();

    Bind<"OrvelEngine.BoxCollider::get_center", &BoxCollider::GetCenter>();
    Bind<"OrvelEngine.BoxCollider::set_center", &BoxCollider::SetCenter>();
    Bind<"OrvelEngine.BoxCollider::get_size", &BoxCollider::GetSize>();
    Bind<"OrvelEngine.BoxCollider::set_size", &BoxCollider::SetSize>();

    Bind<"OrvelEngine.SphereCollider::get_center", &SphereCollider::GetCenter>();
    Bind<"OrvelEngine.SphereCollider::set_center", &SphereCollider::SetCenter>();
    Bind<"OrvelEngine.SphereCollider::get_radius", &SphereCollider::GetRadius>();
    Bind<"OrvelEngine.SphereCollider::set_radius", &SphereCollider::SetRadius>();

    Bind<"OrvelEngine.CapsuleCollider::get_center", &CapsuleCollider::GetCenter>();
    Bind<"OrvelEngine.CapsuleCollider::set_center", &CapsuleCollider::SetCenter>();
    Bind<"OrvelEngine.CapsuleCollider::get_radius", &CapsuleCollider::GetRadius>();
    Bind<"OrvelEngine.CapsuleCollider::set_radius", &CapsuleCollider::SetRadius>();
    Bind<"OrvelEngine.CapsuleCollider::get_height", &CapsuleCollider::GetHeight>();
    Bind<"OrvelEngine.CapsuleCollider::set_height", &CapsuleCollider::SetHeight>();
    Bind<"OrvelEngine.CapsuleCollider::get_direction", &CapsuleCollider::GetDirection>();
    Bind<"OrvelEngine.CapsuleCollider::set_direction", &CapsuleCollider::SetDirection>();

    Bind<"OrvelEngine.MeshCollider::get_sharedMesh", &MeshCollider::GetSharedMesh>();
    Bind<"OrvelEngine.MeshCollider::set_sharedMesh", &MeshCollider::SetSharedMesh>();
    Bind<"OrvelEngine.MeshCollider::get_convex", &MeshCollider::GetConvex>();
    Bind<"OrvelEngine.MeshCollider::set_convex", &MeshCollider::SetConvex>();
    Bind<"OrvelEngine.MeshCollider::get_smoothSphereCollisions", &MeshCollider::GetSmoothSphereCollisions>();
    Bind<"OrvelEngine.MeshCollider::set_smoothSphereCollisions", &MeshCollider::SetSmoothSphereCollisions>();

    Bind<"OrvelEngine.TerrainCollider::get_terrainData", &TerrainCollider::GetTerrainData>();
    Bind<"OrvelEngine.TerrainCollider::set_terrainData", &TerrainCollider::SetTerrainData>();

    Bind<"OrvelEngine.RaycastCollider::get_center", &RaycastCollider::GetCenter>();
    Bind<"OrvelEngine.RaycastCollider::set_center", &RaycastCollider::SetCenter>();
    Bind<"OrvelEngine.RaycastCollider::get_length", &RaycastCollider::GetLength>();
    Bind<"OrvelEngine.RaycastCollider::set_length", &RaycastCollider::SetLength>();

    Bind<"OrvelEngine.WheelCollider::get_center", &WheelCollider::GetCenter>();
    Bind<"OrvelEngine.WheelCollider::set_center", &WheelCollider::SetCenter>();
    Bind<"OrvelEngine.WheelCollider::get_radius", &WheelCollider::GetRadius>();
    Bind<"OrvelEngine.WheelCollider::set_radius", &WheelCollider::SetRadius>();
    Bind<"OrvelEngine.WheelCollider::get_suspensionDistance", &WheelCollider::GetSuspensionDistance>();
    Bind<"OrvelEngine.WheelCollider::set_suspensionDistance", &WheelCollider::SetSuspensionDistance>();
    Bind<"OrvelEngine.WheelCollider::get_suspensionSpring", &WheelCollider::GetSuspensionSpring>();
    Bind<"OrvelEngine.WheelCollider::set_suspensionSpring", &WheelCollider::SetSuspensionSpring>();
    Bind<"OrvelEngine.WheelCollider::get_mass", &WheelCollider::GetMass>();
    Bind<"OrvelEngine.WheelCollider::set_mass", &WheelCollider::SetMass>();
    Bind<"OrvelEngine.WheelCollider::get_forwardFriction", &WheelCollider::GetForwardFriction>();
    Bind<"OrvelEngine.WheelCollider::set_forwardFriction", &WheelCollider::SetForwardFriction>();
    Bind<"OrvelEngine.WheelCollider::get_sidewaysFriction", &WheelCollider::GetSidewaysFriction>();
    Bind<"OrvelEngine.WheelCollider::set_sidewaysFriction", &WheelCollider::SetSidewaysFriction>();
    Bind<"OrvelEngine.WheelCollider::get_motorTorque", &WheelCollider::GetMotorTorque>();
    Bind<"OrvelEngine.WheelCollider::set_motorTorque", &WheelCollider::SetMotorTorque>();
    Bind<"OrvelEngine.WheelCollider::get_brakeTorque", &WheelCollider::GetBrakeTorque>();
    Bind<"OrvelEngine.WheelCollider::set_brakeTorque", &WheelCollider::SetBrakeTorque>();
    Bind<"OrvelEngine.WheelCollider::get_steerAngle", &WheelCollider::GetSteerAngle>();
    Bind<"OrvelEngine.WheelCollider::set_steerAngle", &WheelCollider::SetSteerAngle>();
    Bind<"OrvelEngine.WheelCollider::get_isGrounded",
         [](const WheelCollider& wheel) { return wheel.GetGroundContact() != nullptr; }>();
    Bind<"OrvelEngine.WheelCollider::get_rpm", &WheelCollider::GetRpm>();
    Bind<"OrvelEngine.WheelCollider::INTERNAL_CALL_GetGroundHit", &GetGroundHit>();

    Bind<"OrvelEngine.CharacterController::INTERNAL_CALL_Move", &CharacterController::Move>();
    Bind<"OrvelEngine.CharacterController::INTERNAL_CALL_SimpleMove", &CharacterController::SimpleMove>();
    Bind<"OrvelEngine.CharacterController::get_isGrounded", &CharacterController::IsGrounded>();
    Bind<"OrvelEngine.CharacterController::get_velocity", &CharacterController::GetVelocity>();
    Bind<"OrvelEngine.CharacterController::get_collisionFlags", &CharacterController::GetCollisionFlags>();
    Bind<"OrvelEngine.CharacterController::get_radius", &CharacterController::GetRadius>();
    Bind<"OrvelEngine.CharacterController::set_radius", &CharacterController::SetRadius>();
    Bind<"OrvelEngine.CharacterController::get_height", &CharacterController::GetHeight>();
    Bind<"OrvelEngine.CharacterController::set_height", &CharacterController::SetHeight>();
    Bind<"OrvelEngine.CharacterController::get_center", &CharacterController::GetCenter>();
    Bind<"OrvelEngine.CharacterController::set_center", &CharacterController::SetCenter>();
    Bind<"OrvelEngine.CharacterController::get_slopeLimit", &CharacterController::GetSlopeLimit>();
    Bind<"OrvelEngine.CharacterController::set_slopeLimit", &CharacterController::SetSlopeLimit>();
    Bind<"OrvelEngine.CharacterController::get_stepOffset", &CharacterController::GetStepOffset>();
    Bind<"OrvelEngine.CharacterController::set_stepOffset", &CharacterController::SetStepOffset>();
    Bind<"OrvelEngine.CharacterController::get_detectCollisions",
         &CharacterController::GetDetectCollisions>();
    Bind<"OrvelEngine.CharacterController::set_detectCollisions",
         &CharacterController::SetDetectCollisions>();

    Bind<"OrvelEngine.PhysicMaterial::INTERNAL_CALL_Internal_CreateDynamicsMaterial",
         &CreatePhysicMaterial>();
    Bind<"OrvelEngine.PhysicMaterial::get_dynamicFriction", &PhysicMaterial::GetDynamicFriction>();
    Bind<"OrvelEngine.PhysicMaterial::set_dynamicFriction", &PhysicMaterial::SetDynamicFriction>();
    Bind<"OrvelEngine.PhysicMaterial::get_staticFriction", &PhysicMaterial::GetStaticFriction>();
    Bind<"OrvelEngine.PhysicMaterial::set_staticFriction", &PhysicMaterial::SetStaticFriction>();
    Bind<"OrvelEngine.PhysicMaterial::get_bouncyness", &PhysicMaterial::GetBouncyness>();
    Bind<"OrvelEngine.PhysicMaterial::set_bouncyness", &PhysicMaterial::SetBouncyness>();
    Bind<"OrvelEngine.PhysicMaterial::get_frictionDirection2", &PhysicMaterial::GetFrictionDirection2>();
    Bind<"OrvelEngine.PhysicMaterial::set_frictionDirection2", &PhysicMaterial::SetFrictionDirection2>();
    Bind<"OrvelEngine.PhysicMaterial::get_dynamicFriction2", &PhysicMaterial::GetDynamicFriction2>();
    Bind<"OrvelEngine.PhysicMaterial::set_dynamicFriction2", &PhysicMaterial::SetDynamicFriction2>();
    Bind<"OrvelEngine.PhysicMaterial::get_staticFriction2", &PhysicMaterial::GetStaticFriction2>();
    Bind<"OrvelEngine.PhysicMaterial::set_staticFriction2", &PhysicMaterial::SetStaticFriction2>();
    Bind<"OrvelEngine.PhysicMaterial::get_frictionCombine", &PhysicMaterial::GetFrictionCombine>();
    Bind<"OrvelEngine.PhysicMaterial::set_frictionCombine", &PhysicMaterial::SetFrictionCombine>();
    Bind<"OrvelEngine.PhysicMaterial::get_bounceCombine", &PhysicMaterial::GetBounceCombine>();
    Bind<"OrvelEngine.PhysicMaterial::set_bounceCombine", &PhysicMaterial::SetBounceCombine>();
});
