#pragma once

#include <string>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Mono/ManagedRoot.h"
#include "Runtime/Mono/ScriptFieldLayout.h"
#include "Runtime/Serialize/FieldType.h"

// Transfer contexts default-construct an array's elements and ask for their type name without arguments; this
// scope tells them which script field the array is.
class ScriptArrayScope {
 public:
    explicit ScriptArrayScope(const ScriptField& field) : m_Outer(s_Field) { s_Field = &field; }
    ScriptArrayScope(const ScriptArrayScope&) = delete;
    ~ScriptArrayScope() { s_Field = m_Outer; }

    static const ScriptField& GetField() { return *s_Field; }

 private:
    static const ScriptField* s_Field;

    const ScriptField* m_Outer;
};

// A reference in an array of a script.
struct ScriptElementReference : PPtr<Object> {
    ScriptElementReference() = default;
    ScriptElementReference(const PPtr<Object>& reference) : PPtr(reference) {}
};
template <>
struct FieldType<ScriptElementReference> : ReferenceFieldType<Object> {
    static const char* GetTypeName() { return ScriptArrayScope::GetField().typeName.c_str(); }
};

// An instance of a serializable class, or an inline structure, while its fields are transferred.
class ScriptGroup {
 public:
    static constexpr const char* kTypeName = "Generic";

    // An element of an array, within a ScriptArrayScope.
    ScriptGroup();
    ScriptGroup(const ScriptFieldLayout& layout, MonoObject* instance);
    ScriptGroup(const ScriptFieldLayout& layout, char* start) : m_Layout(&layout), m_Start(start) {}

    template <class Context>
    void Transfer(Context& transfer);

    // Null for an inline structure.
    MonoObject* GetInstance() const { return m_Instance.Get(); }
    char* GetStart() const { return m_Start; }

 private:
    const ScriptFieldLayout* m_Layout;
    ManagedRoot m_Instance;
    char* m_Start;
};

// Between a place in managed memory, where a field or an array's element lies, and what transfer contexts
// know.
//
// A reference to an object that is not in memory is held as a wrapper of the declared class that knows no
// more than the instance ID. Where a script left null in place of a serializable object, one is made: the
// data always has its fields.
template <class T>
T LoadScriptValue(const ScriptField& field, char* place) = delete;
template <>
std::string LoadScriptValue(const ScriptField& field, char* place);
template <>
AnimationCurve<float> LoadScriptValue(const ScriptField& field, char* place);
template <>
PPtr<Object> LoadScriptValue(const ScriptField& field, char* place);
template <>
ScriptElementReference LoadScriptValue(const ScriptField& field, char* place);
template <>
ScriptGroup LoadScriptValue(const ScriptField& field, char* place);

void StoreScriptValue(const ScriptField& field, char* place, const std::string& text);
void StoreScriptValue(const ScriptField& field, char* place, const AnimationCurve<float>& curve);
void StoreScriptValue(const ScriptField& field, char* place, const PPtr<Object>& reference);
void StoreScriptValue(const ScriptField& field, char* place, const ScriptGroup& group);

size_t GetScriptArrayElementSize(const ScriptField& field);
// Whether a serializable object is null.
bool IsMissingScriptGroup(const ScriptField& field, const char* place);

// The backing array of a list, and conversions between a list and an array. A null list is empty, and is
// created when it gets elements.
MonoObject*& GetScriptListItems(const ScriptField& field, MonoObject* list);
MonoObject* CopyScriptListElements(const ScriptField& field, MonoObject* list);
void SetScriptListElements(const ScriptField& field, MonoObject*& list, MonoObject* elements);
