#include "GameData/Builder/JsonFieldSource.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Notations.h"
#include "GameData/Builder/ObjectNames.h"
#include "GameData/Builder/ReferenceType.h"
#include "Runtime/BaseClasses/GameObject.h"

JsonFieldSource::JsonFieldSource(const JsonValue& fields, const std::string& className,
                                 const ObjectPath* path, const ObjectNames& names, BuildInput& input)
    : m_Path(path), m_Names(names), m_Input(input) {
    Level& level = Enter(className, "");
    level.value = &fields;
    if (className == GameObject::kClassName) level.otherMembers = {"name", "components", "children", "file"};
}

JsonFieldSource::Level& JsonFieldSource::Enter(const std::string& name, const char* typeName) {
    Level& level = m_Levels.emplace_back();
    level.name = name;
    level.typeName = typeName;
    level.errorsBefore = m_Input.GetErrorCount();
    return level;
}

void JsonFieldSource::EnterValue(const std::string& name, const char* typeName, const JsonValue& value) {
    Level& level = Enter(name, typeName);
    level.value = &value;
    if (auto translated = TranslateNotation(value, name.c_str(), typeName, m_Input)) {
        level.translated = std::make_unique<JsonValue>(std::move(*translated));
        level.value = level.translated.get();
    }
}

const JsonValue* JsonFieldSource::FindField(const Level& level, const std::string& name) {
    if (level.mapEntry) return name == "first" ? &level.mapEntry->name : &level.mapEntry->value;
    const size_t index = level.fieldNames.size();
    if (const JsonValue* member = level.value->Find(name)) return member;
    if (index < level.value->elements.size()) return &level.value->elements[index];
    const bool isGroup = level.value->kind == JsonKind::kObject || level.value->kind == JsonKind::kList;
    return index == 0 && !isGroup ? level.value : nullptr;
}

bool JsonFieldSource::EnterField(const char* name, const char* typeName) {
    Level& level = m_Levels.back();
    const JsonValue* value = FindField(level, name);
    level.use = Use::kAsFields;
    level.fieldNames.push_back(name);
    if (!value) return false;
    EnterValue(name, typeName, *value);
    return true;
}

size_t JsonFieldSource::GetElementCount() {
    const bool isMap = m_Levels.back().typeName == "map";
    const JsonValue& value = UseValue();
    if (value.kind == JsonKind::kList) return value.elements.size();
    if (value.kind == JsonKind::kObject && isMap) return value.members.size();
    AddKindError(isMap ? "an object or a list" : "a list");
    return 0;
}

void JsonFieldSource::EnterElement(size_t index, const char* typeName) {
    const JsonValue& list = *m_Levels.back().value;
    if (list.kind == JsonKind::kObject) {
        Enter(list.members[index].name.string, typeName).mapEntry = &list.members[index];
    } else {
        EnterValue(m_Levels.back().name + "[" + std::to_string(index) + "]", typeName, list.elements[index]);
    }
}

void JsonFieldSource::Leave() {
    const Level& level = m_Levels.back();
    if (level.use != Use::kAsOther && !level.mapEntry) CheckFields(level);
    m_Levels.pop_back();
}

void JsonFieldSource::CheckFields(const Level& level) {
    const JsonValue& value = *level.value;
    const std::string fieldNames = JoinNames(level.fieldNames);
    if (value.kind == JsonKind::kObject) {
        // Those that have a value already were not meant; some of them only the builder fills.
        std::vector<std::string> otherNames = level.otherMembers;
        for (const std::string& name : level.fieldNames)
            if (!value.Find(name)) otherNames.push_back(name);
        for (const JsonMember& member : value.members) {
            const auto& known = level.fieldNames;
            if (std::find(known.begin(), known.end(), member.name.string) != known.end()) continue;
            m_Input.AddError(member.name.place, level.name + " has no field \"" + member.name.string +
                                                    "\"; its other fields are: " + JoinNames(otherNames));
        }
    }
    if (value.kind == JsonKind::kList) {
        if (value.elements.size() == level.fieldNames.size()) return;
        m_Input.AddError(value.place, level.name + " must be " + std::to_string(level.fieldNames.size()) +
                                          " values (" + fieldNames + "), not " +
                                          std::to_string(value.elements.size()));
    } else if (value.kind != JsonKind::kObject && level.fieldNames.size() != 1 &&
               level.errorsBefore == m_Input.GetErrorCount()) {
        m_Input.AddError(value.place, level.name + " must be [" + fieldNames + "], not " + Describe(value));
    }
}

const JsonValue& JsonFieldSource::UseValue() {
    m_Levels.back().use = Use::kAsOther;
    return *m_Levels.back().value;
}

void JsonFieldSource::AddKindError(const char* wanted) {
    const Level& level = m_Levels.back();
    m_Input.AddError(level.value->place,
                     level.name + " must be " + wanted + ", not " + Describe(*level.value));
}

bool JsonFieldSource::ReadBool() {
    const JsonValue& value = UseValue();
    if (value.kind != JsonKind::kBool) AddKindError("true or false");
    return value.integer != 0;
}

int64_t JsonFieldSource::ReadInteger(int64_t lowest, int64_t highest) {
    const JsonValue& value = UseValue();
    if (value.kind == JsonKind::kInteger && value.integer >= lowest && value.integer <= highest)
        return value.integer;
    const std::string wanted =
        value.kind == JsonKind::kString
            ? "a whole number (those of enumerations are in ScriptAPI)"
            : "a whole number from " + std::to_string(lowest) + " to " + std::to_string(highest);
    AddKindError(wanted.c_str());
    return 0;
}

double JsonFieldSource::ReadNumber() {
    const JsonValue& value = UseValue();
    if (!value.IsNumber()) AddKindError("a number");
    return value.number;
}

bool JsonFieldSource::ReadNamedFile(std::string& contents) {
    const JsonValue& value = UseValue();
    const bool namesFile = value.kind == JsonKind::kObject && value.members.size() == 1 &&
                           value.members[0].name.string == "file" &&
                           value.members[0].value.kind == JsonKind::kString;
    if (!namesFile) return false;
    const JsonValue& name = value.members[0].value;
    contents = m_Input.ReadFile(BuildInput::GetPathBeside(name.place, name.string), name.place).value_or("");
    return true;
}

std::string JsonFieldSource::ReadString() {
    const JsonValue& value = UseValue();
    if (value.kind == JsonKind::kString) return value.string;
    std::string contents;
    if (!ReadNamedFile(contents)) AddKindError("a string or {\"file\": ...}");
    return BuildInput::RemoveByteOrderMark(std::move(contents));
}

// Bytes, signed bytes and bools: all are stored as bytes.
static bool IsByte(const JsonValue& value) {
    return value.kind == JsonKind::kBool ||
           (value.kind == JsonKind::kInteger && value.integer >= std::numeric_limits<int8_t>::min() &&
            value.integer <= std::numeric_limits<uint8_t>::max());
}

std::vector<uint8_t> JsonFieldSource::ReadBytes() {
    std::string contents;
    if (ReadNamedFile(contents)) return {contents.begin(), contents.end()};
    const JsonValue& value = UseValue();
    if (value.kind != JsonKind::kList) AddKindError("{\"file\": ...} or a list of bytes or bools");
    std::vector<uint8_t> bytes;
    for (const JsonValue& element : value.elements) {
        if (!IsByte(element))
            m_Input.AddError(element.place,
                             m_Levels.back().name + " must hold bytes or bools, not " + Describe(element));
        bytes.push_back(static_cast<uint8_t>(element.integer));
    }
    return bytes;
}

InstanceID JsonFieldSource::ReadReference(ClassID classID) {
    const JsonValue& value = UseValue();
    if (value.kind == JsonKind::kNull) return 0;
    if (value.kind == JsonKind::kReference) return static_cast<InstanceID>(value.integer);
    if (value.kind == JsonKind::kString) {
        const ReferenceType type(classID, m_Levels.back().typeName);
        return m_Names.Find(value, type, m_Path, m_Input);
    }
    AddKindError("the name of an object or null");
    return 0;
}
