#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/Collision.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/MeshCollider.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Dynamics/TerrainCollider.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Export/RaycastHitRecord.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptMessages.h"
#include "Runtime/Terrain/TerrainData.h"

static const MessageIdentifier kOnControllerColliderHit("OnControllerColliderHit", kScriptMessage,
                                                        kManagedObjectTag);
// Never sent; it only takes its number among the messages.
static const MessageIdentifier kOnControllerControllerHit("OnControllerControllerHit", kScriptMessage,
                                                          kManagedObjectTag);

// ---- Managed records, matched by field order

namespace {

struct ContactPointRecord {
    Vector3f point;
    Vector3f normal;
    MonoObject* thisCollider;
    MonoObject* otherCollider;
};

struct CollisionRecord {
    Vector3f relativeVelocity;
    MonoObject* rigidbody;
    MonoObject* collider;
    MonoObject* contacts;
};

struct ControllerHitRecord {
    MonoObject* controller;
    MonoObject* collider;
    Vector3f point;
    Vector3f normal;
    Vector3f moveDirection;
    float moveLength;
    bool push;
};

}  // namespace

// Each side receives a record that describes the other.
static MonoObject* CreateScriptCollision(const Collision& collision) {
    const int self = collision.receiver, other = 1 - self;
    const float sign = self == 0 ? 1 : -1;
    std::vector<ContactPointRecord> contacts;
    for (const CollisionContact& contact : collision.contacts) {
        contacts.push_back({contact.point, contact.normal * sign,
                            GetOrCreateManagedWrapper(contact.colliders[self]),
                            GetOrCreateManagedWrapper(contact.colliders[other])});
    }
    MonoObject* object = CreateScriptObjectOfClass("Collision", "OrvelEngine");
    CollisionRecord& record = GetFirstScriptField<CollisionRecord>(object);
    record.relativeVelocity = collision.relativeVelocity * -sign;
    SetScriptReference(record.rigidbody, GetOrCreateManagedWrapper(collision.rigidbodies[other]));
    SetScriptReference(record.collider, GetOrCreateManagedWrapper(collision.colliders[other]));
    MonoClass* contactClass = FindScriptClass("OrvelEngine", "ContactPoint");
    SetScriptReference(record.contacts, reinterpret_cast<MonoObject*>(CreateScriptArrayFromData(
                                            contacts.data(), contacts.size(), contactClass)));
    return object;
}

static bool ReportControllerHit(CharacterController& controller, Collider& collider,
                                const PhysicsKit::ControllerHit& hit) {
    MonoObject* object = CreateScriptObjectOfClass("ControllerColliderHit", "OrvelEngine");
    ControllerHitRecord& record = GetFirstScriptField<ControllerHitRecord>(object);
    SetScriptReference(record.controller, GetOrCreateManagedWrapper(&controller));
    SetScriptReference(record.collider, GetOrCreateManagedWrapper(&collider));
    record.point = hit.point;
    record.normal = hit.normal;
    record.moveDirection = hit.direction;
    record.moveLength = hit.length;
    controller.DispatchMessageToGameObject(kOnControllerColliderHit, MessageData::ForManagedObject(object));
    return GetFirstScriptField<ControllerHitRecord>(object).push;
}

// ---- Queries

// Returns false for a zero direction, which hits nothing.
static bool MakeRay(const Vector3f& origin, const Vector3f& direction, Ray& ray) {
    if (!(Magnitude(direction) > Vector3f::epsilon)) return false;
    ray = {origin, NormalizeVector3f(direction)};
    return true;
}

static bool Raycast(const Vector3f& origin, const Vector3f& direction, RaycastHitRecord& record,
                    float distance, uint32_t layerMask) {
    SetScriptReference(record.collider, nullptr);
    Ray ray;
    RaycastHit hit;
    if (!MakeRay(origin, direction, ray) || !GetPhysicsManager().Raycast(ray, distance, layerMask, hit))
        return false;
    record.Set(hit);
    return true;
}

static bool RaycastTest(const Vector3f& origin, const Vector3f& direction, float distance,
                        uint32_t layerMask) {
    Ray ray;
    RaycastHit hit;
    return MakeRay(origin, direction, ray) && GetPhysicsManager().Raycast(ray, distance, layerMask, hit);
}

static std::vector<RaycastHitRecord> RaycastAll(const Vector3f& origin, const Vector3f& direction,
                                                float distance, uint32_t layerMask) {
    Ray ray;
    if (!MakeRay(origin, direction, ray)) return {};
    const std::vector<RaycastHit> hits = GetPhysicsManager().RaycastAll(ray, distance, layerMask);
    std::vector<RaycastHitRecord> records(hits.size());
    for (size_t i = 0; i < hits.size(); ++i) records[i].Set(hits[i]);
    return records;
}

// From 0 to 1 across the terrain, which is neither rotated nor scaled.
static Vector2f GetTerrainTexCoord(const TerrainCollider& terrain, const Vector3f& point) {
    const TerrainData* data = terrain.GetTerrainData();
    if (!data) return {};
    const Vector3f offset = point - FindSibling<Transform>(terrain)->GetPosition();
    const Vector3f size = data->GetHeightmap().GetSize();
    return {offset.x / size.x, offset.z / size.z};
}

// The texture coordinate of a hit; only meshes and terrains have any.
static void CalculateRaycastTexCoord(Vector2f& result, Collider* collider, const Vector2f& uv,
                                     const Vector3f& point, uint32_t triangle, int32_t channel) {
    result = {};
    if (const TerrainCollider* terrain = ObjectCast<TerrainCollider>(collider)) {
        result = GetTerrainTexCoord(*terrain, point);
        return;
    }
    const MeshCollider* meshCollider = ObjectCast<MeshCollider>(collider);
    const Mesh* mesh = meshCollider ? meshCollider->GetSharedMesh() : nullptr;
    uint32_t corners[3];
    if (!mesh || !mesh->GetTriangle(triangle, corners)) return;
    const std::vector<Vector2f>& coordinates =
        channel == 1 && !mesh->GetUV1().empty() ? mesh->GetUV1() : mesh->GetUV();
    if (coordinates.empty()) return;
    const float weights[] = {1 - uv.x - uv.y, uv.x, uv.y};
    for (int corner = 0; corner < 3; ++corner) {
        result.x += coordinates[corners[corner]].x * weights[corner];
        result.y += coordinates[corners[corner]].y * weights[corner];
    }
}

// Binds a setting of the manager as a static property.
template <ManagedName kGetterName, ManagedName kSetterName, auto kGetter, auto kSetter>
static void BindSetting() {
    Bind<kGetterName, []() { return (GetPhysicsManager().*kGetter)(); }>();
    Bind<kSetterName, [](std::remove_cvref_t<decltype((GetPhysicsManager().*kGetter)())> value) {
        (GetPhysicsManager().*kSetter)(value);
    }>();
}

static const InternalCalls s_PhysicsCalls([] {
    SetScriptCollisionConverter(&CreateScriptCollision);
    SetControllerHitReporter(&ReportControllerHit);

    using Manager = PhysicsManager;
    BindSetting<"OrvelEngine.Physics::get_gravity", "OrvelEngine.Physics::set_gravity", &Manager::GetGravity,
                &Manager::SetGravity>();
    BindSetting<"OrvelEngine.Physics::get_minPenetrationForPenalty",
                "OrvelEngine.Physics::set_minPenetrationForPenalty", &Manager::GetMinPenetrationForPenalty,
                &Manager::SetMinPenetrationForPenalty>();
    BindSetting<"OrvelEngine.Physics::get_bounceThreshold", "OrvelEngine.Physics::set_bounceThreshold",
                &Manager::GetBounceThreshold, &Manager::SetBounceThreshold>();
    BindSetting<"OrvelEngine.Physics::get_sleepVelocity", "OrvelEngine.Physics::set_sleepVelocity",
                &Manager::GetSleepVelocity, &Manager::SetSleepVelocity>();
    BindSetting<"OrvelEngine.Physics::get_sleepAngularVelocity",
                "OrvelEngine.Physics::set_sleepAngularVelocity", &Manager::GetSleepAngularVelocity,
                &Manager::SetSleepAngularVelocity>();
    BindSetting<"OrvelEngine.Physics::get_maxAngularVelocity", "OrvelEngine.Physics::set_maxAngularVelocity",
                &Manager::GetMaxAngularVelocity, &Manager::SetMaxAngularVelocity>();
    BindSetting<"OrvelEngine.Physics::get_solverIterationCount",
                "OrvelEngine.Physics::set_solverIterationCount", &Manager::GetSolverIterationCount,
                &Manager::SetSolverIterationCount>();
    // Kept for old scripts; the simulation has no such force.
    BindProperty<"OrvelEngine.Physics", "penetrationPenaltyForce", [] { return 0.0f; }, [](float) {}>();

    Bind<"OrvelEngine.Physics::INTERNAL_CALL_Internal_Raycast", &Raycast>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_Internal_RaycastTest", &RaycastTest>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_RaycastAll", &RaycastAll>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_OverlapSphere",
         [](const Vector3f& center, float radius, uint32_t layerMask) {
             return GetPhysicsManager().OverlapSphere(center, radius, layerMask);
         }>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_CheckSphere",
         [](const Vector3f& center, float radius, uint32_t layerMask) {
             return GetPhysicsManager().CheckCapsule(center, center, radius, layerMask);
         }>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_CheckCapsule",
         [](const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask) {
             return GetPhysicsManager().CheckCapsule(start, end, radius, layerMask);
         }>();
    Bind<"OrvelEngine.Physics::INTERNAL_CALL_IgnoreCollision",
         [](Collider& a, Collider& b, bool ignore) { GetPhysicsManager().IgnoreCollision(a, b, ignore); }>();
    Bind<"OrvelEngine.RaycastHit::INTERNAL_CALL_CalculateRaycastTexCoord", &CalculateRaycastTexCoord>();
});
