#include "Runtime/Mono/ScriptGUI.h"

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Input/Event.h"
#include "Runtime/Mono/EngineCallGuard.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

// The only skin that players have.
static int32_t s_GameSkin = 0;

static MonoObject* CreateScriptEvent(const Event& event) {
    MonoObject* copy = mono_object_new(mono_domain_get(), GetWellKnownScriptClasses().guiEvent);
    GetFirstScriptField<Event>(copy) = event;
    return copy;
}

static bool IsUsed(MonoObject* scriptEvent) {
    return GetFirstScriptField<Event>(scriptEvent).type == kUsed;
}

bool RunScriptGUI(MonoObject* script, MonoMethod* onGUI, InstanceID scriptID, const Event& event,
                  bool usesLayout) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    MonoObject* scriptEvent = CreateScriptEvent(event);
    void* beginArguments[] = {scriptEvent, &s_GameSkin, &scriptID, &usesLayout};
    InvokeStaticScriptMethod(classes.beginGUI, beginArguments);

    MonoObject* exception = nullptr;
    if (onGUI) RunScriptMethod(onGUI, script, nullptr, exception);
    bool runsWindows = !onGUI;
    void* endArguments[] = {&usesLayout, &runsWindows};
    if (!exception) RunScriptMethod(classes.endGUI, nullptr, endArguments, exception);
    if (exception) {
        // Scripts may leave an event early by an exception, which is no error.
        void* arguments[] = {exception};
        MonoObject* isExpected = InvokeStaticScriptMethod(classes.endGUIFromException, arguments);
        if (!ScriptObjectIsTrue(isExpected))
            ReportScriptExceptionForObject(InstanceIDToObject(scriptID), exception);
    }
    return IsUsed(scriptEvent);
}

void RunGUIWindows(const Event& event) {
    // A call of its own: an exception in a script's OnGUI must not take the windows of others with it.
    RunScriptGUI(nullptr, nullptr, 0, event, false);
}

void ForgetScriptGUI(InstanceID scriptID) {
    void* arguments[] = {&scriptID};
    InvokeStaticScriptMethod(GetWellKnownScriptClasses().forgetScriptGUI, arguments);
}

bool BeginGUIWindows(const Event& event) {
    MonoObject* scriptEvent = CreateScriptEvent(event);
    int32_t unused = 0;
    void* arguments[] = {scriptEvent, &s_GameSkin, &unused};
    InvokeStaticScriptMethod(GetWellKnownScriptClasses().beginWindows, arguments);
    return IsUsed(scriptEvent);
}

void ReleaseCapturedGUIControl() {
    InvokeStaticScriptMethod(GetWellKnownScriptClasses().releaseCapturedControl, nullptr);
}

void CloseKeyboardWithoutGUIField() {
    InvokeStaticScriptMethod(GetWellKnownScriptClasses().closeKeyboardWithoutField, nullptr);
}

void SendMouseEventsToScripts() {
    InvokeStaticScriptMethod(GetWellKnownScriptClasses().dispatchMouseEvents, nullptr);
}
