#include "Runtime/Mono/ScriptFieldLayout.h"

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string_view>
#include <unordered_map>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

static std::unordered_map<MonoClass*, std::unique_ptr<ScriptFieldLayout>>& Layouts() {
    static std::unordered_map<MonoClass*, std::unique_ptr<ScriptFieldLayout>> layouts;
    return layouts;
}

static std::optional<ScriptFieldKind> GetNumberKind(int managedType) {
    switch (managedType) {
        case MONO_TYPE_BOOLEAN:
            return ScriptFieldKind::kBool;
        case MONO_TYPE_I1:
            return ScriptFieldKind::kInt8;
        case MONO_TYPE_U1:
            return ScriptFieldKind::kUInt8;
        case MONO_TYPE_I2:
            return ScriptFieldKind::kInt16;
        case MONO_TYPE_CHAR:
        case MONO_TYPE_U2:
            return ScriptFieldKind::kUInt16;
        case MONO_TYPE_I4:
            return ScriptFieldKind::kInt32;
        case MONO_TYPE_U4:
            return ScriptFieldKind::kUInt32;
        case MONO_TYPE_I8:
            return ScriptFieldKind::kInt64;
        case MONO_TYPE_U8:
            return ScriptFieldKind::kUInt64;
        case MONO_TYPE_R4:
            return ScriptFieldKind::kFloat;
        case MONO_TYPE_R8:
            return ScriptFieldKind::kDouble;
        default:
            return std::nullopt;
    }
}

static std::optional<ScriptFieldKind> GetEngineValueKind(MonoClass* valueClass) {
    static const std::map<std::string_view, ScriptFieldKind> kinds = {
        {"Vector2", ScriptFieldKind::kVector2},
        {"Vector3", ScriptFieldKind::kVector3},
        {"Vector4", ScriptFieldKind::kVector4},
        {"Quaternion", ScriptFieldKind::kQuaternion},
        {"Color", ScriptFieldKind::kColor},
        {"Color32", ScriptFieldKind::kColor32},
        {"Rect", ScriptFieldKind::kRect},
        {"Matrix4x4", ScriptFieldKind::kMatrix},
        {"Bounds", ScriptFieldKind::kBounds},
        {"LayerMask", ScriptFieldKind::kLayerMask},
        {"AnimationCurve", ScriptFieldKind::kCurve},
    };
    if (mono_class_get_image(valueClass) != GetScriptAssemblies().engine) return std::nullopt;
    const auto kind = kinds.find(mono_class_get_name(valueClass));
    if (kind == kinds.end()) return std::nullopt;
    return kind->second;
}

static bool IsSerializable(MonoClass* valueClass) {
    constexpr uint32_t serializable = MONO_TYPE_ATTR_SERIALIZABLE;
    return (mono_class_get_flags(valueClass) & serializable) &&
           mono_class_get_image(valueClass) != mono_get_corlib();
}

static bool IsList(MonoType* type) {
    if (mono_type_get_type(type) != MONO_TYPE_GENERICINST) return false;
    MonoClass* genericClass = mono_class_from_mono_type(type);
    return mono_class_get_image(genericClass) == mono_get_corlib() &&
           std::string_view(mono_class_get_name(genericClass)) == "List`1";
}

static MonoType* GetElementOrOwnType(MonoType* type) {
    if (IsList(type))
        type = mono_field_get_type(mono_class_get_field_from_name(mono_class_from_mono_type(type), "_items"));
    if (mono_type_get_type(type) != MONO_TYPE_SZARRAY) return type;
    return mono_class_get_type(mono_class_get_element_class(mono_class_from_mono_type(type)));
}

static bool IsEngineObject(MonoClass* valueClass) {
    return mono_class_is_subclass_of(valueClass, GetWellKnownScriptClasses().object, false);
}

// Whether a serializable class contains instances of another one, at any depth. Engine objects, such as the
// script that the instance belongs to, are only referred to.
static bool Holds(MonoClass* holder, MonoClass* wanted, std::set<MonoClass*>& visited) {
    if (!holder || IsEngineObject(holder)) return false;
    if (holder == wanted) return true;
    if (!IsSerializable(holder) || !visited.insert(holder).second) return false;
    void* iterator = nullptr;
    while (MonoClassField* field = mono_class_get_fields(holder, &iterator)) {
        constexpr uint32_t notStored = MONO_FIELD_ATTR_STATIC | MONO_FIELD_ATTR_NOT_SERIALIZED;
        const bool isStored = !(mono_field_get_flags(field) & notStored);
        MonoClass* held = mono_class_from_mono_type(GetElementOrOwnType(mono_field_get_type(field)));
        if (isStored && Holds(held, wanted, visited)) return true;
    }
    return Holds(mono_class_get_parent(holder), wanted, visited);
}

// Returns nothing for types that are not serialized.
static std::optional<ScriptFieldKind> GetKind(MonoType* type, MonoClass* owner) {
    MonoClass* valueClass = mono_class_from_mono_type(type);
    if (mono_class_is_enum(valueClass)) type = mono_class_enum_basetype(valueClass);
    const int managedType = mono_type_get_type(type);
    if (const std::optional<ScriptFieldKind> number = GetNumberKind(managedType)) return number;
    if (managedType == MONO_TYPE_STRING) return ScriptFieldKind::kString;
    if (managedType == MONO_TYPE_CLASS && IsEngineObject(valueClass)) return ScriptFieldKind::kReference;
    if (managedType != MONO_TYPE_CLASS && managedType != MONO_TYPE_VALUETYPE) return std::nullopt;
    if (const std::optional<ScriptFieldKind> value = GetEngineValueKind(valueClass)) return value;
    // Classes that contain each other would be serialized without end.
    std::set<MonoClass*> visited;
    if (!IsSerializable(valueClass) || Holds(valueClass, owner, visited)) return std::nullopt;
    return ScriptFieldKind::kGroup;
}

static bool StoresPrivateFields(MonoClass* scriptClass) {
    MonoClass* attributeClass = GetWellKnownScriptClasses().serializePrivateVariables;
    MonoCustomAttrInfo* attributes = attributeClass ? mono_custom_attrs_from_class(scriptClass) : nullptr;
    if (!attributes) return false;
    const bool hasAttribute = mono_custom_attrs_has_attr(attributes, attributeClass);
    mono_custom_attrs_free(attributes);
    return hasAttribute;
}

static bool IsStored(MonoClassField* field, bool storesPrivateFields) {
    const uint32_t flags = mono_field_get_flags(field);
    if (flags & (MONO_FIELD_ATTR_STATIC | MONO_FIELD_ATTR_LITERAL | MONO_FIELD_ATTR_INIT_ONLY |
                 MONO_FIELD_ATTR_NOT_SERIALIZED))
        return false;
    return storesPrivateFields || (flags & MONO_FIELD_ATTR_FIELD_ACCESS_MASK) == MONO_FIELD_ATTR_PUBLIC;
}

static std::string GetReferenceTypeName(MonoClass* valueClass) {
    return "PPtr<$" + GetUniqueClassName(valueClass) + ">";
}

static void AddFields(ScriptFieldLayout& layout, MonoClass* scriptClass) {
    const bool storesPrivateFields = StoresPrivateFields(scriptClass);
    const uint32_t headerSize = mono_class_is_valuetype(scriptClass) ? kScriptObjectHeaderSize : 0;
    void* iterator = nullptr;
    while (MonoClassField* field = mono_class_get_fields(scriptClass, &iterator)) {
        if (!IsStored(field, storesPrivateFields)) continue;
        MonoType* ownType = mono_field_get_type(field);
        MonoType* type = GetElementOrOwnType(ownType);
        const std::optional<ScriptFieldKind> kind = GetKind(type, scriptClass);
        if (!kind) continue;

        MonoClass* valueClass = mono_class_from_mono_type(type);
        const bool isReference = *kind == ScriptFieldKind::kReference;
        layout.fields.push_back({
            .name = mono_field_get_name(field),
            .typeName = isReference ? GetReferenceTypeName(valueClass) : mono_class_get_name(valueClass),
            .kind = *kind,
            .isArray = mono_type_get_type(ownType) == MONO_TYPE_SZARRAY,
            .listClass = IsList(ownType) ? mono_class_from_mono_type(ownType) : nullptr,
            .offset = mono_field_get_offset(field) - headerSize,
            .valueClass = valueClass,
            .group = *kind == ScriptFieldKind::kGroup ? &GetScriptFieldLayout(valueClass) : nullptr,
        });
    }
}

static void AddFieldsFromBaseDown(ScriptFieldLayout& layout, MonoClass* scriptClass) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    if (!scriptClass || scriptClass == classes.monoBehaviour || scriptClass == classes.scriptableObject)
        return;
    AddFieldsFromBaseDown(layout, mono_class_get_parent(scriptClass));
    AddFields(layout, scriptClass);
}

const ScriptFieldLayout& GetScriptFieldLayout(MonoClass* scriptClass) {
    const auto known = Layouts().find(scriptClass);
    if (known != Layouts().end()) return *known->second;
    auto layout = std::make_unique<ScriptFieldLayout>(ScriptFieldLayout{scriptClass, {}});
    AddFieldsFromBaseDown(*layout, scriptClass);
    return *(Layouts()[scriptClass] = std::move(layout));
}
