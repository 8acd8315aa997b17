#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;
struct Event;

// Drives the managed GUI. Scripts get copies of events; an event that comes back as used is passed to nobody
// else.

// Runs a script's OnGUI. With `usesLayout` it takes part in automatic layout; with `runsWindows` the windows
// run after it. Returns whether the event was used.
bool RunScriptGUI(MonoObject* script, MonoMethod* onGUI, InstanceID scriptID, const Event& event,
                  bool usesLayout, bool runsWindows);
// Call before the scripts get an event. Returns whether a window used it.
bool BeginGUIWindows(const Event& event);
// Call before any script gets a new press, so that no control keeps the mouse captured.
void ReleaseCapturedGUIControl();

// Call once a frame, after input and GUI: sends the OnMouse messages to the game objects under the mouse.
void SendMouseEventsToScripts();
