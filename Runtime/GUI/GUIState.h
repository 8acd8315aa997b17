#pragma once

#include <cstdint>
#include <deque>
#include <set>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Input/Event.h"

class MonoBehaviour;

// Dispatches GUI events to the scripts that have an OnGUI, in order of depth: the script that draws last is
// in front and gets input first. A layout event precedes each event.
class GUIState {
 public:
    // They take effect at the next event.
    void AddScript(const MonoBehaviour& script);
    void RemoveScript(const MonoBehaviour& script);
    // Call when the script is destroyed.
    void ForgetScript(const MonoBehaviour& script);

    void QueueEvent(const Event& event);
    // Once a frame each: before the scripts' Update, and when the cameras have drawn.
    void ProcessQueuedEvents();
    void Repaint();

    // When a finger or key was last pressed or released: the text cursor blinks from then on.
    float GetCursorFlashTime() const { return m_CursorFlashTime; }
    bool HasCurrentScriptKeyboardFocus() const {
        return m_CurrentScript != 0 && m_CurrentScript == keyboardFocusScript;
    }

    // What scripts set while their OnGUI runs. Scripts of lower depth are in front.
    int32_t depth = 1;
    bool hasKeyboardControl = false;
    // Whether the GUI used the last press or release, or the mouse is over a control.
    bool isMouseUsed = false;
    // Where the keyboard focus goes from the script that has it: 1 to the next one, -1 back.
    int32_t keyboardDirection = 0;
    InstanceID keyboardFocusScript = 0;
    // The clipboard of text fields.
    std::string copyBuffer;

 private:
    enum class ChangeKind { kAdded, kRemoved, kForgotten };
    struct Change {
        ChangeKind kind;
        InstanceID script;
    };
    struct Entry {
        int32_t depth;
        InstanceID script;
        bool hasKeyboardControl;
    };

    void ApplyChanges();
    void StartScripts();
    void DispatchTypedText();
    // True when a window or script has used the event.
    bool Dispatch(const Event& event);
    void LayOut(Event event, const std::vector<InstanceID>& scripts);
    bool DispatchInput(const Event& event);
    void DispatchRepaint(const Event& event);
    bool CallScript(const Entry& entry, const Event& event);
    void MoveKeyboardFocus(size_t from);

    std::set<InstanceID> m_Scripts;
    std::vector<Change> m_Changes;
    std::deque<Event> m_Queue;
    Event m_LastEvent;
    // Sorted by the depths that the scripts set in the last layout event.
    std::vector<Entry> m_Order;
    InstanceID m_CurrentScript = 0;
    bool m_MayHaveTypedText = false;
    float m_CursorFlashTime = 0;
};

GUIState& GetGUIState();
