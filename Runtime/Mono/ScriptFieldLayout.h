#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// The kinds of script field that are serialized.
enum class ScriptFieldKind {
    kBool,
    kInt8,
    kUInt8,
    kInt16,
    kUInt16,
    kInt32,
    kUInt32,
    kInt64,
    kUInt64,
    kFloat,
    kDouble,
    kVector2,
    kVector3,
    kVector4,
    kQuaternion,
    kColor,
    kColor32,
    kRect,
    kMatrix,
    kBounds,
    kLayerMask,
    kCurve,
    kString,
    kReference,  // an engine object or another script
    kGroup,      // an instance of a serializable class or structure, with fields of its own
};

struct ScriptFieldLayout;

// One stored field. Arrays and lists have the kind of their elements.
struct ScriptField {
    std::string name;
    std::string typeName;
    ScriptFieldKind kind;
    bool isArray;
    // The closed List<> class of a list; null for everything else.
    MonoClass* listClass;
    // From the start of the object, header included; from the start of the value in a structure.
    uint32_t offset;
    // Of the field, or of the array's elements.
    MonoClass* valueClass;
    const ScriptFieldLayout* group;
};

// The stored fields of a script class: the public ones that are not marked [NonSerialized], and the private
// ones too when the class asks for it. Bases come first.
struct ScriptFieldLayout {
    MonoClass* scriptClass;
    std::vector<ScriptField> fields;
};

// The layout is built at first use.
const ScriptFieldLayout& GetScriptFieldLayout(MonoClass* scriptClass);
