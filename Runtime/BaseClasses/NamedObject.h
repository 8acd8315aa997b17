#pragma once

#include "Runtime/BaseClasses/EditorExtension.h"

// An asset that has a name of its own.
class NamedObject : public EditorExtension {
    ENGINE_ABSTRACT_CLASS(NamedObject, EditorExtension, 130)
    ENGINE_FIELDS

    using EditorExtension::EditorExtension;

    const std::string& GetName() const override { return m_Name; }
    void SetName(const std::string& name) override { m_Name = name; }

 private:
    std::string m_Name;
};
