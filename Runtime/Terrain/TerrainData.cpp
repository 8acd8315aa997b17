#include "Runtime/Terrain/TerrainData.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Terrain/DetailMaps.h"
#include "Runtime/Terrain/SplatMaps.h"
#include "Runtime/Terrain/TerrainTrees.h"
#include "Runtime/Utilities/Report.h"

// Sent to the users, with the TerrainChange bits.
static const MessageIdentifier kNotifyTerrainChanged("NotifyTerrainChanged", kScriptMessage,
                                                     GetMessageTypeTag<int32_t>(), "TerrainChangedFlags");

// Sent to the colliders.
const MessageIdentifier kOnDidModifyGround("OnDidModifyGround", kEngineMessage);
const MessageIdentifier kOnDidDeleteGround("OnDidDeleteGround", kEngineMessage);

IMPLEMENT_ENGINE_CLASS(TerrainData)

TerrainData::TerrainData(ObjectCreationMode mode)
    : NamedObject(mode),
      m_Splats(std::make_unique<SplatMaps>()),
      m_Details(std::make_unique<DetailMaps>()),
      m_Trees(std::make_unique<TerrainTrees>()) {}

TerrainData::~TerrainData() = default;

void TerrainData::Withdraw() {
    for (Object& collider : m_Colliders) SendMessageToObject(collider, kOnDidDeleteGround, {});
    m_Colliders.Clear();
    m_Splats->DestroyTextures();
    m_Details->DestroyAtlasTexture();
    Super::Withdraw();
}

template <class Context>
void TerrainData::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Heightmap, "m_Heightmap");
    transfer.Transfer(*m_Splats, "m_SplatMaps");
    transfer.Transfer(*m_Details, "m_DetailMaps");
    transfer.Transfer(*m_Trees, "m_Trees");
    transfer.Transfer(m_Lightmap, "m_Lightmap");
}
IMPLEMENT_ENGINE_FIELDS(TerrainData)

void TerrainData::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    const auto check = [this](bool isValid, const char* part) {
        if (!isValid)
            ReportError("The " + (part + (" of the terrain '" + GetName())) + "' are damaged", this);
    };
    check(m_Heightmap.CompleteReading(), "heights");
    check(m_Splats->CompleteReading(), "alphamaps");
    check(m_Details->CompleteReading(), "details");
    check(m_Trees->CompleteReading(), "trees");
}

void TerrainData::Init(int32_t heightmapResolution, int32_t detailResolution, int32_t alphamapResolution) {
    m_Heightmap.SetResolution(heightmapResolution);
    m_Details->SetResolution(detailResolution);
    m_Splats->SetResolution(alphamapResolution);
    UpdateUsers(kWholeTerrainChanged);
}

void TerrainData::SetLightmap(PPtr<Texture2D> lightmap) {
    m_Lightmap = lightmap;
    UpdateUsers(kWholeTerrainChanged);
}

// ---- Users

void TerrainData::AddUser(GameObject& user) {
    RemoveUser(user);
    m_Users.push_back(&user);
}

void TerrainData::RemoveUser(GameObject& user) {
    std::erase(m_Users, PPtr<GameObject>(&user));
}

void TerrainData::UpdateUsers(TerrainChange changes) {
    MarkChanged();
    if (changes & (kHeightmapChanged | kDelayedHeightsChanged | kWholeTerrainChanged))
        for (Object& collider : m_Colliders) SendMessageToObject(collider, kOnDidModifyGround, {});
    std::erase_if(m_Users, [](const PPtr<GameObject>& user) { return !user; });
    // Receivers may add and remove users.
    const std::vector<PPtr<GameObject>> users = m_Users;
    for (const PPtr<GameObject>& user : users)
        if (user) user->DispatchMessage(kNotifyTerrainChanged, static_cast<int32_t>(changes));
}
