#include "Runtime/Dynamics/TerrainCollider.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Terrain/TerrainData.h"

IMPLEMENT_ENGINE_CLASS(TerrainCollider, &TerrainCollider::InitializeClass)

TerrainCollider::TerrainCollider(ObjectCreationMode mode) : Collider(mode), m_GroundUser(this) {}

void TerrainCollider::InitializeClass() {
    AddMessageHandler<TerrainCollider, &TerrainCollider::UpdateGeometry>(kOnDidModifyGround);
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

PhysicsKit::Pose TerrainCollider::GetPlacement() const {
    return {{}, QuaternionInverse(GetTransform().GetRotation())};
}

void TerrainCollider::ReleaseShape() {
    m_GroundUser.Unlink();
    Super::ReleaseShape();
}

void TerrainCollider::SetTerrainData(PPtr<TerrainData> terrainData) {
    m_TerrainData = terrainData;
    if (IsGameObjectActive()) CreateShape();
    MarkChanged();
}
