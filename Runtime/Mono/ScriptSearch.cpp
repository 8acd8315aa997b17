#include "Runtime/Mono/ScriptSearch.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Utilities/Report.h"

// Components are filtered by engine class first; only scripts then need a check of their managed class.
namespace {
struct Query {
    explicit Query(MonoClass* wanted) : scriptClass(wanted), classID(ScriptClassToClassID(wanted)) {
        if (!wanted) RaiseNullReferenceException();
        // An interface: only scripts can have it.
        if (classID == -1) classID = MonoBehaviour::kClassID;
    }

    bool Matches(const Component& component) const {
        const MonoObject* instance = reinterpret_cast<MonoObject*>(component.GetManagedWrapper());
        if (!IsObjectOfClassOrSubclass(component, MonoBehaviour::kClassID)) return true;
        return instance && mono_object_isinst(const_cast<MonoObject*>(instance), scriptClass);
    }

    MonoClass* scriptClass;
    ClassID classID;
};
}  // namespace

template <class Visitor>
static void VisitComponents(const GameObject& gameObject, const Query& query, Visitor visit) {
    for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
        if (!IsDerivedFrom(gameObject.GetComponentClassIDAtIndex(i), query.classID)) continue;
        Component* component = gameObject.GetComponentAtIndex(i);
        if (component && query.Matches(*component) && !visit(component)) return;
    }
}

Component* FindComponentOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass) {
    Component* found = nullptr;
    VisitComponents(gameObject, Query(scriptClass), [&](Component* component) {
        found = component;
        return false;
    });
    return found;
}

std::vector<Component*> FindComponentsOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass) {
    std::vector<Component*> found;
    VisitComponents(gameObject, Query(scriptClass), [&](Component* component) {
        found.push_back(component);
        return true;
    });
    return found;
}

Component* FindComponentByClassName(const GameObject& gameObject, const std::string& className) {
    const ClassID classID = ClassNameToID(className);
    if (IsDerivedFrom(classID, Component::kClassID) && !MonoManager::HasScriptInPlaceOf(classID))
        return gameObject.FindComponentByClassID(classID);
    const MonoScript* script = MonoManager::FindScriptByClassName(className);
    MonoClass* scriptClass = script ? script->GetScriptClass() : nullptr;
    return scriptClass ? FindComponentOfScriptClass(gameObject, scriptClass) : nullptr;
}

static bool IsActive(Object& object) {
    if (const GameObject* gameObject = ObjectCast<GameObject>(&object)) return gameObject->IsActive();
    const Component* component = ObjectCast<Component>(&object);
    return !component || component->IsGameObjectActive();
}

static bool IsWanted(Object& object, ScriptObjectSearch search) {
    if (search == kAllObjects) return true;
    if (object.GetHideFlags() & kHideFlagDontUnload) return false;
    return search == kVisibleObjects || (!object.IsPersistent() && IsActive(object));
}

MonoArray* FindScriptObjectsOfType(MonoClass* scriptClass, ScriptObjectSearch search) {
    const ClassID classID = ScriptClassToClassID(scriptClass);
    if (classID == -1) {
        const char* name = scriptClass ? mono_class_get_name(scriptClass) : "null";
        ReportError(std::string("FindAllObjectsOfType: The type has to be derived from Object. Type is ") +
                    name + ".");
        return nullptr;
    }
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(classID, &objects);
    std::vector<Object*> found;
    for (Object* object : objects) {
        if (!IsWanted(*object, search)) continue;
        MonoObject* wrapper = GetOrCreateManagedWrapper(object);
        if (wrapper && mono_object_isinst(wrapper, scriptClass)) found.push_back(object);
    }
    MonoArray* array = CreateScriptArray(found.size(), scriptClass);
    for (size_t i = 0; i < found.size(); ++i)
        SetScriptArrayElement(array, i, GetOrCreateManagedWrapper(found[i]));
    return array;
}
