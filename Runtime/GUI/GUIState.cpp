#include "Runtime/GUI/GUIState.h"

#include <algorithm>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Input/iPhoneKeyboard.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptGUI.h"

// Windows lie in front of the scripts from this depth on.
constexpr int32_t kWindowDepth = 1;

GUIState& GetGUIState() {
    static GUIState state;
    return state;
}

// Null for a script that another one has destroyed.
static MonoBehaviour* FindScript(InstanceID instanceID) {
    return ObjectCast<MonoBehaviour>(InstanceIDToObject(instanceID));
}

static bool IsPressOrRelease(const Event& event) {
    return event.type == kMouseDown || event.type == kMouseUp;
}

void GUIState::AddScript(const MonoBehaviour& script) {
    m_Changes.push_back({ChangeKind::kAdded, script.GetInstanceID()});
}

void GUIState::RemoveScript(const MonoBehaviour& script) {
    m_Changes.push_back({ChangeKind::kRemoved, script.GetInstanceID()});
}

void GUIState::ForgetScript(const MonoBehaviour& script) {
    m_Changes.push_back({ChangeKind::kForgotten, script.GetInstanceID()});
}

void GUIState::ApplyChanges() {
    for (const Change& change : m_Changes) {
        switch (change.kind) {
            case ChangeKind::kAdded:
                m_Scripts.insert(change.script);
                break;
            case ChangeKind::kRemoved:
                m_Scripts.erase(change.script);
                break;
            case ChangeKind::kForgotten:
                ForgetScriptGUI(change.script);
                break;
        }
    }
    m_Changes.clear();
}

// Scripts that appeared after the last delayed calls have not had their Start yet, and may switch themselves
// off in it.
void GUIState::StartScripts() {
    std::erase_if(m_Scripts, [](InstanceID instanceID) {
        MonoBehaviour* script = FindScript(instanceID);
        if (script) script->InvokeStartOnce();
        return !script || !script->IsAddedToManager();
    });
}

void GUIState::QueueEvent(const Event& event) {
    if (event.type == kIgnore) return;
    if (IsPressOrRelease(event) || event.type == kKeyDown)
        m_CursorFlashTime = static_cast<float>(GetTimeManager().GetRealtimeSinceStartup());
    // Further fingers move the mouse away, but the control under the first is still held.
    if (event.button == 0) m_LastEvent = event;
    m_Queue.push_back(event);
}

void GUIState::ProcessQueuedEvents() {
    while (!m_Queue.empty()) {
        const Event event = m_Queue.front();
        m_Queue.pop_front();
        const bool isRelease = event.type == kMouseUp && event.button == 0;
        // What a cancelled touch has pressed is released without a click.
        if (isRelease && event.clickCount == 0) ReleaseCapturedGUIControl();
        DispatchTypedText();
        Dispatch(event);
        // The control that held the mouse may have disappeared, and would block all others.
        if (isRelease) ReleaseCapturedGUIControl();
    }
}

void GUIState::Repaint() {
    DispatchTypedText();
    Event event = m_LastEvent;
    event.type = kRepaint;
    event.delta = {};
    Dispatch(event);
}

// What is typed comes in an event of its own. So the controls that appear with it are laid out before the
// next event.
void GUIState::DispatchTypedText() {
    const bool isKeyboardOpen = IsKeyboardActive();
    if (!isKeyboardOpen && !m_MayHaveTypedText) return;
    Event event = m_LastEvent;
    event.type = kIgnore;
    event.delta = {};
    // A field that has used the event may not be the only one with a new text.
    m_MayHaveTypedText = Dispatch(event) || isKeyboardOpen;
    if (isKeyboardOpen) CloseKeyboardWithoutGUIField();
}

bool GUIState::Dispatch(const Event& event) {
    ApplyChanges();
    StartScripts();
    if (event.type == kRepaint || IsPressOrRelease(event) || m_Scripts.empty()) isMouseUsed = false;
    bool isUsed = false;
    std::vector<InstanceID> scriptsWithLayout;
    for (const InstanceID instanceID : m_Scripts) {
        MonoBehaviour* script = FindScript(instanceID);
        if (!script) continue;
        if (script->GetUseGUILayout()) {
            scriptsWithLayout.push_back(instanceID);
            continue;
        }
        depth = kWindowDepth;
        hasKeyboardControl = false;
        isUsed |= script->RunOnGUI(event, false);
    }
    if (!scriptsWithLayout.empty()) {
        LayOut(event, scriptsWithLayout);
        if (event.type == kRepaint) {
            DispatchRepaint(event);
        } else {
            isUsed |= DispatchInput(event);
        }
    }
    if (isUsed && IsPressOrRelease(event)) isMouseUsed = true;
    return isUsed;
}

void GUIState::LayOut(Event event, const std::vector<InstanceID>& scripts) {
    event.type = kLayout;
    event.delta = {};
    BeginGUIWindows(event);
    m_Order.clear();
    for (const InstanceID instanceID : scripts) {
        MonoBehaviour* script = FindScript(instanceID);
        if (!script) continue;
        depth = kWindowDepth;
        hasKeyboardControl = false;
        script->RunOnGUI(event, true);
        m_Order.push_back({depth, instanceID, hasKeyboardControl});
    }
    RunGUIWindows(event);
    std::stable_sort(m_Order.begin(), m_Order.end(),
                     [](const Entry& a, const Entry& b) { return a.depth < b.depth; });
    if (std::ranges::find(m_Order, keyboardFocusScript, &Entry::script) == m_Order.end())
        keyboardFocusScript = m_Order.empty() ? 0 : m_Order.front().script;
}

bool GUIState::CallScript(const Entry& entry, const Event& event) {
    MonoBehaviour* script = FindScript(entry.script);
    m_CurrentScript = entry.script;
    return script && script->RunOnGUI(event, true);
}

bool GUIState::DispatchInput(const Event& event) {
    bool haveWindowsRun = false;
    for (size_t i = 0; i < m_Order.size(); ++i) {
        const bool runsWindows =
            !haveWindowsRun && (i + 1 == m_Order.size() || m_Order[i].depth >= kWindowDepth);
        if (runsWindows && BeginGUIWindows(event)) return true;
        haveWindowsRun |= runsWindows;
        const bool isUsed = CallScript(m_Order[i], event);
        MoveKeyboardFocus(i);
        if (isUsed) return true;
    }
    return false;
}

void GUIState::DispatchRepaint(const Event& event) {
    BeginGUIWindows(event);
    bool haveWindowsRun = false;
    for (size_t i = m_Order.size(); i-- > 0;) {
        const bool runsWindows = !haveWindowsRun && (i == 0 || m_Order[i - 1].depth < kWindowDepth);
        haveWindowsRun |= runsWindows;
        CallScript(m_Order[i], event);
        if (runsWindows) RunGUIWindows(event);
    }
}

// Passes the focus to the next script that has a keyboard control.
void GUIState::MoveKeyboardFocus(size_t from) {
    if (keyboardDirection == 0) return;
    const size_t count = m_Order.size();
    const size_t step = keyboardDirection == 1 ? 1 : count - 1;
    size_t next = (from + step) % count;
    while (next != from && !m_Order[next].hasKeyboardControl) next = (next + step) % count;
    keyboardFocusScript = m_Order[next].script;
}
