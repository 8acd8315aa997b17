#include "GameData/Builder/NamedClass.h"

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"

static NamedClass FindClass(const JsonValue& name, ClassID baseClassID) {
    const ClassID classID = ClassNameToID(name.string);
    MonoScript* script = MonoManager::FindScriptByClassName(name.string);
    const bool isEngineClass =
        !script || (IsDerivedFrom(classID, baseClassID) && !MonoManager::HasScriptInPlaceOf(classID));
    return isEngineClass ? NamedClass{name, classID} : NamedClass{name, MonoBehaviour::kClassID, script};
}

NamedClass FindComponentClass(const JsonValue& name) {
    return FindClass(name, Component::kClassID);
}

NamedClass FindAssetClass(const JsonValue& name) {
    return FindClass(name, Object::kClassID);
}
