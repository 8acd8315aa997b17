#pragma once

#include <memory>
#include <vector>

#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Terrain/Heightmap.h"
#include "Runtime/Utilities/IntrusiveList.h"

class DetailMaps;
class SplatMaps;
class TerrainTrees;
class Texture2D;
// Messages that terrain data sends to its colliders.
extern const MessageIdentifier kOnDidModifyGround;
extern const MessageIdentifier kOnDidDeleteGround;

// What changed in a terrain's data; the script API's TerrainChangedFlags.
enum TerrainChange : int32_t {
    kHeightmapChanged = 1,
    kPrototypesChanged = 2,
    kPlacementChanged = 4,
    // Heights changed, but the levels of detail have not been recomputed.
    kDelayedHeightsChanged = 0x20,
    kWholeTerrainChanged = 0x40,
};

// The shape of the ground, what covers it and what grows on it.
class TerrainData : public NamedObject {
    ENGINE_CLASS(TerrainData, NamedObject, 156)
    ENGINE_FIELDS

    explicit TerrainData(ObjectCreationMode mode);
    ~TerrainData() override;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;

    // Resets the terrain to flat and bare. The resolutions are rounded up to valid ones.
    void Init(int32_t heightmapResolution, int32_t detailResolution, int32_t alphamapResolution);

    Heightmap& GetHeightmap() { return m_Heightmap; }
    const Heightmap& GetHeightmap() const { return m_Heightmap; }
    SplatMaps& GetSplats() { return *m_Splats; }
    const SplatMaps& GetSplats() const { return *m_Splats; }
    DetailMaps& GetDetails() { return *m_Details; }
    const DetailMaps& GetDetails() const { return *m_Details; }
    TerrainTrees& GetTrees() { return *m_Trees; }
    const TerrainTrees& GetTrees() const { return *m_Trees; }

    const PPtr<Texture2D>& GetLightmap() const { return m_Lightmap; }
    void SetLightmap(PPtr<Texture2D> lightmap);

    // Users are the game objects that draw the terrain. They are notified of every change.
    void AddUser(GameObject& user);
    void RemoveUser(GameObject& user);
    // Marks the data as changed and notifies the users.
    void UpdateUsers(TerrainChange changes);
    // Colliders are notified when the heights change and when the data is destroyed.
    void AddCollider(IntrusiveListNode<Object>& collider) { m_Colliders.Append(collider); }

 private:
    Heightmap m_Heightmap;
    std::unique_ptr<SplatMaps> m_Splats;
    std::unique_ptr<DetailMaps> m_Details;
    std::unique_ptr<TerrainTrees> m_Trees;
    PPtr<Texture2D> m_Lightmap;

    std::vector<PPtr<GameObject>> m_Users;
    IntrusiveList<Object> m_Colliders;
};
