#include "Runtime/Mono/ScriptReferences.h"

#include <string_view>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

static bool IsEngineObject(MonoClass* valueClass) {
    return mono_class_is_subclass_of(valueClass, GetWellKnownScriptClasses().object, false);
}

static void AddReferences(MonoObject* value, std::vector<InstanceID>& references) {
    if (!value) return;
    MonoClass* valueClass = mono_object_get_class(value);
    if (IsEngineObject(valueClass)) {
        references.push_back(reinterpret_cast<ManagedWrapper*>(value)->instanceID);
    } else if (mono_class_get_rank(valueClass) == 1) {
        if (!IsEngineObject(mono_class_get_element_class(valueClass))) return;
        MonoArray* array = reinterpret_cast<MonoArray*>(value);
        for (uintptr_t i = 0; i < mono_array_length(array); ++i)
            AddReferences(mono_array_get(array, MonoObject*, i), references);
    } else if (mono_class_get_image(valueClass) == mono_get_corlib() &&
               std::string_view(mono_class_get_name(valueClass)) == "List`1") {
        MonoObject* items = nullptr;
        mono_field_get_value(value, mono_class_get_field_from_name(valueClass, "_items"), &items);
        AddReferences(items, references);
    }
}

std::vector<InstanceID> FindReferencesOfScript(MonoObject* instance) {
    std::vector<InstanceID> references;
    if (!instance) return references;
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    for (MonoClass* scriptClass = mono_object_get_class(instance);
         scriptClass && scriptClass != classes.monoBehaviour && scriptClass != classes.scriptableObject;
         scriptClass = mono_class_get_parent(scriptClass)) {
        void* iterator = nullptr;
        while (MonoClassField* field = mono_class_get_fields(scriptClass, &iterator)) {
            const bool isStatic = mono_field_get_flags(field) & MONO_FIELD_ATTR_STATIC;
            if (isStatic || !mono_type_is_reference(mono_field_get_type(field))) continue;
            MonoObject* value = nullptr;
            mono_field_get_value(instance, field, &value);
            AddReferences(value, references);
        }
    }
    return references;
}
