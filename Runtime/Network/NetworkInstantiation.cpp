#include "Runtime/Network/NetworkInstantiation.h"

#include <algorithm>
#include <ranges>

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
// Far more than any prefab has. A message could hold millions, which would take seconds to read.
static constexpr uint32_t kMaxViewCount = 65536;

// The arguments of kInstantiateCall.
struct InstantiateRequest {
    uint32_t group = 0;
    AssetGUID guid;
    uint8_t componentIndex = kWholeGameObject;
    Vector3f position;
    Quaternionf rotation;
    std::vector<NetworkViewID> viewIDs;

    BitStream Write() const;
    // Returns false for a call that is truncated or has too many view IDs.
    bool Read(BitStream& stream);

    RPCView GetView() const { return {{}, group, viewIDs.empty() ? NetworkViewID() : viewIDs.front()}; }
};

BitStream InstantiateRequest::Write() const {
    BitStream stream;
    stream.Write(group);
    for (const uint32_t word : guid.data) stream.Write(word);
    stream.Write(componentIndex);
    for (const float value : {position.x, position.y, position.z}) stream.Write(value);
    for (const float value : {rotation.x, rotation.y, rotation.z, rotation.w}) stream.Write(value);
    stream.Write(static_cast<uint32_t>(viewIDs.size()));
    for (const NetworkViewID& viewID : viewIDs) viewID.Write(stream);
    return stream;
}

bool InstantiateRequest::Read(BitStream& stream) {
    const auto read = [&](auto&... values) { return (stream.Read(values) && ...); };
    uint32_t viewCount = 0;
    if (!read(group, guid.data[0], guid.data[1], guid.data[2], guid.data[3], componentIndex) ||
        !read(position.x, position.y, position.z, rotation.x, rotation.y, rotation.z, rotation.w,
              viewCount) ||
        viewCount > kMaxViewCount)
        return false;
    for (; viewCount > 0; --viewCount)
        if (!viewIDs.emplace_back().Read(stream)) return false;
    return true;
}

// Depth first, parents before children, so that the order is the same on all peers.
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

static void ReportViewCountMismatch(const GameObject& gameObject) {
    NetworkError(&gameObject,
                 "Network.Instantiate received non-matching number of view id's as contained in prefab");
}

static void GiveViewIDs(const GameObject& clone, const std::vector<NetworkViewID>& viewIDs) {
    const std::vector<NetworkView*> views = CollectComponents<NetworkView>(clone);
    for (size_t i = 0; i < std::min(views.size(), viewIDs.size()); ++i) {
        views[i]->SetViewID(viewIDs[i]);
        views[i]->SetInstantiationID(viewIDs.front());
    }
    if (views.size() != viewIDs.size()) ReportViewCountMismatch(clone);
}

static void NotifyInstantiated(const GameObject& clone, RemoteCall& call) {
    for (MonoBehaviour* script : CollectComponents<MonoBehaviour>(clone)) {
        MonoMethod* method = script->GetCallback(kScriptOnNetworkInstantiate);
        if (method && script->GetInstance())
            PackMonoRPC::InvokeArrivingRPC(*script, RemoteMethod(method), call, nullptr);
    }
}

static Object* InstantiateFromRequest(Object& source, const InstantiateRequest& request,
                                      const SystemAddress& sender, uint32_t time) {
    InstanceIDRemap clones;
    Object* clone = CloneObject(&source, request.position, QuaternionNormalize(request.rotation), clones);
    if (!clone) return nullptr;
    const GameObject& gameObject = *GetGameObjectOf(clone);
    GiveViewIDs(gameObject, request.viewIDs);
    AwakeClonedObjects(clones);
    RemoteCall call = {kInstantiateCall, {}, sender, time};
    NotifyInstantiated(gameObject, call);
    return clone;
}

// Returns the prefab or component to clone; reports and returns null for a request that is refused.
static Object* CheckInstantiateRequest(const InstantiateRequest& request, const SystemAddress& sender) {
    if (!IsFinite(request.position) || !IsFinite(request.rotation)) {
        NetworkError(nullptr, "Network.Instantiate from %s has a position or rotation that is not finite.",
                     ToString(sender).c_str());
        return nullptr;
    }
    NetworkManager& manager = GetNetworkManager();
    // With another peer's view ID, a client's object would receive that peer's calls.
    const NetworkPlayerRecord* client =
        manager.IsServer() ? manager.GetPlayers().FindByAddress(sender) : nullptr;
    for (const NetworkViewID& viewID : request.viewIDs) {
        if (!client || manager.GetOwner(viewID) == client->playerID) continue;
        NetworkError(nullptr,
                     "Network.Instantiate from %s was ignored because the view ID '%s' is not its own.",
                     ToString(sender).c_str(), viewID.ToString().c_str());
        return nullptr;
    }
    const auto asset = manager.GetPrefabs().find(request.guid);
    if (asset == manager.GetPrefabs().end()) {
        NetworkError(
            nullptr,
            "Network.Instantiate on the receiving client failed because the asset couldn't be found in the project");
        return nullptr;
    }
    GameObject* prefab = asset->second;
    if (!prefab) {
        NetworkError(nullptr, "Network.Instantiate sent component but found asset is not a prefab.");
        return nullptr;
    }
    // A view that gets no ID would keep the prefab's, which is not the client's own either.
    if (client && request.viewIDs.size() != CollectComponents<NetworkView>(*prefab).size()) {
        ReportViewCountMismatch(*prefab);
        return nullptr;
    }
    if (request.componentIndex == kWholeGameObject) return prefab;
    if (request.componentIndex < prefab->GetComponentCount())
        return prefab->GetComponentAtIndex(request.componentIndex);
    NetworkError(prefab, "Network.Instantiate component index is out of bounds.");
    return nullptr;
}

Object* NetworkInstantiate(Object* prefab, const Vector3f& position, const Quaternionf& rotation,
                           uint32_t group) {
    NetworkManager& manager = GetNetworkManager();
    if (manager.GetPeerType() == kPeerDisconnected) {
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
    const auto isPrefab = [&](const auto& entry) {
        return entry.second.GetInstanceID() == gameObject->GetInstanceID();
    };
    const auto asset = std::ranges::find_if(manager.GetPrefabs(), isPrefab);
    if (asset == manager.GetPrefabs().end()) {
        NetworkError(prefab, "The object %s must be a prefab in the project view.",
                     prefab->GetName().c_str());
        return nullptr;
    }
    InstantiateRequest request = {group, asset->first, kWholeGameObject, position, rotation, {}};
    if (const Component* component = ObjectCast<Component>(prefab))
        request.componentIndex = static_cast<uint8_t>(gameObject->GetComponentIndex(component));
    const SystemAddress self = manager.GetPeer().GetOwnAddress();
    Object* source = CheckInstantiateRequest(request, self);
    if (!source) return nullptr;
    request.viewIDs.resize(CollectComponents<NetworkView>(*gameObject).size());
    for (NetworkViewID& viewID : request.viewIDs) viewID = manager.AllocateViewID();

    manager.GetCalls().SendRPCByMode(kInstantiateCall, kRPCAll | kRPCBuffered, request.Write(),
                                     request.GetView());
    return InstantiateFromRequest(*source, request, self, GetNetworkTime());
}

static void HandleInstantiate(RemoteCall& call) {
    InstantiateRequest request;
    if (!request.Read(call.arguments)) {
        NetworkError(nullptr, "Network.Instantiate from %s is truncated or has too many view IDs.",
                     ToString(call.sender).c_str());
    } else if (!GetNetworkManager().IsReceivingEnabled(call.sender, request.group)) {
        NetworkLog(nullptr,
                   "Network.Instantiate was ignored since the group of the network view is disabled.");
    } else if (Object* source = CheckInstantiateRequest(request, call.sender)) {
        // The other players need the object before its scripts here send anything to it.
        GetNetworkManager().GetCalls().RelayAndBufferRPC(call, kRPCAll | kRPCBuffered, request.GetView());
        InstantiateFromRequest(*source, request, call.sender, call.time);
    }
}

// Late players get all that the call of Network.Instantiate made, and then lose this view's object again.
static void BufferDestroyCall(const NetworkView& view) {
    NetworkCalls& calls = GetNetworkManager().GetCalls();
    const auto creation = std::ranges::find_if(calls.GetBuffer(), [&](const BufferedRPC& call) {
        return call.name == kInstantiateCall && call.view.instantiationID == view.GetInstantiationID();
    });
    // One call is enough for all views of a game object.
    if (creation == calls.GetBuffer().end() || FindSibling<NetworkView>(view) != &view) return;
    BitStream arguments;
    view.GetViewID().Write(arguments);
    // Whatever removes one of the two calls from the buffer removes the other too.
    calls.AddRPCToBuffer({kDestroyCall, creation->view, creation->sender, arguments});
}

// Otherwise players who join later would get the object, which nobody else has any more. Objects of the level
// come with it in any case, and scripts hide them from late players by buffered calls.
static void HideFromLatePlayers(const NetworkView& view) {
    const NetworkViewID& instantiationID = view.GetInstantiationID();
    if (!instantiationID.IsAssigned()) return;
    for (const NetworkView& other : GetNetworkManager().GetViews().GetAllViews())
        if (!other.IsGone() && other.GetInstantiationID() == instantiationID) return BufferDestroyCall(view);
    GetNetworkManager().GetCalls().GetBuffer().RemoveIf(
        [&](const BufferedRPC& call) { return call.view.instantiationID == instantiationID; });
}

static void DestroyGameObjectOf(const NetworkView& view) {
    const std::vector<NetworkView*> parts = CollectComponents<NetworkView>(*view.GetGameObject());
    for (NetworkView* part : parts) part->MarkGone();
    // Children first, since late players lose them with their parent.
    for (const NetworkView* part : std::views::reverse(parts)) HideFromLatePlayers(*part);
    ScriptDestroyObject(view.GetGameObject(), -1);
}

// Also finds what a script has hidden, such as a player who is out until the next round. A hidden view's
// scene ID may have gone to another view, but an allocated one stays its own.
static const NetworkView* FindViewToDestroy(const NetworkViewID& viewID) {
    NetworkViewRegistry& views = GetNetworkManager().GetViews();
    const NetworkView* hidden = nullptr;
    if (viewID.IsAssigned() && !viewID.IsScene()) {
        for (const NetworkView& view : views.GetAllViews()) {
            if (view.GetViewID() != viewID) continue;
            if (view.IsAddedToManager()) return &view;
            hidden = &view;
        }
    }
    return hidden ? hidden : views.ViewIDToNetworkView(viewID);
}

void NetworkDestroy(const NetworkViewID& viewID) {
    NetworkManager& manager = GetNetworkManager();
    NetworkLog(nullptr, "Destroying object with view ID '%s'", viewID.ToString().c_str());
    const NetworkView* view = FindViewToDestroy(viewID);
    if (!view) {
        NetworkFailure("Couldn't destroy object because the associate network view was not found");
        return;
    }
    // The other players can't find it a second time.
    if (view->IsGone() || !NetworkManager::CheckWritable(viewID, "Network.Destroy")) return;
    const uint32_t group = static_cast<uint32_t>(view->GetGroup());
    BitStream arguments;
    viewID.Write(arguments);
    DestroyGameObjectOf(*view);
    if (manager.IsServer()) {
        manager.GetCalls().SendRPCToAllPlayers(kDestroyCall, arguments, kUnassignedAddress, std::nullopt,
                                               group);
    } else if (const NetworkPlayerRecord* server = manager.GetPlayers().Find(kServerPlayer)) {
        manager.GetCalls().SendRPCToPlayer(kDestroyCall, *server, arguments, group);
    }
}

// Any player may destroy any view, as when a client picks up a coin of the level.
static void HandleDestroy(RemoteCall& call) {
    NetworkManager& manager = GetNetworkManager();
    NetworkViewID viewID;
    if (!manager.GetPlayers().FindByAddress(call.sender) || !viewID.Read(call.arguments)) {
        NetworkError(nullptr,
                     "Network.Destroy from %s was ignored: it is truncated, or the sender is no player.",
                     ToString(call.sender).c_str());
        return;
    }
    NetworkLogFull(nullptr, "Network destroying view ID '%s'", viewID.ToString().c_str());
    uint32_t group = 0;
    if (const NetworkView* view = FindViewToDestroy(viewID)) {
        if (view->IsGone()) return;
        group = static_cast<uint32_t>(view->GetGroup());
        DestroyGameObjectOf(*view);
    } else {
        NetworkError(
            nullptr,
            "Couldn't perform remote Network.Destroy because the network view '%s' could not be located.",
            viewID.ToString().c_str());
    }
    if (manager.IsServer())
        manager.GetCalls().SendRPCToAllPlayers(kDestroyCall, call.arguments, call.sender, std::nullopt,
                                               group);
}

void DestroyPlayerObjects(int32_t playerID) {
    NetworkManager& manager = GetNetworkManager();
    if (manager.IsClient() && playerID != manager.GetOwnPlayerID()) {
        NetworkError(nullptr, "A client can only destroy his own player objects, %d is a remote player",
                     playerID);
        return;
    }
    NetworkLog(nullptr, "Destroying objects belonging to player %d", playerID);
    std::vector<NetworkViewID> viewIDs;
    for (const NetworkView& view : manager.GetViews().GetAllViews()) {
        const NetworkViewID& viewID = view.GetViewID();
        // The views of prefabs have no allocated IDs.
        const bool isInGame = viewID.IsAssigned() && (view.IsAddedToManager() || !viewID.IsScene());
        if (isInGame && manager.GetOwner(viewID) == playerID) viewIDs.push_back(viewID);
    }
    for (const NetworkViewID& viewID : viewIDs) NetworkDestroy(viewID);
    if (viewIDs.empty()) NetworkNotice("No objects for the given player ID were deleted %d", playerID);
}

void RegisterInstantiationCalls() {
    RegisterRPC(kInstantiateCall, &HandleInstantiate);
    RegisterRPC(kDestroyCall, &HandleDestroy);
}
