#pragma once

#include "Runtime/BaseClasses/NamedObject.h"

// Text, or any bytes, that scripts can read; the base of shaders and scripts.
class TextAsset : public NamedObject {
    ENGINE_CLASS(TextAsset, NamedObject, 49)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    virtual bool SetScriptText(const std::string& text) {
        m_Script = text;
        return true;
    }
    // The name of the class that the text defines.
    virtual std::string GetScriptClassName() const { return {}; }

    const std::string& GetScriptText() const { return m_Script; }
    const std::string& GetPathName() const { return m_PathName; }
    void SetPathName(const std::string& path) { m_PathName = path; }

 protected:
    // Stores the text without notifying the subclass.
    void StoreScriptText(const std::string& text) { m_Script = text; }

 private:
    std::string m_Script;
    std::string m_PathName;
};
