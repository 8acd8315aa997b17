#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;
struct Event;

// Drives the managed GUI. Scripts get copies of events; an event that comes back as used is passed to nobody
// else.

// Runs a script's OnGUI, or without one the windows. Returns whether the event was used.
bool RunScriptGUI(MonoObject* script, MonoMethod* onGUI, InstanceID scriptID, const Event& event,
                  bool usesLayout);
// Frees what the GUI keeps for a script between events.
void ForgetScriptGUI(InstanceID scriptID);
// Call before the scripts get an event. Returns whether a window used it.
bool BeginGUIWindows(const Event& event);
// Lays out or draws the windows that the scripts have declared.
void RunGUIWindows(const Event& event);
// Call before any script gets a new press, so that no control keeps the mouse captured.
void ReleaseCapturedGUIControl();
// Call when text fields have taken what was typed. Closes the keyboard if its field has been gone for some
// frames.
void CloseKeyboardWithoutGUIField();

// Call once a frame, after input and GUI: sends the OnMouse messages to the game objects under the mouse.
void SendMouseEventsToScripts();
