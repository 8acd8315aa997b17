#include "Runtime/Mono/ManagedClasses.h"

#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

// Some settings have a static class in the script API, which cannot be instantiated as a wrapper.
static MonoClass* FindWrapperClass(const std::string& name) {
    MonoClass* scriptClass = FindEngineScriptClass(name.c_str());
    MonoClass* object = GetWellKnownScriptClasses().object;
    return scriptClass && object && mono_class_is_subclass_of(scriptClass, object, false) ? scriptClass
                                                                                          : nullptr;
}

// By class ID. Filled at first use: the engine's classes are registered after the script runtime has started.
static const std::vector<MonoClass*>& GetManagedClasses() {
    static const std::vector<MonoClass*> classes = [] {
        std::vector<MonoClass*> found(static_cast<size_t>(GetClassCount()));
        for (size_t classID = 0; classID < found.size(); ++classID) {
            if (const ClassRecord* record = FindClassRecord(static_cast<ClassID>(classID)))
                found[classID] = FindWrapperClass(record->name);
        }
        return found;
    }();
    return classes;
}

MonoClass* ScriptClassForClassID(ClassID classID) {
    const std::vector<MonoClass*>& classes = GetManagedClasses();
    const size_t index = static_cast<size_t>(classID);
    return index < classes.size() ? classes[index] : nullptr;
}

ClassID ScriptClassToClassID(MonoClass* scriptClass) {
    for (; scriptClass; scriptClass = mono_class_get_parent(scriptClass)) {
        if (mono_class_get_image(scriptClass) != GetScriptAssemblies().engine) continue;
        const ClassID classID = ClassNameToID(mono_class_get_name(scriptClass));
        if (classID != -1) return classID;
    }
    return -1;
}
