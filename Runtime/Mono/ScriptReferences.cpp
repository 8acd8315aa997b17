#include "Runtime/Mono/ScriptReferences.h"

#include <utility>

#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptCoroutine.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

static void AddOffsets(MonoType* type, size_t offset, std::vector<size_t>& offsets);

static void AddOffsetsOfFields(MonoClass* scriptClass, size_t start, std::vector<size_t>& offsets) {
    for (; scriptClass; scriptClass = mono_class_get_parent(scriptClass)) {
        void* iterator = nullptr;
        while (MonoClassField* field = mono_class_get_fields(scriptClass, &iterator))
            if (!(mono_field_get_flags(field) & MONO_FIELD_ATTR_STATIC))
                AddOffsets(mono_field_get_type(field), start + mono_field_get_offset(field), offsets);
    }
}

// Of a value that lies at `offset`: a reference itself, or those in a structure, which has no header there.
static void AddOffsets(MonoType* type, size_t offset, std::vector<size_t>& offsets) {
    if (mono_type_is_reference(type)) {
        offsets.push_back(offset);
    } else if (mono_type_is_struct(type)) {
        AddOffsetsOfFields(mono_class_from_mono_type(type), offset - kScriptObjectHeaderSize, offsets);
    }
}

// Where the references lie in an object of the class, or in an element of an array.
const std::vector<size_t>& ScriptReferences::GetOffsets(MonoClass* objectClass) {
    const auto [entry, isNew] = m_Offsets.try_emplace(objectClass);
    if (isNew && mono_class_get_rank(objectClass) == 0) {
        AddOffsetsOfFields(objectClass, 0, entry->second);
    } else if (isNew) {
        AddOffsets(mono_class_get_type(mono_class_get_element_class(objectClass)), 0, entry->second);
    }
    return entry->second;
}

std::vector<InstanceID> ScriptReferences::Find(MonoBehaviour& script) {
    if (MonoObject* instance = script.GetInstance()) Follow(instance);
    for (const ScriptCoroutine* coroutine : script.GetCoroutines()) Add(coroutine->GetRoutine());
    while (!m_Pending.empty()) {
        MonoObject* object = m_Pending.back();
        m_Pending.pop_back();
        Follow(object);
    }
    return std::exchange(m_Found, {});
}

void ScriptReferences::Follow(MonoObject* object) {
    MonoClass* objectClass = mono_object_get_class(object);
    char* start = reinterpret_cast<char*>(object);
    size_t count = 1, size = 0;
    if (mono_class_get_rank(objectClass) != 0) {
        MonoArray* array = reinterpret_cast<MonoArray*>(object);
        start = static_cast<char*>(GetScriptArrayData(array));
        count = GetScriptArrayLength(array);
        size = static_cast<size_t>(mono_array_element_size(objectClass));
    }
    const std::vector<size_t>& offsets = GetOffsets(objectClass);
    for (size_t i = 0; i < count; ++i)
        for (size_t offset : offsets) Add(*reinterpret_cast<MonoObject**>(start + i * size + offset));
}

void ScriptReferences::Add(MonoObject* object) {
    if (!object) return;
    MonoClass* objectClass = mono_object_get_class(object);
    if (mono_class_is_subclass_of(objectClass, GetWellKnownScriptClasses().object, false)) {
        m_Found.push_back(reinterpret_cast<ManagedWrapper*>(object)->instanceID);
    } else if (!GetOffsets(objectClass).empty() && !m_Visited.contains(object)) {
        m_Visited.emplace(object, object);
        m_Pending.push_back(object);
    }
}
