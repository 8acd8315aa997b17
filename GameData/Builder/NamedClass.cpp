#include "GameData/Builder/NamedClass.h"

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"

static NamedClass FindClass(const TextValue& name, ClassID baseClassID) {
    const ClassID classID = ClassNameToID(name.text);
    MonoScript* script = MonoManager::FindScriptByClassName(name.text);
    const bool isEngineClass = script == nullptr || (IsDerivedFrom(classID, baseClassID) &&
                                                     !MonoManager::HasScriptInPlaceOf(classID));
    return isEngineClass ? NamedClass{name, classID} : NamedClass{name, MonoBehaviour::kClassID, script};
}

NamedClass FindComponentClass(const TextValue& name) {
    return FindClass(name, Component::kClassID);
}

NamedClass FindAssetClass(const TextValue& name) {
    return FindClass(name, Object::kClassID);
}
