#pragma once

#include "Runtime/Mono/ScriptTypes.h"

// The managed classes and static methods that the engine itself uses, found by name when the assemblies are
// loaded. What the loaded OrvelEngine lacks is null.
struct WellKnownScriptClasses {
    MonoClass* object = nullptr;
    MonoClass* monoBehaviour = nullptr;
    MonoClass* scriptableObject = nullptr;
    MonoClass* refCounted = nullptr;

    MonoClass* scriptCall = nullptr;
    MonoClass* coroutine = nullptr;
    MonoClass* waitForSeconds = nullptr;
    MonoClass* waitForFixedUpdate = nullptr;
    MonoClass* waitForEndOfFrame = nullptr;
    MonoClass* keyboard = nullptr;
    MonoClass* www = nullptr;

    MonoClass* rpc = nullptr;
    MonoClass* bitStream = nullptr;
    MonoClass* networkPlayer = nullptr;
    MonoClass* networkViewID = nullptr;
    MonoClass* networkMessageInfo = nullptr;
    MonoClass* vector3 = nullptr;
    MonoClass* quaternion = nullptr;
    MonoClass* byteElement = nullptr;

    MonoClass* guiEvent = nullptr;
    MonoClass* guiStyle = nullptr;
    MonoClass* hideInInspector = nullptr;
    MonoClass* serializePrivateVariables = nullptr;

    MonoMethod* applyStyle = nullptr;
    // ScriptCalls
    MonoMethod* makeScriptCall = nullptr;
    MonoMethod* runScriptCalls = nullptr;
    // SetupCoroutine
    MonoMethod* invokeMember = nullptr;
    MonoMethod* invokeStatic = nullptr;
    MonoMethod* stepCoroutine = nullptr;
    // PropertyReader
    MonoMethod* readProperty = nullptr;
    // GUIUtility
    MonoMethod* beginGUI = nullptr;
    MonoMethod* endGUI = nullptr;
    MonoMethod* endGUIFromException = nullptr;
    MonoMethod* releaseCapturedControl = nullptr;
    MonoMethod* forgetScriptGUI = nullptr;
    // GUI
    MonoMethod* beginWindows = nullptr;
    // TextEditor
    MonoMethod* closeKeyboardWithoutField = nullptr;
    // SendMouseEvents
    MonoMethod* dispatchMouseEvents = nullptr;
    // Terrain
    MonoMethod* cullAllTerrains = nullptr;
    // AttributeHelperEngine
    MonoMethod* getRequiredComponents = nullptr;
    MonoMethod* checkIsEditorScript = nullptr;
    // StackTraceUtility
    MonoMethod* extractStackTrace = nullptr;
    MonoMethod* extractStringFromException = nullptr;
};

const WellKnownScriptClasses& GetWellKnownScriptClasses();
void LookupWellKnownScriptClasses();

// Null when OrvelEngine has no such class or method.
MonoMethod* FindEngineScriptMethod(const char* className, const char* methodName);
