#include "Runtime/Mono/ScriptComponents.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/StringUtility.h"

// An engine class by its name in the API, else the script of that class.
static bool FindRequirement(MonoClass* scriptClass, ScriptRequirement& requirement) {
    requirement = {scriptClass, MonoBehaviour::kClassID, nullptr};
    if (CompareStringsNoCase(mono_class_get_namespace(scriptClass), "OrvelEngine") == 0) {
        const ClassID classID = ClassNameToID(mono_class_get_name(scriptClass));
        if (IsDerivedFrom(classID, Component::kClassID)) {
            requirement.classID = classID;
            return true;
        }
    }
    requirement.script = MonoManager::FindScriptByClass(scriptClass);
    return requirement.script != nullptr;
}

std::vector<ScriptRequirement> GetScriptRequirements(const MonoScript& script) {
    std::vector<ScriptRequirement> requirements;
    MonoMethod* query = GetWellKnownScriptClasses().getRequiredComponents;
    if (!script.GetScriptClass() || !query) return requirements;

    void* arguments[] = {ScriptClassToTypeObject(script.GetScriptClass())};
    MonoArray* types = reinterpret_cast<MonoArray*>(InvokeStaticScriptMethod(query, arguments));
    const size_t count = types ? GetScriptArrayLength(types) : 0;
    for (size_t i = 0; i < count; ++i) {
        MonoClass* required = ScriptTypeObjectToClass(mono_array_get(types, MonoReflectionType*, i));
        ScriptRequirement requirement;
        if (required && FindRequirement(required, requirement)) requirements.push_back(requirement);
    }
    return requirements;
}

static bool IsClassOrSubclass(MonoClass* scriptClass, MonoClass* base) {
    return scriptClass && base && (scriptClass == base || mono_class_is_subclass_of(scriptClass, base, true));
}

bool IsScriptOfClass(const MonoScript& script, MonoClass* scriptClass) {
    return IsClassOrSubclass(script.GetScriptClass(), scriptClass);
}

static const char* GetRefusalFormat(const MonoScript& script) {
    const MonoManager* manager = FetchMonoManagerPtr();
    const bool hasCompileErrors = manager && manager->HasCompileErrors();
    if (script.GetScriptKind() == kScriptMissing) {
        return hasCompileErrors
                   ? "Can't add script behaviour %s. You need to fix all compile errors in all scripts first!"
                   : "Can't add script behaviour %s. The scripts file name does not match the name of the "
                     "class defined in the script!";
    }
    if (script.GetScriptKind() != kScriptComponent) {
        if (script.IsEditorScript())
            return "Can't add script behaviour %s because it is an editor script. To attach a script it "
                   "needs to be outside the 'Editor' folder.";
        if (script.GetScriptKind() == kScriptNotExamined)
            return "Script %s has not finished compilation yet. Please wait until compilation of the script "
                   "has finished and try again.";
        return "Can't add script behaviour %s. The script needs to derive from MonoBehaviour!";
    }
    if (!script.GetScriptClass()) {
        return hasCompileErrors
                   ? "Can't add script behaviour '%s'. All scripts need to successfully compile first!"
                   : "Can't add script behaviour '%s'. The script needs to derive from MonoBehaviour!";
    }
    if (mono_class_get_flags(script.GetScriptClass()) & MONO_TYPE_ATTR_ABSTRACT)
        return "Can't add script behaviour '%s'. The script class can't be abstract!";
    return nullptr;
}

std::string GetScriptRefusal(const MonoScript* script) {
    if (!script) return "Can't add script behaviour because the script couldn't be found.";
    const char* format = GetRefusalFormat(*script);
    return format ? FormatString(format, script->GetName().c_str()) : "";
}

bool ComponentMatchesScriptClass(const Component& component, MonoClass* scriptClass) {
    const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(&component);
    MonoClass* own = behaviour ? behaviour->GetScriptClass() : ScriptClassForClassID(component.GetClassID());
    return IsClassOrSubclass(own, scriptClass);
}

bool ObjectMatchesScriptClass(Object& object, MonoClass* scriptClass) {
    MonoObject* wrapper = GetOrCreateManagedWrapper(&object);
    return wrapper && mono_object_isinst(wrapper, scriptClass);
}

bool HasComponentOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass) {
    for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
        const Component* component = gameObject.GetComponentAtIndex(i);
        if (component && ComponentMatchesScriptClass(*component, scriptClass)) return true;
    }
    return false;
}
