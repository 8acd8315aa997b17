#pragma once

#include <string>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

class Object;

// The type of object that a reference field can hold. For a script's field it is part of the type name.
class ReferenceType {
 public:
    ReferenceType(ClassID classID, const std::string& typeName);

    bool Fits(const Object& object) const;
    const std::string& GetName() const { return m_Name; }

 private:
    ClassID m_ClassID;
    MonoClass* m_ScriptClass = nullptr;  // set if the field requires a certain script class
    std::string m_Name;
};
