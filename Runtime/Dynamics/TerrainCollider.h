#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Utilities/IntrusiveList.h"

class TerrainData;

// Collides with a terrain's height map. Like the rendered terrain, it starts at the transform's position and
// is neither rotated nor scaled.
class TerrainCollider : public Collider {
    ENGINE_CLASS(TerrainCollider, Collider, 154)
    ENGINE_FIELDS

    explicit TerrainCollider(ObjectCreationMode mode);
    static void InitializeClass();

    const PPtr<TerrainData>& GetTerrainData() const { return m_TerrainData; }
    void SetTerrainData(PPtr<TerrainData> terrainData);

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override;
    void OnScaleChanged() override {}

 private:
    void OnGroundModified();

    PPtr<TerrainData> m_TerrainData;
    IntrusiveListNode<Object> m_GroundUser;
};
