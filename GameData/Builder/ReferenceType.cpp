#include "GameData/Builder/ReferenceType.h"

#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptComponents.h"

ReferenceType::ReferenceType(ClassID classID, const std::string& typeName)
    : m_ClassID(classID), m_Name(ClassIDToName(classID)) {
    static const std::string scriptPrefix = "PPtr<$";
    if (!typeName.starts_with(scriptPrefix)) return;
    m_Name = typeName.substr(scriptPrefix.size(), typeName.size() - scriptPrefix.size() - 1);
    m_ScriptClass = FindScriptClassByName(m_Name);
    m_ClassID = ScriptClassToClassID(m_ScriptClass);
    // An interface: only scripts can have it.
    if (m_ClassID == -1) m_ClassID = MonoBehaviour::kClassID;
}

bool ReferenceType::Fits(const Object& object) const {
    if (!IsObjectOfClassOrSubclass(object, m_ClassID)) return false;
    // A script is a text asset too, but only fields for scripts mean it: prefabs and texts may share its
    // name.
    if (object.GetClassID() == MonoScript::kClassID) return m_ClassID == MonoScript::kClassID;
    const MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(&object);
    return !m_ScriptClass || !behaviour || ComponentMatchesScriptClass(*behaviour, m_ScriptClass);
}
