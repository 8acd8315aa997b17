#include "Runtime/Dynamics/TerrainCollider.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Terrain/TerrainData.h"

using PhysicsKit::Actor;
using PhysicsKit::HeightField;
using PhysicsKit::HeightFieldGeometry;
using PhysicsKit::Shape;

IMPLEMENT_ENGINE_CLASS(TerrainCollider, &TerrainCollider::InitializeClass)

TerrainCollider::TerrainCollider(ObjectCreationMode mode) : Collider(mode), m_GroundUser(this) {}

void TerrainCollider::InitializeClass() {
    AddMessageHandler<TerrainCollider, &TerrainCollider::OnGroundModified>(kOnDidModifyGround);
    AddMessageHandler<TerrainCollider, &TerrainCollider::ReleaseShape>(kOnDidDeleteGround);
}

template <class Context>
void TerrainCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_TerrainData, "m_TerrainData");
}
IMPLEMENT_ENGINE_FIELDS(TerrainCollider)

std::optional<PhysicsKit::Geometry> TerrainCollider::MakeGeometry() {
    TerrainData* terrainData = m_TerrainData;
    if (!terrainData) return std::nullopt;
    // Linking again would lengthen the list that the terrain data may be iterating.
    if (!m_GroundUser.IsLinked()) terrainData->AddCollider(m_GroundUser);
    const Heightmap& ground = terrainData->GetHeightmap();
    auto field =
        PhysicsKit::HeightField::Create(ground.GetWidth(), ground.GetHeightCount(), ground.GetScale(),
                                        {ground.GetSamples().begin(), ground.GetSamples().end()});
    if (!field) return std::nullopt;
    return PhysicsKit::HeightFieldGeometry{std::move(field)};
}

static std::shared_ptr<const HeightField> GetField(const Shape* ground) {
    const auto* geometry = ground ? std::get_if<HeightFieldGeometry>(&ground->GetGeometry()) : nullptr;
    return geometry ? geometry->field : nullptr;
}

// How far the ground has risen into the actor.
static float GetRise(const Actor& actor, const Shape& ground, const HeightField& before) {
    float rise = 0;
    for (const auto& shape : actor.GetShapes()) {
        if (shape->IsTrigger() || !Shape::MayCollide(ground, *shape)) continue;
        AABB box = shape->GetBounds();
        box.m_Center -= ground.GetWorldPose().position;
        rise = std::max(rise, GetField(&ground)->GetRise(before, box));
    }
    return rise;
}

// Rising ground lifts what stands on it. Bodies that it swallowed would fall for ever.
void TerrainCollider::OnGroundModified() {
    const std::shared_ptr<const HeightField> before = GetField(GetShape());
    UpdateGeometry();
    if (!before || !GetField(GetShape())) return;
    const Shape& ground = *GetShape();
    MinMaxAABB changed{ground.GetBounds().GetMin(), ground.GetBounds().GetMax()};
    changed.Encapsulate(ground.GetWorldPose().position + before->GetBounds().GetMin());
    for (Actor* actor : GetPhysicsScene().FindMoving(changed.ToAABB())) {
        if (!actor->GetDetectsCollisions()) continue;
        const Vector3f rise{0, GetRise(*actor, ground, *before), 0};
        if (rise.y == 0) continue;
        if (Rigidbody* body = actor->GetRigidbody()) {
            if (actor->IsDynamic()) body->SetPosition(body->GetPosition() + rise);
        } else {
            Transform& character = *FindSibling<Transform>(*actor->GetShapes()[0]->GetCollider());
            character.SetPosition(character.GetPosition() + rise);
        }
    }
}

PhysicsKit::Pose TerrainCollider::GetPlacement() const {
    return {{}, QuaternionInverse(GetTransform().GetRotation())};
}

void TerrainCollider::SetTerrainData(PPtr<TerrainData> terrainData) {
    m_GroundUser.Unlink();
    m_TerrainData = terrainData;
    if (IsGameObjectActive()) CreateShape();
    MarkChanged();
}
