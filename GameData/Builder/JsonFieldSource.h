#pragma once

#include <memory>
#include <string>
#include <vector>

#include "GameData/Builder/JsonValue.h"
#include "Runtime/Serialize/TransferFunctions/NamedFieldRead.h"

class BuildInput;
class ObjectNames;
struct ObjectPath;

// Supplies an object's fields from a JSON value, and reports what does not fit. A group of fields may be
// written by name or as a list in field order; a group of one field also as its bare value.
class JsonFieldSource final : public NamedFieldSource {
 public:
    // `path` is the object's own, relative to which references are resolved; it may be null.
    JsonFieldSource(const JsonValue& fields, const std::string& className, const ObjectPath* path,
                    const ObjectNames& names, BuildInput& input);
    // Call after the transfer: reports the members for which the class has no field.
    void Finish() { Leave(); }

    bool EnterField(const char* name, const char* typeName) override;
    size_t GetElementCount() override;
    void EnterElement(size_t index, const char* typeName) override;
    void Leave() override;

    bool ReadBool() override;
    int64_t ReadInteger(int64_t lowest, int64_t highest) override;
    double ReadNumber() override;
    std::string ReadString() override;
    std::vector<uint8_t> ReadBytes() override;
    InstanceID ReadReference(ClassID classID) override;

 private:
    // How the current value has been used.
    enum class Use { kNone, kAsFields, kAsOther };

    struct Level {
        std::string name;  // for error messages
        std::string typeName;
        const JsonValue* value = nullptr;
        const JsonMember* mapEntry = nullptr;  // has the fields "first" and "second", and no value
        std::unique_ptr<JsonValue> translated;
        Use use = Use::kNone;
        std::vector<std::string> fieldNames;    // those that were asked for
        std::vector<std::string> otherMembers;  // that the JSON object may have beside its fields
        int errorsBefore = 0;
    };

    Level& Enter(const std::string& name, const char* typeName);
    void EnterValue(const std::string& name, const char* typeName, const JsonValue& value);
    static const JsonValue* FindField(const Level& level, const std::string& name);
    void CheckFields(const Level& level);
    // The current value, to be read as a whole.
    const JsonValue& UseValue();
    void AddKindError(const char* wanted);
    // The contents of the file that {"file": "..."} names; false when the value is not of that form.
    bool ReadNamedFile(std::string& contents);

    const ObjectPath* m_Path;
    const ObjectNames& m_Names;
    BuildInput& m_Input;
    std::vector<Level> m_Levels;
};
