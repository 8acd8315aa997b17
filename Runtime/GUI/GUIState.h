#pragma once

#include <cstdint>
#include <deque>
#include <set>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Input/Event.h"

class MonoBehaviour;

// Hands the GUI's events to the scripts that have an OnGUI, in the order of their depths: what is drawn last
// lies in front and is asked first. Before each event the scripts lay their controls out.
class GUIState {
 public:
    // Both count from the next event on.
    void AddScript(const MonoBehaviour& script);
    void RemoveScript(const MonoBehaviour& script);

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
    // Whether the last press or release was meant for the GUI, or the mouse is over a control.
    bool isMouseUsed = false;
    // Where the keyboard focus goes from the script that has it: 1 to the next one, -1 back.
    int32_t keyboardDirection = 0;
    InstanceID keyboardFocusScript = 0;
    // What text fields copy.
    std::string copyBuffer;

 private:
    struct Change {
        bool isAdded;
        InstanceID script;
    };
    struct Entry {
        int32_t depth;
        InstanceID script;
        bool hasKeyboardControl;
    };

    void ApplyChanges();
    void Dispatch(const Event& event, bool isInput);
    // The scripts that take part in automatic layout; the others are called at once.
    std::vector<InstanceID> CallScriptsWithoutLayout(const Event& event);
    void LayOut(Event event, const std::vector<InstanceID>& scripts);
    // True when a window or script has used the event.
    bool DispatchInput(const Event& event);
    void DispatchRepaint(const Event& event);
    bool CallScript(const Entry& entry, const Event& event, bool runsWindows);
    void MoveKeyboardFocus(size_t from);

    std::set<InstanceID> m_Scripts;
    std::vector<Change> m_Changes;
    std::deque<Event> m_Queue;
    Event m_LastEvent;
    // By depth, as the scripts set it when they were laid out last.
    std::vector<Entry> m_Order;
    InstanceID m_CurrentScript = 0;
    float m_CursorFlashTime = 0;
};

GUIState& GetGUIState();
