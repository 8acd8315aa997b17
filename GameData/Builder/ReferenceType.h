#pragma once

#include <string>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;

// What a field that refers to an object can hold. Fields of scripts say it in their type's name.
class ReferenceType {
 public:
    ReferenceType(ClassID classID, const std::string& typeName);

    bool Fits(const Object& object) const;
    const std::string& GetName() const { return m_Name; }

 private:
    ClassID m_ClassID;
    MonoClass* m_ScriptClass = nullptr;  // of a field that wants a certain script
    std::string m_Name;
};
