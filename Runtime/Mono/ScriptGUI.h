#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;
struct Event;

// How the engine drives the GUI that the script API brings along. Scripts get events as copies; those that
// come back as used are not for anybody else.

// Runs a script's OnGUI. With `usesLayout` it takes part in automatic layout; `runsWindows` lets the windows
// run behind it. True when the event is used.
bool RunScriptGUI(MonoObject* script, MonoMethod* onGUI, InstanceID scriptID, const Event& event,
                  bool usesLayout, bool runsWindows);
// Before the scripts get an event: true when a window in front has used it.
bool BeginGUIWindows(const Event& event);
// Before any script gets a new press: no control holds the mouse any more.
void ReleaseCapturedGUIControl();

// Once a frame, when input and GUI are done with: tells scripts of the mouse on their game objects.
void SendMouseEventsToScripts();
