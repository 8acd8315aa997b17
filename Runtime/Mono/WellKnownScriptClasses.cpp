#include "Runtime/Mono/WellKnownScriptClasses.h"

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"

static WellKnownScriptClasses s_Classes;

const WellKnownScriptClasses& GetWellKnownScriptClasses() {
    return s_Classes;
}

MonoMethod* FindEngineScriptMethod(const char* className, const char* methodName) {
    MonoClass* scriptClass = FindEngineScriptClass(className);
    return scriptClass ? mono_class_get_method_from_name(scriptClass, methodName, -1) : nullptr;
}

void LookupWellKnownScriptClasses() {
    s_Classes = {
        .object = FindEngineScriptClass("Object"),
        .monoBehaviour = FindEngineScriptClass("MonoBehaviour"),
        .scriptableObject = FindEngineScriptClass("ScriptableObject"),
        .refCounted = FindEngineScriptClass("RefCounted"),

        .scriptCall = FindEngineScriptClass("ScriptCall"),
        .coroutine = FindEngineScriptClass("Coroutine"),
        .waitForSeconds = FindEngineScriptClass("WaitForSeconds"),
        .waitForFixedUpdate = FindEngineScriptClass("WaitForFixedUpdate"),
        .waitForEndOfFrame = FindEngineScriptClass("WaitForEndOfFrame"),
        .keyboard = FindEngineScriptClass("iPhoneKeyboard"),
        .www = FindEngineScriptClass("WWW"),

        .rpc = FindEngineScriptClass("RPC"),
        .bitStream = FindEngineScriptClass("BitStream"),
        .networkPlayer = FindEngineScriptClass("NetworkPlayer"),
        .networkViewID = FindEngineScriptClass("NetworkViewID"),
        .networkMessageInfo = FindEngineScriptClass("NetworkMessageInfo"),
        .vector3 = FindEngineScriptClass("Vector3"),
        .quaternion = FindEngineScriptClass("Quaternion"),
        .byteElement = mono_get_byte_class(),

        .guiEvent = FindEngineScriptClass("Event"),
        .guiStyle = FindEngineScriptClass("GUIStyle"),
        .hideInInspector = FindEngineScriptClass("HideInInspector"),
        .serializePrivateVariables = FindEngineScriptClass("SerializePrivateVariables"),

        .applyStyle = FindEngineScriptMethod("GUIStyle", "Apply"),
        .makeScriptCall = FindEngineScriptMethod("ScriptCalls", "Make"),
        .runScriptCalls = FindEngineScriptMethod("ScriptCalls", "Run"),
        .invokeMember = FindEngineScriptMethod("SetupCoroutine", "InvokeMember"),
        .invokeStatic = FindEngineScriptMethod("SetupCoroutine", "InvokeStatic"),
        .stepCoroutine = FindEngineScriptMethod("SetupCoroutine", "Step"),
        .readProperty = FindEngineScriptMethod("PropertyReader", "Read"),
        .beginGUI = FindEngineScriptMethod("GUIUtility", "BeginGUI"),
        .endGUI = FindEngineScriptMethod("GUIUtility", "EndGUI"),
        .endGUIFromException = FindEngineScriptMethod("GUIUtility", "EndGUIFromException"),
        .releaseCapturedControl = FindEngineScriptMethod("GUIUtility", "ReleaseCapturedControl"),
        .forgetScriptGUI = FindEngineScriptMethod("GUIUtility", "ForgetScript"),
        .beginWindows = FindEngineScriptMethod("GUI", "BeginWindows"),
        .closeKeyboardWithoutField = FindEngineScriptMethod("TextEditor", "CloseKeyboardWithoutField"),
        .dispatchMouseEvents = FindEngineScriptMethod("SendMouseEvents", "DispatchMouseEvents"),
        .cullAllTerrains = FindEngineScriptMethod("Terrain", "CullAllTerrains"),
        .getRequiredComponents = FindEngineScriptMethod("AttributeHelperEngine", "GetRequiredComponents"),
        .checkIsEditorScript = FindEngineScriptMethod("AttributeHelperEngine", "CheckIsEditorScript"),
        .extractStackTrace = FindEngineScriptMethod("StackTraceUtility", "ExtractStackTrace"),
        .extractStringFromException =
            FindEngineScriptMethod("StackTraceUtility", "ExtractStringFromException"),
    };
}
