#include "Runtime/Mono/ScriptFieldValues.h"

#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

static MonoObject*& ReferenceAt(char* place) {
    return *reinterpret_cast<MonoObject**>(place);
}

// The instance gets the values that its constructor assigns.
static MonoObject* MakeSerializableInstance(MonoClass* scriptClass) {
    MonoObject* instance = mono_object_new(mono_domain_get(), scriptClass);
    MonoMethod* constructor = mono_class_get_method_from_name(scriptClass, ".ctor", 0);
    if (constructor) InvokeScriptMethod(instance, constructor, nullptr, nullptr);
    return instance;
}

static char* GetFieldStart(MonoClass* scriptClass, MonoObject* instance) {
    // The offsets of a structure's fields start behind the header.
    return mono_class_is_valuetype(scriptClass) ? static_cast<char*>(mono_object_unbox(instance))
                                                : reinterpret_cast<char*>(instance);
}

const ScriptField* ScriptArrayScope::s_Field = nullptr;

ScriptGroup::ScriptGroup()
    : ScriptGroup(*ScriptArrayScope::GetField().group,
                  MakeSerializableInstance(ScriptArrayScope::GetField().valueClass)) {}

ScriptGroup::ScriptGroup(const ScriptFieldLayout& layout, MonoObject* instance)
    : m_Layout(&layout), m_Instance(instance), m_Start(GetFieldStart(layout.scriptClass, instance)) {}

template <>
std::string LoadScriptValue(const ScriptField&, char* place) {
    return ManagedStringToStdString(reinterpret_cast<MonoString*>(ReferenceAt(place)));
}

void StoreScriptValue(const ScriptField&, char* place, const std::string& text) {
    SetScriptReference(ReferenceAt(place), reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text)));
}

// The managed object holds the address of a curve of its own.
template <>
AnimationCurve<float> LoadScriptValue(const ScriptField&, char* place) {
    MonoObject* held = ReferenceAt(place);
    const AnimationCurve<float>* curve =
        held ? GetFirstScriptField<const AnimationCurve<float>*>(held) : nullptr;
    return curve ? *curve : AnimationCurve<float>();
}

// Always a new object: other scripts may have the old one too.
void StoreScriptValue(const ScriptField& field, char* place, const AnimationCurve<float>& curve) {
    MonoObject* object = mono_object_new(mono_domain_get(), field.valueClass);
    GetFirstScriptField<AnimationCurve<float>*>(object) = new AnimationCurve<float>(curve);
    SetScriptReference(ReferenceAt(place), object);
}

template <>
PPtr<Object> LoadScriptValue(const ScriptField&, char* place) {
    const ManagedWrapper* wrapper = reinterpret_cast<const ManagedWrapper*>(ReferenceAt(place));
    return PPtr<Object>::FromInstanceID(wrapper ? wrapper->instanceID : 0);
}

template <>
ScriptElementReference LoadScriptValue(const ScriptField& field, char* place) {
    return LoadScriptValue<PPtr<Object>>(field, place);
}

void StoreScriptValue(const ScriptField& field, char* place, const PPtr<Object>& reference) {
    const InstanceID instanceID = reference.GetInstanceID();
    MonoObject*& held = ReferenceAt(place);
    const ManagedWrapper* wrapper = reinterpret_cast<const ManagedWrapper*>(held);
    if (wrapper && wrapper->nativeObject && wrapper->instanceID == instanceID) return;
    if (instanceID == 0) {
        held = nullptr;
        return;
    }
    if (Object* object = InstanceIDToObject(instanceID)) {
        MonoObject* bound = GetOrCreateManagedWrapper(object);
        SetScriptReference(held, bound && mono_object_isinst(bound, field.valueClass) ? bound : nullptr);
        return;
    }
    MonoObject* unbound = mono_object_new(mono_domain_get(), field.valueClass);
    reinterpret_cast<ManagedWrapper*>(unbound)->instanceID = instanceID;
    SetScriptReference(held, unbound);
}

template <>
ScriptGroup LoadScriptValue(const ScriptField& field, char* place) {
    if (mono_class_is_valuetype(field.valueClass)) return ScriptGroup(*field.group, place);
    MonoObject* held = ReferenceAt(place);
    return ScriptGroup(*field.group, held ? held : MakeSerializableInstance(field.valueClass));
}

void StoreScriptValue(const ScriptField& field, char* place, const ScriptGroup& group) {
    if (mono_class_is_valuetype(field.valueClass)) {
        if (group.GetStart() != place) mono_value_copy(place, group.GetStart(), field.valueClass);
        return;
    }
    SetScriptReference(ReferenceAt(place), group.GetInstance());
    // A style keeps a native copy of its fields, which must be refreshed.
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    if (field.valueClass == classes.guiStyle && classes.applyStyle)
        InvokeScriptMethod(group.GetInstance(), classes.applyStyle, nullptr, nullptr);
}

size_t GetScriptArrayElementSize(const ScriptField& field) {
    return static_cast<size_t>(mono_class_array_element_size(field.valueClass));
}

bool IsMissingScriptGroup(const ScriptField& field, const char* place) {
    return !mono_class_is_valuetype(field.valueClass) && !*reinterpret_cast<MonoObject* const*>(place);
}

template <class T>
static T& GetListField(const ScriptField& field, MonoObject* list, const char* name) {
    const uint32_t offset = mono_field_get_offset(mono_class_get_field_from_name(field.listClass, name));
    return *reinterpret_cast<T*>(reinterpret_cast<char*>(list) + offset);
}

MonoObject*& GetScriptListItems(const ScriptField& field, MonoObject* list) {
    return GetListField<MonoObject*>(field, list, "_items");
}

MonoObject* CopyScriptListElements(const ScriptField& field, MonoObject* list) {
    if (!list) return nullptr;
    MonoArray* items = reinterpret_cast<MonoArray*>(GetScriptListItems(field, list));
    const size_t count = static_cast<size_t>(GetListField<int32_t>(field, list, "_size"));
    return reinterpret_cast<MonoObject*>(
        CreateScriptArrayFromData(GetScriptArrayData(items), count, field.valueClass));
}

// Writes the list's private fields directly, since native code for its methods exists only where scripts use
// them.
void SetScriptListElements(const ScriptField& field, MonoObject*& list, MonoObject* elements) {
    if (!list) SetScriptReference(list, mono_object_new(mono_domain_get(), field.listClass));
    SetScriptReference(GetScriptListItems(field, list), elements);
    GetListField<int32_t>(field, list, "_size") =
        static_cast<int32_t>(GetScriptArrayLength(reinterpret_cast<MonoArray*>(elements)));
    // Invalidates any running enumerator of the list.
    ++GetListField<int32_t>(field, list, "_version");
}
