#include "GameData/Builder/NetworkPreparation.h"

#include <set>

#include "GameData/Builder/DataFilePlan.h"
#include "GameData/Builder/ObjectPath.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"

// The GUID is a hash of the prefab's path and local file ID, so every build of a game gives it the same one.
static AssetGUID MakeGUID(const PlannedObject& prefab) {
    const std::string name = prefab.path->GetText() + "#" + std::to_string(prefab.localFileID);
    AssetGUID guid;
    uint64_t hash = 0xCBF29CE484222325;
    for (uint32_t& word : guid.data) {
        for (const char character : name) hash = (hash ^ static_cast<uint8_t>(character)) * 0x100000001B3;
        word = static_cast<uint32_t>(hash >> 32);
    }
    return guid;
}

static void ListPrefabs(const DataFilePlan& file) {
    for (const PlannedObject& planned : file.objects) {
        const GameObject* gameObject = ObjectCast<GameObject>(planned.object);
        const Transform* transform = gameObject ? FindComponent<Transform>(*gameObject) : nullptr;
        if (transform && !transform->GetParent())
            GetNetworkManager().GetPrefabs()[MakeGUID(planned)] = gameObject;
    }
}

// A view with an ID in the JSON file keeps it.
static void NumberViews(const DataFilePlan& file) {
    std::set<uint32_t> taken;
    std::vector<NetworkView*> unnumbered;
    for (const PlannedObject& planned : file.objects) {
        NetworkView* view = ObjectCast<NetworkView>(planned.object);
        if (!view) continue;
        if (view->GetViewID().IsAssigned()) {
            taken.insert(view->GetViewID().m_ID);
        } else {
            unnumbered.push_back(view);
        }
    }
    uint32_t number = 1;
    for (NetworkView* view : unnumbered) {
        while (taken.count(number) != 0) ++number;
        view->SetViewID(NetworkViewID::Scene(number++));
    }
}

void PrepareForNetwork(const std::deque<DataFilePlan>& files) {
    // A project for tests may have no managers.
    if (!GetNetworkManagerPtr()) return;
    for (const DataFilePlan& file : files) {
        if (file.isLevel) {
            NumberViews(file);
        } else {
            ListPrefabs(file);
        }
    }
}
