#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;
struct Event;

// Drives the managed GUI. Scripts get copies of events; an event that comes back as used is passed to nobody
// else.

// What surrounds a script's OnGUI.
enum class GUIFrame {
    kNone,
    kLayout,           // it takes part in automatic layout
    kLayoutAndWindows  // and the windows run after it
};

// Runs a script's OnGUI. Returns whether the event was used.
bool RunScriptGUI(MonoObject* script, MonoMethod* onGUI, InstanceID scriptID, const Event& event,
                  GUIFrame frame);
// Frees what the GUI keeps for a script between events.
void ForgetScriptGUI(InstanceID scriptID);
// Call before the scripts get an event. Returns whether a window used it.
bool BeginGUIWindows(const Event& event);
// Call before any script gets a new press, so that no control keeps the mouse captured.
void ReleaseCapturedGUIControl();

// Call once a frame, after input and GUI: sends the OnMouse messages to the game objects under the mouse.
void SendMouseEventsToScripts();
