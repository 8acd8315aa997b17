#pragma once

#include <memory>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Mono/BehaviourCallList.h"
#include "Runtime/Mono/MonoScript.h"
#include "Runtime/Mono/ScriptMethodCache.h"

class ScriptCoroutine;
class ScriptDrawing;
struct Event;

// A script on a game object: owns the instance of the script's class and calls its methods. Without a game
// object it is an asset whose fields a script defines.
class MonoBehaviour : public Behaviour {
    ENGINE_CLASS(MonoBehaviour, Behaviour, 114)
    ENGINE_FIELDS

    explicit MonoBehaviour(ObjectCreationMode mode);
    ~MonoBehaviour() override;
    void Withdraw() override;

    // Assigns another script, or none, and creates a new instance.
    void AssignScript(PPtr<MonoScript> script);
    // For an instance that a script created with `new`.
    void AdoptInstance(MonoScript* script, MonoObject* instance);
    // Calls the script's Awake, the first time that its game object is active.
    void InvokeAwakeOnce();

    const std::string& GetName() const override;
    void SetName(const std::string& name) override;
    bool HasScriptDefinedFields() const override { return true; }
    EventInterest GetEventInterestMask() override;

    void CheckConsistency() override;
    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void AddToManager() override;
    void RemoveFromManager() override;
    void RejoinLevelManagers() override { AddToBehaviourManagers(); }
    void Update() override { CallAfterStart(kScriptUpdate); }
    void FixedUpdate() override { CallAfterStart(kScriptFixedUpdate); }
    void LateUpdate() override { CallAfterStart(kScriptLateUpdate); }

    PPtr<MonoScript> GetScript() const { return m_Script; }
    // Null without a usable script.
    MonoClass* GetScriptClass() const { return m_ScriptClass; }
    MonoObject* GetInstance() const { return reinterpret_cast<MonoObject*>(GetManagedWrapper()); }

    // Null when the script has no such method, or there is no instance. Of several methods of that name, the
    // one that suits the argument, or the one with the RPC attribute.
    MonoMethod* FindScriptMethod(const std::string& name, MonoObject* argument = nullptr) const;
    MonoMethod* FindRemoteMethod(const std::string& name) const;
    MonoMethod* GetCallback(ScriptCallback callback) const {
        return m_Methods ? m_Methods->GetCallback(callback) : nullptr;
    }
    // An exception is reported; a coroutine that the method returns is started.
    void CallScriptMethod(MonoMethod* method, void** arguments);
    // The same for a method of at most one parameter, to whose type the argument is converted.
    void CallScriptMethodWithArgument(MonoMethod* method, MonoObject* argument);

    // Passes an event to the script's OnGUI; see RunScriptGUI. Returns whether the script used it.
    bool RunOnGUI(const Event& event, bool usesLayout);
    bool GetUseGUILayout() const { return m_UseGUILayout; }
    void SetUseGUILayout(bool useLayout) { m_UseGUILayout = useLayout; }

    // Calls the script's Start, the first time that it is enabled.
    void InvokeStartOnce();

    // The lists through which the behaviour managers call the script.
    void EnterCallList(BehaviourUpdate update, BehaviourCallList& list, size_t place);
    void LeaveCallList(BehaviourUpdate update) { m_CallPlaces[static_cast<int>(update)] = {}; }

    // The coroutines that have not ended.
    std::vector<ScriptCoroutine*>& GetCoroutines() { return m_Coroutines; }

    static void RegisterMessageHandlers();

 private:
    static void HandleScriptMessage(Object& receiver, int32_t messageID, const MessageData& data);
    static bool CanHandleScriptMessage(Object& receiver, int32_t messageID, const MessageData& data);

    void BuildInstance();
    void UseScriptClass(const MonoScript* script);
    template <class Context>
    void TransferInstanceFields(Context& transfer);
    void LoadReferencedObjects();
    void ScheduleStart();
    void AddToBehaviourManagers();
    // Start comes before the first update, even if the script is switched off and on until then.
    bool IsRunning() const { return m_EnableState == EnableState::kOn && m_DidStart; }
    void UpdateCallLists();
    void ForgetCallLists();
    void CallAfterStart(ScriptCallback callback);

    // How far AddToManager has come. Awake and OnEnable may disable and re-enable the script inside it.
    enum class EnableState : uint8_t { kOff, kInOnEnable, kOn };

    struct CallPlace {
        BehaviourCallList* list = nullptr;
        size_t place = 0;
    };

    PPtr<MonoScript> m_Script;
    std::string m_Name;
    MonoClass* m_ScriptClass = nullptr;
    const ScriptMethodCache* m_Methods = nullptr;
    std::vector<ScriptCoroutine*> m_Coroutines;
    CallPlace m_CallPlaces[kBehaviourUpdateCount];
    // Exists while the script is enabled and has rendering callbacks.
    std::unique_ptr<ScriptDrawing> m_Drawing;
    bool m_HasUnloadedReferences = false;
    bool m_DidAwake = false;
    bool m_DidStart = false;  // or has no Start
    EnableState m_EnableState = EnableState::kOff;
    bool m_UseGUILayout = true;
};
