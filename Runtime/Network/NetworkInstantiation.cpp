// How objects come and go on all peers at once.

#include "Runtime/BaseClasses/CloneObject.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Math/FiniteValues.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/RemoteMethod.h"
#include "Runtime/Mono/ScriptDestruction.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Network/PackMonoRPC.h"

static constexpr const char* kInstantiateCall = "__RPCNetworkInstantiate";
static constexpr const char* kDestroyCall = "__RPCNetworkDestroy";
static constexpr uint8_t kWholeGameObject = 255;

void NetworkManager::RegisterObjectCalls() {
    RegisterRPC(kInstantiateCall, [](RemoteCall& call) { GetNetworkManager().HandleInstantiate(call); });
    RegisterRPC(kDestroyCall, [](RemoteCall& call) { GetNetworkManager().HandleDestroy(call); });
}

void NetworkManager::AddPrefab(const AssetGUID& guid, PPtr<GameObject> prefab) {
    m_AssetToPrefab[guid] = prefab;
    m_PrefabToAsset[prefab.GetInstanceID()] = guid;
}

// Game object by game object, each before its children: the same order on all peers.
template <class T>
static void CollectComponents(const Transform& transform, std::vector<T*>& found) {
    const GameObject* gameObject = transform.GetGameObject();
    for (int32_t i = 0; gameObject && i < gameObject->GetComponentCount(); ++i)
        if (T* component = ObjectCast<T>(gameObject->GetComponentAtIndex(i))) found.push_back(component);
    for (int32_t i = 0; i < transform.GetChildCount(); ++i) CollectComponents(*transform.GetChild(i), found);
}

template <class T>
static std::vector<T*> CollectComponents(const GameObject& gameObject) {
    std::vector<T*> found;
    if (const Transform* transform = FindComponent<Transform>(gameObject))
        CollectComponents(*transform, found);
    return found;
}

static GameObject* GetGameObjectOf(Object* object) {
    if (const Component* component = ObjectCast<Component>(object)) return component->GetGameObject();
    return ObjectCast<GameObject>(object);
}

Object* NetworkManager::Instantiate(Object* prefab, const Vector3f& position, const Quaternionf& rotation,
                                    uint32_t group) {
    if (m_PeerType == kPeerDisconnected) {
        NetworkError(nullptr, "Failed Network.Instantiate because we are not connected.");
        return nullptr;
    }
    if (!prefab) {
        NetworkError(nullptr, "Failed Network.Instantiate because the prefab is null.");
        return nullptr;
    }
    const GameObject* gameObject = GetGameObjectOf(prefab);
    if (!gameObject) {
        NetworkError(prefab, "The prefab '%s' reference must be a component or game object.",
                     prefab->GetName().c_str());
        return nullptr;
    }
    const auto asset = m_PrefabToAsset.find(gameObject->GetInstanceID());
    if (asset == m_PrefabToAsset.end()) {
        NetworkError(prefab, "The object %s must be a prefab in the project view.",
                     prefab->GetName().c_str());
        return nullptr;
    }
    BitStream arguments;
    arguments.Write(group);
    for (const uint32_t word : asset->second.data) arguments.Write(word);
    const Component* component = ObjectCast<Component>(prefab);
    arguments.Write(component ? static_cast<uint8_t>(gameObject->GetComponentIndex(component))
                              : kWholeGameObject);
    for (const float value : {position.x, position.y, position.z}) arguments.Write(value);
    for (const float value : {rotation.x, rotation.y, rotation.z, rotation.w}) arguments.Write(value);
    const size_t viewCount = CollectComponents<NetworkView>(*gameObject).size();
    arguments.Write(static_cast<uint32_t>(viewCount));
    for (size_t i = 0; i < viewCount; ++i) AllocateViewID().Write(arguments);

    SendRPCByMode(kInstantiateCall, kRPCAll | kRPCBuffered, arguments, {}, group);
    return InstantiateFromStream(arguments, m_Peer.GetOwnAddress(), GetNetworkTime());
}

static std::vector<NetworkViewID> ReadViewIDs(BitStream& stream) {
    std::vector<NetworkViewID> viewIDs;
    uint32_t count = 0;
    stream.Read(count);
    for (NetworkViewID viewID; count > 0 && viewID.Read(stream); --count) viewIDs.push_back(viewID);
    return viewIDs;
}

static void GiveViewIDs(const GameObject& clone, const std::vector<NetworkViewID>& viewIDs) {
    const std::vector<NetworkView*> views = CollectComponents<NetworkView>(clone);
    for (size_t i = 0; i < std::min(views.size(), viewIDs.size()); ++i) views[i]->SetViewID(viewIDs[i]);
    if (views.size() != viewIDs.size())
        NetworkError(&clone,
                     "Network.Instantiate received non-matching number of view id's as contained in prefab");
}

static void TellScriptsOfInstantiation(const GameObject& clone, RemoteCall& call) {
    for (MonoBehaviour* script : CollectComponents<MonoBehaviour>(clone)) {
        MonoMethod* method = script->GetCallback(kScriptOnNetworkInstantiate);
        if (method && script->GetInstance())
            PackMonoRPC::InvokeArrivingRPC(*script, RemoteMethod(method), call, nullptr);
    }
}

Object* NetworkManager::InstantiateFromStream(BitStream& arguments, const SystemAddress& sender,
                                              uint32_t time) {
    uint32_t group = 0;
    AssetGUID guid;
    uint8_t componentIndex = kWholeGameObject;
    Vector3f position;
    Quaternionf rotation;
    arguments.Read(group);
    for (uint32_t& word : guid.data) arguments.Read(word);
    arguments.Read(componentIndex);
    for (float* value : {&position.x, &position.y, &position.z}) arguments.Read(*value);
    for (float* value : {&rotation.x, &rotation.y, &rotation.z, &rotation.w}) arguments.Read(*value);
    const std::vector<NetworkViewID> viewIDs = ReadViewIDs(arguments);
    if (!IsFinite(position) || !IsFinite(rotation)) {
        NetworkError(nullptr, "Network.Instantiate received a place that is no place, from %s",
                     ToString(sender).c_str());
        return nullptr;
    }

    const auto asset = m_AssetToPrefab.find(guid);
    if (asset == m_AssetToPrefab.end()) {
        NetworkError(nullptr,
                     "Network.Instantiate on the receiving client failed because the asset couldn't be found "
                     "in the project");
        return nullptr;
    }
    GameObject* prefab = asset->second;
    if (!prefab) {
        NetworkError(nullptr, "Network.Instantiate sent component but found asset is not a prefab.");
        return nullptr;
    }
    Object* source = prefab;
    if (componentIndex != kWholeGameObject) {
        if (componentIndex >= prefab->GetComponentCount()) {
            NetworkError(prefab, "Network.Instantiate component index is out of bounds.");
            return nullptr;
        }
        source = prefab->GetComponentAtIndex(componentIndex);
    }
    InstanceIDRemap clones;
    Object* clone = CloneObject(source, position, QuaternionNormalize(rotation), clones);
    if (!clone) return nullptr;
    const GameObject& gameObject = *GetGameObjectOf(clone);
    GiveViewIDs(gameObject, viewIDs);
    AwakeClonedObjects(clones);
    RemoteCall call = {kInstantiateCall, {}, sender, time};
    TellScriptsOfInstantiation(gameObject, call);
    return clone;
}

void NetworkManager::HandleInstantiate(RemoteCall& call) {
    uint32_t group = 0;
    if (!call.arguments.Read(group) || !IsReceivingEnabled(call.sender, group)) {
        NetworkLog(nullptr,
                   "Network.Instantiate was ignored since the group of the network view is disabled.");
        return;
    }
    call.arguments.SetReadPosition(0);
    RemoteCall received = call;
    InstantiateFromStream(received.arguments, call.sender, call.time);
    RelayAndBufferRPC(call, kRPCAll | kRPCBuffered, {}, group);
}

void NetworkManager::Destroy(const NetworkViewID& viewID) {
    NetworkLog(nullptr, "Destroying object with view ID '%s'", viewID.ToString().c_str());
    const NetworkView* view = ViewIDToNetworkView(viewID);
    if (!view) {
        NetworkFailure("Couldn't destroy object because the associate network view was not found");
        return;
    }
    // The server would refuse it, and the object would be missing here alone.
    if (IsClient() && !IsMine(viewID)) {
        NetworkFailure("Couldn't destroy object because its network view '%s' belongs to another player",
                       viewID.ToString().c_str());
        return;
    }
    const uint32_t group = static_cast<uint32_t>(view->GetGroup());
    ScriptDestroyObject(view->GetGameObject(), -1);
    BitStream arguments;
    viewID.Write(arguments);
    if (IsServer()) {
        SendRPCToAllPlayers(kDestroyCall, arguments, kUnassignedAddress, std::nullopt, group);
    } else if (const NetworkPlayerRecord* server = m_Players.Find(0)) {
        SendRPCToPlayer(kDestroyCall, *server, arguments, group);
    }
}

// A client takes it from its server, and the server from the one to whom the view belongs.
void NetworkManager::HandleDestroy(RemoteCall& call) {
    NetworkViewID viewID;
    viewID.Read(call.arguments);
    NetworkLogFull(nullptr, "Network destroying view ID '%s'", viewID.ToString().c_str());
    const int32_t playerID = FindPlayerID(call.sender);
    if (playerID == kNoPlayer || (IsServer() && GetOwner(viewID) != playerID)) {
        NetworkError(nullptr, "Couldn't perform remote Network.Destroy of '%s' because %s doesn't own it.",
                     viewID.ToString().c_str(), ToString(call.sender).c_str());
        return;
    }
    uint32_t group = 0;
    if (const NetworkView* view = ViewIDToNetworkView(viewID)) {
        group = static_cast<uint32_t>(view->GetGroup());
        ScriptDestroyObject(view->GetGameObject(), -1);
    } else {
        NetworkError(
            nullptr,
            "Couldn't perform remote Network.Destroy because the network view '%s' could not be located.",
            viewID.ToString().c_str());
    }
    if (IsServer()) SendRPCToAllPlayers(kDestroyCall, call.arguments, call.sender, std::nullopt, group);
}

void NetworkManager::DestroyPlayerObjects(int32_t playerID) {
    if (IsClient() && playerID != m_OwnPlayerID) {
        NetworkError(nullptr, "A client can only destroy his own player objects, %d is a remote player",
                     playerID);
        return;
    }
    NetworkLog(nullptr, "Destroying objects belonging to player %d", playerID);
    std::vector<NetworkViewID> viewIDs;
    for (IntrusiveList<NetworkView>* views : {&m_SynchronizedViews, &m_UnsynchronizedViews})
        for (const NetworkView& view : *views)
            if (GetOwner(view.GetViewID()) == playerID) viewIDs.push_back(view.GetViewID());
    for (const NetworkViewID& viewID : viewIDs) Destroy(viewID);
    if (viewIDs.empty()) NetworkNotice("No objects for the given player ID were deleted %d", playerID);
}
