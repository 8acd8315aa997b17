#include "Runtime/Mono/MonoBehaviour.h"

#include <utility>

#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Camera/ScriptDrawing.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/RemoteMethod.h"
#include "Runtime/Mono/ScriptCoroutine.h"
#include "Runtime/Mono/ScriptFieldTransfer.h"
#include "Runtime/Mono/ScriptGUI.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptMessages.h"

IMPLEMENT_ENGINE_CLASS(MonoBehaviour, &MonoBehaviour::RegisterMessageHandlers)
ALLOW_MULTIPLE_COMPONENTS(MonoBehaviour)

namespace {
class ObjectLoader : public GenerateIDFunctor {
 public:
    InstanceID RemapID(InstanceID instanceID, TransferMetaFlags) override {
        return ResolveInstanceID<Object>(instanceID) ? instanceID : 0;
    }
};
}  // namespace

MonoBehaviour::MonoBehaviour(ObjectCreationMode mode) : Behaviour(mode) {}

MonoBehaviour::~MonoBehaviour() = default;

void MonoBehaviour::Withdraw() {
    Super::Withdraw();
    if (GetCallback(kScriptOnGUI)) GetGUIState().ForgetScript(*this);
    while (!m_Coroutines.empty()) m_Coroutines.back()->Stop();
    ForgetCallLists();
}

void MonoBehaviour::AssignScript(PPtr<MonoScript> script) {
    if (IsAddedToManager()) RemoveFromManager();
    m_Script = script;
    BuildInstance();
    // The script decides which collision and rendering events are wanted.
    if (GameObject* gameObject = GetGameObject()) gameObject->RefreshEventInterestMask();
    if (IsAddedToManager()) AddToManager();
}

void MonoBehaviour::AdoptInstance(MonoScript* script, MonoObject* instance) {
    m_Script = script;
    UseScriptClass(script);
    AttachManagedWrapper(*this, instance);
}

void MonoBehaviour::UseScriptClass(const MonoScript* script) {
    const bool isUsable =
        script && (script->GetScriptKind() == kScriptComponent || script->GetScriptKind() == kScriptAsset);
    m_ScriptClass = isUsable ? script->GetScriptClass() : nullptr;
    m_Methods = m_ScriptClass ? &GetScriptMethodCache(m_ScriptClass) : nullptr;
    m_DidStart = !GetCallback(kScriptStart);
}

void MonoBehaviour::BuildInstance() {
    ForgetCallLists();
    SetManagedWrapper(nullptr);
    m_DidAwake = false;
    UseScriptClass(m_Script.Resolve());
    if (!m_ScriptClass || IsDestroyed() || (mono_class_get_flags(m_ScriptClass) & MONO_TYPE_ATTR_ABSTRACT))
        return;
    MonoObject* instance = mono_object_new(mono_domain_get(), m_ScriptClass);
    // Bound before its constructor runs, which may use the engine already.
    AttachManagedWrapper(*this, instance);
    if (MonoMethod* constructor = mono_class_get_method_from_name(m_ScriptClass, ".ctor", 0))
        InvokeScriptMethod(instance, constructor, nullptr, this);
}

const std::string& MonoBehaviour::GetName() const {
    return GetGameObject() ? Super::GetName() : m_Name;
}

void MonoBehaviour::SetName(const std::string& name) {
    if (GetGameObject()) {
        Super::SetName(name);
    } else {
        m_Name = name;
    }
}

EventInterest MonoBehaviour::GetEventInterestMask() {
    return GetInstance() ? m_Methods->GetEventInterestMask() : EventInterest{};
}

MonoMethod* MonoBehaviour::FindScriptMethod(const std::string& name, MonoObject* argument) const {
    if (!GetInstance()) return nullptr;
    return m_Methods->FindMethod(name, [&](MonoMethod* method) { return RateForArgument(method, argument); });
}

MonoMethod* MonoBehaviour::FindRemoteMethod(const std::string& name) const {
    if (!GetInstance()) return nullptr;
    return m_Methods->FindMethod(name, [](MonoMethod* method) { return RemoteMethod(method).IsMarked(); });
}

void MonoBehaviour::CallScriptMethod(MonoMethod* method, void** arguments) {
    if (!method || !GetInstance()) return;
    MonoObject* result = InvokeScriptMethod(GetInstance(), method, arguments, this);
    if (result) LaunchCoroutineFromResult(*this, method, result);
}

void MonoBehaviour::CallScriptMethodWithArgument(MonoMethod* method, MonoObject* argument) {
    if (!method || !GetInstance()) return;
    MonoObject* result = InvokeScriptMethodWithArgument(GetInstance(), method, argument, this);
    if (result) LaunchCoroutineFromResult(*this, method, result);
}

void MonoBehaviour::CheckConsistency() {
    Super::CheckConsistency();
    // Before any Awake, which may call into this script.
    LoadReferencedObjects();
}

void MonoBehaviour::OnDataReady(DataReadyMode mode) {
    LoadReferencedObjects();
    InvokeAwakeOnce();
    Super::OnDataReady(mode);
}

void MonoBehaviour::OnGameObjectActivated() {
    // A clone wakes in OnDataReady, when all of its hierarchy is active.
    if (m_HasUnloadedReferences) return;
    InvokeAwakeOnce();
    Super::OnGameObjectActivated();
}

void MonoBehaviour::InvokeAwakeOnce() {
    if (m_DidAwake || !GetInstance() || !IsGameObjectActive()) return;
    m_DidAwake = true;
    CallScriptMethod(GetCallback(kScriptAwake), nullptr);
}

void MonoBehaviour::AddToManager() {
    if (!GetInstance()) return;
    InvokeAwakeOnce();
    if (!IsAddedToManager() || m_EnableState != EnableState::kOff) return;
    m_EnableState = EnableState::kInOnEnable;
    CallScriptMethod(GetCallback(kScriptOnEnable), nullptr);
    if (m_EnableState != EnableState::kInOnEnable) return;
    m_EnableState = EnableState::kOn;
    ScheduleStart();
    UpdateCallLists();
    AddToBehaviourManagers();
    if (GetCallback(kScriptOnGUI)) GetGUIState().AddScript(*this);
    if (ScriptDrawing::IsWantedBy(*this)) m_Drawing = std::make_unique<ScriptDrawing>(*this);
}

void MonoBehaviour::AddToBehaviourManagers() {
    if (!GetInstance()) return;
    if (GetCallback(kScriptUpdate)) GetBehaviourManager().AddBehaviour(GetInstanceID());
    if (GetCallback(kScriptFixedUpdate)) GetFixedBehaviourManager().AddBehaviour(GetInstanceID());
    if (GetCallback(kScriptLateUpdate)) GetLateBehaviourManager().AddBehaviour(GetInstanceID());
}

void MonoBehaviour::RemoveFromManager() {
    const EnableState state = std::exchange(m_EnableState, EnableState::kOff);
    // A script that disables itself in Awake has had no OnEnable.
    if (state == EnableState::kOff) return;
    m_Drawing = nullptr;
    UpdateCallLists();
    GetBehaviourManager().RemoveBehaviour(GetInstanceID());
    GetFixedBehaviourManager().RemoveBehaviour(GetInstanceID());
    GetLateBehaviourManager().RemoveBehaviour(GetInstanceID());
    GetGUIState().RemoveScript(*this);
    CallScriptMethod(GetCallback(kScriptOnDisable), nullptr);
}

void MonoBehaviour::EnterCallList(BehaviourUpdate update, BehaviourCallList& list, size_t place) {
    m_CallPlaces[static_cast<int>(update)] = {&list, place};
    list.SetScriptOn(place, IsRunning());
}

void MonoBehaviour::UpdateCallLists() {
    for (const CallPlace& call : m_CallPlaces)
        if (call.list) call.list->SetScriptOn(call.place, IsRunning());
}

// Called when the script is destroyed or replaced: the lists' delegates point at the old instance.
void MonoBehaviour::ForgetCallLists() {
    for (CallPlace& call : m_CallPlaces) {
        if (call.list) call.list->ForgetScript(call.place);
        call = {};
    }
}

// Start comes before the first update, but only when all scripts that appeared with this one have had their
// Awake.
void MonoBehaviour::ScheduleStart() {
    if (m_DidStart) return;
    const auto start = [](Object& object) { static_cast<MonoBehaviour&>(object).InvokeStartOnce(); };
    GetDelayedCallManager().ScheduleCall(
        *this, kDelayedCallFixedStep | kDelayedCallUpdate | kDelayedCallFrameStart, kBeforeOtherCalls, start);
}

void MonoBehaviour::InvokeStartOnce() {
    if (m_DidStart || !IsAddedToManager()) return;
    m_DidStart = true;
    CallScriptMethod(GetCallback(kScriptStart), nullptr);
    UpdateCallLists();
}

void MonoBehaviour::CallAfterStart(ScriptCallback callback) {
    InvokeStartOnce();
    if (IsRunning()) CallScriptMethod(GetCallback(callback), nullptr);
}

bool MonoBehaviour::RunOnGUI(const Event& event, bool usesLayout) {
    MonoMethod* onGUI = GetCallback(kScriptOnGUI);
    if (!onGUI || !GetInstance()) return false;
    return RunScriptGUI(GetInstance(), onGUI, GetInstanceID(), event, usesLayout);
}

void MonoBehaviour::RegisterMessageHandlers() {
    SetClassGenericMessageHandlers(kClassID, &HandleScriptMessage, &CanHandleScriptMessage);
}

void MonoBehaviour::HandleScriptMessage(Object& receiver, int32_t messageID, const MessageData& data) {
    MonoBehaviour& behaviour = static_cast<MonoBehaviour&>(receiver);
    if (!CanHandleScriptMessage(receiver, messageID, data)) return;
    CallMessageMethod(behaviour, behaviour.m_Methods->GetMessageMethod(messageID), data);
}

bool MonoBehaviour::CanHandleScriptMessage(Object& receiver, int32_t messageID, const MessageData&) {
    const MonoBehaviour& behaviour = static_cast<const MonoBehaviour&>(receiver);
    return behaviour.GetInstance() && behaviour.m_Methods->GetMessageMethod(messageID);
}

// References are complete only when the whole object has been read: loading what they name may lead back
// here.
void MonoBehaviour::LoadReferencedObjects() {
    if (!std::exchange(m_HasUnloadedReferences, false) || !GetInstance()) return;
    ObjectLoader loader;
    PPtrVisitor visitor(loader);
    TransferInstanceFields(visitor);
}

template <class Context>
void MonoBehaviour::TransferInstanceFields(Context& transfer) {
    TransferScriptFields(transfer, GetScriptFieldLayout(m_ScriptClass),
                         reinterpret_cast<char*>(GetInstance()));
}

template <class Context>
void MonoBehaviour::Transfer(Context& transfer) {
    // A clone is attached before it is read, and its constructor must not find the source's game object.
    GameObject* owner = Context::kIsReading ? GetGameObject() : nullptr;
    Super::Transfer(transfer);
    if (owner) AttachToGameObject(owner);
    transfer.Transfer(m_Script, "m_Script");
    transfer.Transfer(m_Name, "m_Name");
    if constexpr (Context::kIsReading) {
        // The script wakes in OnDataReady, even if a constructor activates its game object before.
        UpdateEnabledState(false);
        m_HasUnloadedReferences = true;
        BuildInstance();
    }
    if (GetInstance()) TransferInstanceFields(transfer);
}
IMPLEMENT_ENGINE_FIELDS(MonoBehaviour)
