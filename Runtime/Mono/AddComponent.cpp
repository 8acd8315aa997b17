#include "Runtime/Mono/AddComponent.h"

#include <algorithm>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptComponents.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static std::nullptr_t Refuse(std::string* message, const std::string& reason) {
    if (message) *message = reason;
    return nullptr;
}

// A failure to add a required component is reported, but does not stop the component that requires it.
static void AddRequiredComponent(GameObject& gameObject, ClassID classID, MonoScript* script) {
    std::string message;
    if (!AddComponent(gameObject, classID, script, &message)) ReportError(message);
}

static void AddRequiredComponents(GameObject& gameObject, ClassID classID) {
    for (ClassID required : GetRequiredComponents(classID))
        if (!gameObject.FindComponentByClassID(required)) AddRequiredComponent(gameObject, required, nullptr);
}

static void AddRequirementsOfScript(GameObject& gameObject, MonoScript& script) {
    // Scripts may require each other, so one that is already being added is not added again.
    static std::vector<const MonoScript*> beingAdded;
    if (std::find(beingAdded.begin(), beingAdded.end(), &script) != beingAdded.end()) return;
    beingAdded.push_back(&script);
    for (const ScriptRequirement& requirement : GetScriptRequirements(script)) {
        if (HasComponentOfScriptClass(gameObject, requirement.scriptClass)) continue;
        const bool isBeingAdded = requirement.script && std::find(beingAdded.begin(), beingAdded.end(),
                                                                  requirement.script) != beingAdded.end();
        if (!isBeingAdded) AddRequiredComponent(gameObject, requirement.classID, requirement.script);
    }
    beingAdded.pop_back();
}

// The game object, or a component that one of this class needs, if it is dying; otherwise null.
static const Object* FindDyingPrerequisite(const GameObject& gameObject, ClassID classID) {
    if (gameObject.IsDyingOrDestroyed()) return &gameObject;
    for (ClassID required : GetRequiredComponents(classID)) {
        const Component* component = gameObject.FindComponentByClassID(required);
        if (!component) {
            if (const Object* dying = FindDyingPrerequisite(gameObject, required)) return dying;
        } else if (component->IsDyingOrDestroyed()) {
            return component;
        }
    }
    return nullptr;
}

static std::nullptr_t RefuseOnDying(std::string* message, const char* className, const Object& dying) {
    return Refuse(message, FormatString("Can't add component '%s' to %s because its %s is being destroyed.",
                                        className, dying.GetName().c_str(), dying.GetClassName().c_str()));
}

Component* AddComponent(GameObject& gameObject, ClassID classID, MonoScript* script, std::string* message) {
    const char* className = ClassIDToName(classID).c_str();
    if (!IsDerivedFrom(classID, Component::kClassID))
        return Refuse(message, FormatString("Can't add component because '%s' is not derived from Component.",
                                            className));
    if (!DoesComponentAllowMultiple(classID) && gameObject.CountDerivedComponents(classID) > 0) {
        return Refuse(
            message,
            FormatString("Can't add component '%s' to %s because such a component is already added to the "
                         "game object!",
                         className, gameObject.GetName().c_str()));
    }
    if (const Object* dying = FindDyingPrerequisite(gameObject, classID))
        return RefuseOnDying(message, className, *dying);
    if (LoadBatch::IsReading() && gameObject.IsPersistent()) {
        return Refuse(message,
                      FormatString("Can't add component '%s' to %s while it is being loaded. Do it in "
                                   "Awake, not in a constructor.",
                                   className, gameObject.GetName().c_str()));
    }
    AddRequiredComponents(gameObject, classID);
    if (classID == MonoBehaviour::kClassID) {
        const std::string reason = GetScriptRefusal(script);
        if (!reason.empty()) return Refuse(message, reason);
        AddRequirementsOfScript(gameObject, *script);
        // The required scripts have had their Awake.
        if (gameObject.IsDyingOrDestroyed()) return RefuseOnDying(message, className, gameObject);
    }

    Component* component = static_cast<Component*>(ObjectFactory(classID, 0, kCreateRegistered));
    if (!component) {
        return Refuse(
            message,
            FormatString("Can't add component because the component '%s' can't be produced. Add one of: %s.",
                         className, ListConcreteComponents(classID).c_str()));
    }
    gameObject.AttachComponent(*component);
    if (MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(component)) {
        behaviour->AssignScript(script);
        behaviour->InvokeAwakeOnce();
        behaviour->OnDataReady(kDataReadyAtRunTime);
    } else {
        // Colliders and joints take their size from the game object.
        component->ApplyDefaults();
    }
    component->MarkChanged();
    return component;
}

constexpr std::string_view kEngineNamespace = "OrvelEngine.";

Component* AddComponentByName(GameObject& gameObject, const std::string& className, std::string* message) {
    const bool isQualified = className.starts_with(kEngineNamespace);
    const std::string name = isQualified ? className.substr(kEngineNamespace.size()) : className;
    const ClassID classID = ClassNameToID(name);
    if (IsDerivedFrom(classID, Component::kClassID) &&
        (isQualified || !MonoManager::HasScriptInPlaceOf(classID)))
        return AddComponent(gameObject, classID, nullptr, message);
    if (MonoScript* script = MonoManager::FindScriptByClassName(name))
        return AddComponent(gameObject, MonoBehaviour::kClassID, script, message);
    const char* reason = classID == -1 ? "Can't add component because class '%s' doesn't exist!"
                                       : "Can't add component because '%s' is not derived from Component.";
    return Refuse(message, FormatString(reason, name.c_str()));
}

GameObject* CreateGameObject(const std::string& name, std::initializer_list<const char*> componentNames) {
    GameObject* gameObject = NewObject<GameObject>();
    gameObject->SetName(name);
    for (const char* componentName : componentNames) {
        std::string message;
        if (!AddComponentByName(*gameObject, std::string(kEngineNamespace) + componentName, &message))
            ReportError(message);
    }
    return gameObject;
}

// The names of the components that need this one, in the order of the game object's list.
static std::vector<std::string> ListDependents(const GameObject& gameObject, const Component& component) {
    std::vector<std::string> dependents;
    for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
        const ClassID classID = gameObject.GetComponentClassIDAtIndex(i);
        const std::vector<ClassID>& required = GetRequiredComponents(classID);
        if (std::binary_search(required.begin(), required.end(), component.GetClassID()))
            dependents.push_back(ClassIDToName(classID));
        const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(gameObject.GetComponentAtIndex(i));
        const MonoScript* script = behaviour ? behaviour->GetScript() : nullptr;
        if (!script) continue;
        for (const ScriptRequirement& requirement : GetScriptRequirements(*script))
            if (ComponentMatchesScriptClass(component, requirement.scriptClass))
                dependents.push_back(script->GetScriptClassName() + " (Script)");
    }
    return dependents;
}

static bool HasTwin(const GameObject& gameObject, const Component& component) {
    const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(&component);
    for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
        Component* other = gameObject.GetComponentAtIndex(i);
        if (!other || other == &component || other->GetClassID() != component.GetClassID()) continue;
        if (other->IsDyingOrDestroyed()) continue;
        if (!behaviour || static_cast<MonoBehaviour*>(other)->GetScriptClass() == behaviour->GetScriptClass())
            return true;
    }
    return false;
}

// "Script name (Script)" for scripts, else the class's name.
static std::string GetComponentDisplayName(const Component& component) {
    const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(&component);
    const MonoScript* script = behaviour ? behaviour->GetScript() : nullptr;
    return script ? script->GetName() + " (Script)" : component.GetClassName();
}

bool RemoveComponentFromGameObject(Component& component, std::string& message) {
    const GameObject* gameObject = component.GetGameObject();
    std::vector<std::string> dependents;
    if (gameObject && !component.IsDyingOrDestroyed()) dependents = ListDependents(*gameObject, component);
    if (dependents.empty() || HasTwin(*gameObject, component)) {
        message.clear();
        DestroyObjectNow(&component);
        return true;
    }
    std::string names;
    for (const std::string& name : dependents) names += (names.empty() ? "" : ", ") + name;
    message = "Can't remove " + GetComponentDisplayName(component) + " because " + names + " depend on it!";
    return false;
}
