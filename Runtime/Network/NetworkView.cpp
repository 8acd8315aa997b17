#include "Runtime/Network/NetworkView.h"

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Mono/ScriptMethodCache.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/PackMonoRPC.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(NetworkView, &NetworkView::InitializeClass)
ALLOW_MULTIPLE_COMPONENTS(NetworkView)

void NetworkView::InitializeClass() {
    // Peers can call only the methods that scripts mark as remote calls.
    SetRemoteMethodHook([](const char* methodName) { RegisterRPC(methodName, &ReceiveRPC); });
}

NetworkView::NetworkView(ObjectCreationMode mode) : Behaviour(mode) {
    if (NetworkManager* manager = GetNetworkManagerPtr()) manager->GetViews().GetAllViews().Append(m_AllNode);
}

template <class Context>
void NetworkView::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_StateSynchronization, "m_StateSynchronization");
    transfer.Transfer(m_Observed, "m_Observed");
    transfer.Transfer(m_ViewID, "m_ViewID", kMetaFixed);
    // An allocated ID stays with its view: a clone would send its own state in the name of the original.
    if (Context::kIsReading && !m_ViewID.IsScene()) m_ViewID = {};
}
IMPLEMENT_ENGINE_FIELDS(NetworkView)

void NetworkView::Withdraw() {
    Super::Withdraw();
    m_AllNode.Unlink();
    m_ManagerEntry.Unlink();
}

void NetworkView::OnDataReady(DataReadyMode mode) {
    const bool isFromFile = mode == kDataReadyFromFile;
    if (isFromFile && m_ViewID.IsScene()) m_ViewID.levelPrefix = GetNetworkManager().GetLevelPrefix();
    Super::OnDataReady(mode);
    // A view that is enabled as it loads belongs to a level, and needs a scene ID even if it was saved
    // without.
    if (isFromFile && IsAddedToManager())
        m_ViewID = GetNetworkManager().GetViews().ValidateSceneViewID(*this, m_ViewID);
    m_ManagerEntry.SetViewID(m_ViewID);
}

void NetworkView::ApplyDefaults() {
    Super::ApplyDefaults();
    if (m_Observed.IsNull()) m_Observed = FindSibling<Transform>(*this);
}

void NetworkView::OnGameObjectDeactivated(DeactivationMode mode) {
    // A view that survives a level load keeps its ID, which a view of the new level may have too.
    if (mode != kDeactivateForLevelLoad) Super::OnGameObjectDeactivated(mode);
}

void NetworkView::AddToManager() {
    NetworkManager& manager = GetNetworkManager();
    // Another level may have brought the same scene ID while this view was disabled.
    if (m_ViewID.IsScene()) m_ViewID = manager.GetViews().ValidateSceneViewID(*this, m_ViewID);
    auto& views = m_StateSynchronization != kStateOff ? manager.GetViews().GetSynchronizedViews()
                                                      : manager.GetViews().GetUnsynchronizedViews();
    views.Append(m_ManagerEntry, m_ViewID);
    // The other peers may have missed states while the view was disabled there too.
    m_InitialStateSent.Resize(0, false);
}

void NetworkView::RemoveFromManager() {
    m_ManagerEntry.Unlink();
    LetGo();
}

void NetworkView::SetObserved(Component* component) {
    LetGo();
    m_Observed = component;
    MarkChanged();
}

void NetworkView::SetStateSynchronization(NetworkStateSynchronization mode) {
    // The other peers may have switched it off a little earlier, and then ignored the last states.
    if (m_StateSynchronization == kStateOff) m_InitialStateSent.Resize(0, false);
    if (mode == kStateOff) LetGo();
    m_StateSynchronization = mode;
    MarkChanged();
}

void NetworkView::SetGroup(int32_t group) {
    if (group >= 0 && static_cast<uint32_t>(group) < kNetworkGroupCount) {
        m_Group = static_cast<uint32_t>(group);
    } else {
        ReportError("Groups must be between 0 and 31.", this);
    }
}

void NetworkView::SetViewID(const NetworkViewID& viewID) {
    NetworkLogFull(this, "Assigning a view ID: old view ID '%s', new view ID '%s'\n",
                   m_ViewID.ToString().c_str(), viewID.ToString().c_str());
    NetworkManager& manager = GetNetworkManager();
    if (manager.IsMine(viewID)) {
        m_Owner = manager.GetPeer().GetOwnAddress();
    } else {
        m_Owner = manager.IsServer() ? manager.FindPlayerAddress(manager.GetOwner(viewID)) : kNoAddress;
    }
    if (viewID != m_ViewID) {
        // The new owner begins with a whole state, since the others have their last one from somebody else.
        m_InitialStateSent.Resize(0, false);
        LetGo();
    }
    m_ViewID = viewID;
    m_ManagerEntry.SetViewID(viewID);
}

void NetworkView::LetGo() {
    Rigidbody* const body = ObjectCast<Rigidbody>(InstanceIDToObject(m_Observed.GetInstanceID()));
    if (body && body->GetActor() && body->GetBody().IsPinned()) body->GetBody().WakeUp();
}

// Scope and initial states, by player slot.

void NetworkView::SetScopeIndex(int32_t slot, bool isInScope) {
    const uint32_t index = static_cast<uint32_t>(slot);
    const bool isNew = index >= m_Scope.Count();
    // The players in the slots in between stay in scope, as they are by default.
    if (isNew) m_Scope.Resize(index + 1, true);
    m_Scope.Set(index, isInScope);
    NetworkLog(this, "%s index %d is now %s scope for %s", isNew ? "New scope" : "Scope", slot,
               isInScope ? "in" : "out of", m_ViewID.ToString().c_str());
}

bool NetworkView::IsInScope(int32_t slot) {
    if (static_cast<uint32_t>(slot) >= m_Scope.Count()) SetScopeIndex(slot, true);
    return m_Scope.Test(static_cast<uint32_t>(slot));
}

bool NetworkView::SetScope(int32_t playerID, bool isInScope) {
    const NetworkPlayerRecord* player = GetNetworkManager().GetPlayers().Find(playerID);
    if (player && player->slot != -1) {
        SetScopeIndex(player->slot, isInScope);
        return true;
    }
    NetworkError(this, "Player index %d not found when setting scope in network view %s", playerID,
                 m_ViewID.ToString().c_str());
    return false;
}

bool NetworkView::IsInitialStateSent(int32_t slot) const {
    const uint32_t index = static_cast<uint32_t>(slot);
    return index < m_InitialStateSent.Count() && m_InitialStateSent.Test(index);
}

void NetworkView::SetInitialStateSent(int32_t slot, bool isSent) {
    const uint32_t index = static_cast<uint32_t>(slot);
    if (index >= m_InitialStateSent.Count()) {
        if (!isSent) return;
        m_InitialStateSent.Resize(index + 1, false);
    }
    m_InitialStateSent.Set(index, isSent);
    NetworkLog(this, "Initial state being sent to index %d", slot);
}

void NetworkView::ResetPlayerSlot(int32_t slot) {
    SetInitialStateSent(slot, false);
    SetScopeIndex(slot, true);
}

void NetworkView::ForgetPlayers() {
    // The next session allocates the same IDs again.
    if (!m_ViewID.IsScene()) SetViewID({});
    m_InitialStateSent.Resize(0, false);
    m_InstantiationID = {};
    m_Owner = kNoAddress;
    LetGo();
}

// Remote calls.

bool NetworkView::MaySendRPC(const std::string& name) const {
    const NetworkManager& manager = GetNetworkManager();
    if (manager.GetPeerType() == kPeerDisconnected) {
        NetworkError(this, "Can't send RPC function since no connection was started.");
        return false;
    }
    if (manager.IsSendingEnabled(m_Group)) return NetworkManager::CheckWritable(m_ViewID, name.c_str());
    NetworkLog(this, "RPC %s is ignored since the group of its network view is disabled.", name.c_str());
    return false;
}

void NetworkView::SendRPC(const std::string& name, int32_t playerID, MonoArray* arguments) {
    NetworkManager& manager = GetNetworkManager();
    // A server is a player too, but has no connection to itself.
    if (manager.IsServer() && playerID == manager.GetOwnPlayerID())
        return SendRPCByMode(name, kRPCServer, arguments);
    if (!MaySendRPC(name)) return;
    BitStream stream;
    m_ViewID.Write(stream);
    stream.WriteBits(kRPCOnePlayer, kRPCModeBits);
    const NetworkPlayerRecord* receiver = manager.GetPlayers().Find(playerID);
    const bool isRelayed = !receiver;
    if (isRelayed && !manager.IsClient()) {
        NetworkError(this, "Can't send RPC function because the target is not connected to the server.");
        return;
    }
    stream.WriteBit(isRelayed);
    if (isRelayed) {
        stream.Write(playerID);
        receiver = manager.GetPlayers().Find(kServerPlayer);
    }
    if (receiver && PackMonoRPC::PackRPCForAllScripts(*GetGameObject(), name, stream, arguments, *this))
        manager.GetCalls().SendRPCToPlayer(name, *receiver, stream, m_Group);
}

void NetworkView::SendRPCByMode(const std::string& name, RPCMode mode, MonoArray* arguments) {
    if (!MaySendRPC(name)) return;
    NetworkManager& manager = GetNetworkManager();
    BitStream stream;
    m_ViewID.Write(stream);
    stream.WriteBits(mode, kRPCModeBits);
    const size_t argumentStart = stream.GetBitCount();
    if (!PackMonoRPC::PackRPCForAllScripts(*GetGameObject(), name, stream, arguments, *this)) return;

    // The script may change the view, or destroy it.
    RPCView view = {m_ViewID, m_Group, m_InstantiationID};
    const RPCMode target = mode & kRPCTargetMask;
    const bool isForSelf = target == kRPCServer && manager.IsServer();
    if (target == kRPCAll || isForSelf) {
        RemoteCall ownCall = {name, stream, manager.GetPeer().GetOwnAddress(), GetNetworkTime()};
        ownCall.arguments.SetReadPosition(argumentStart);
        PackMonoRPC::UnpackAndInvokeForAllScripts(ownCall, *this);
    }
    view.isGone = m_IsGone;
    if (!isForSelf) manager.GetCalls().SendRPCByMode(name, mode, stream, view);
}

// Clients have no connections to each other, so the server relays the call.
static void RelayToTarget(RemoteCall& call, const NetworkViewID& viewID, RPCMode mode) {
    int32_t playerID = kNoPlayer;
    if (!call.arguments.Read(playerID)) return;
    BitStream relayed;
    viewID.Write(relayed);
    relayed.WriteBits(mode, kRPCModeBits);
    relayed.WriteBit(false);
    relayed.WriteRestOf(call.arguments, call.arguments.GetReadPosition());
    GetNetworkManager().GetCalls().RelayRPCToPlayer(call.name, relayed, playerID);
}

void NetworkView::ReceiveRPC(RemoteCall& call) {
    NetworkManager& manager = GetNetworkManager();
    NetworkViewID viewID;
    uint32_t modeBits = 0;
    if (!viewID.Read(call.arguments) || !call.arguments.ReadBits(modeBits, kRPCModeBits)) {
        NetworkError(nullptr, "RPC '%s' from %s is too short", call.name.c_str(),
                     ToString(call.sender).c_str());
        return;
    }
    const RPCMode mode = static_cast<RPCMode>(modeBits);
    NetworkLogFull(nullptr, "Received RPC '%s'- mode %u - sender %s", call.name.c_str(),
                   mode & kRPCTargetMask, ToString(call.sender).c_str());
    bool wantsRelay = false;
    if ((mode & kRPCTargetMask) == kRPCOnePlayer && call.arguments.ReadBit(wantsRelay) && wantsRelay) {
        if (manager.IsServer() && manager.FindPlayerID(call.sender) != kNoPlayer)
            RelayToTarget(call, viewID, mode);
        return;
    }
    NetworkView* view = manager.GetViews().ViewIDToNetworkView(viewID);
    if (!view) {
        NetworkError(nullptr, "Could't invoke RPC function '%s' because the networkView '%s' doesn't exist",
                     call.name.c_str(), viewID.ToString().c_str());
        return;
    }
    if (!manager.IsReceivingEnabled(call.sender, view->m_Group)) {
        NetworkLog(view, "RPC %s is ignored since the group of the network view is disabled.",
                   call.name.c_str());
        return;
    }
    manager.GetCalls().RelayAndBufferRPC(call, mode,
                                         {viewID, view->m_Group, view->m_InstantiationID, view->m_IsGone});
    PackMonoRPC::UnpackAndInvokeForAllScripts(call, *view);
}
