#include "Runtime/Export/Bind.h"

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Utilities/Report.h"

using ScriptCrossing::BindingDescription;

static std::string Describe(const CrossingType& type) {
    const std::string size = std::to_string(type.size) + " bytes";
    const std::string name = type.className ? type.className : "object";
    switch (type.kind) {
        case CrossingType::kVoid:
            return "nothing";
        case CrossingType::kNumber:
            return "a number of " + size;
        case CrossingType::kFloatingPoint:
            return "a floating-point number of " + size;
        case CrossingType::kStructure:
            return "a structure of " + size;
        case CrossingType::kReference:
            return "a reference to " + size;
        case CrossingType::kObject:
            return "an object of class " + name;
        case CrossingType::kString:
            return "a string";
        case CrossingType::kArray:
            return "an array of " + (type.size ? size : name);
        case CrossingType::kAnyObject:
            return "an object";
    }
    return {};
}

// Whether one of the two classes derives from the other: native code may take or return a more general one.
static bool FitsClass(MonoClass* declared, const char* engineClassName) {
    MonoClass* expected = engineClassName ? FindEngineScriptClass(engineClassName) : nullptr;
    return !expected || mono_class_is_subclass_of(declared, expected, false) ||
           mono_class_is_subclass_of(expected, declared, false);
}

static uint32_t GetValueSize(MonoClass* scriptClass) {
    return mono_class_is_valuetype(scriptClass)
               ? static_cast<uint32_t>(mono_class_value_size(scriptClass, nullptr))
               : 0;
}

static bool IsSingleNumber(MonoClass* structure) {
    void* iterator = nullptr;
    int fieldCount = 0;
    bool isNumber = false;
    while (MonoClassField* field = mono_class_get_fields(structure, &iterator)) {
        if (mono_field_get_flags(field) & MONO_FIELD_ATTR_STATIC) continue;
        const int type = mono_type_get_type(mono_field_get_type(field));
        isNumber = type != MONO_TYPE_R4 && type != MONO_TYPE_R8 && type != MONO_TYPE_VALUETYPE;
        ++fieldCount;
    }
    return fieldCount == 1 && isNumber;
}

static bool Fits(MonoType* declared, const CrossingType& type) {
    MonoClass* declaredClass = mono_class_from_mono_type(declared);
    if (mono_type_is_byref(declared))
        return type.kind == CrossingType::kReference && GetValueSize(declaredClass) == type.size;
    const int managedType = mono_type_get_type(declared);
    const bool isFloatingPoint = managedType == MONO_TYPE_R4 || managedType == MONO_TYPE_R8;
    switch (type.kind) {
        case CrossingType::kVoid:
            return managedType == MONO_TYPE_VOID;
        case CrossingType::kFloatingPoint:
            return isFloatingPoint && GetValueSize(declaredClass) == type.size;
        case CrossingType::kNumber: {
            const bool isStructure = managedType == MONO_TYPE_VALUETYPE && !mono_class_is_enum(declaredClass);
            return managedType != MONO_TYPE_VOID && !isFloatingPoint &&
                   GetValueSize(declaredClass) == type.size &&
                   (!isStructure || IsSingleNumber(declaredClass));
        }
        case CrossingType::kStructure:
            return managedType == MONO_TYPE_VALUETYPE && GetValueSize(declaredClass) == type.size;
        case CrossingType::kReference:
            return false;
        case CrossingType::kString:
            return managedType == MONO_TYPE_STRING;
        case CrossingType::kArray: {
            if (managedType != MONO_TYPE_SZARRAY) return false;
            MonoClass* element = mono_class_get_element_class(declaredClass);
            return GetValueSize(element) == type.size && FitsClass(element, type.className);
        }
        case CrossingType::kObject:
            return mono_type_is_reference(declared) && FitsClass(declaredClass, type.className);
        case CrossingType::kAnyObject:
            return mono_type_is_reference(declared);
    }
    return false;
}

// Returns an empty string if the function fits the declaration.
static std::string FindMismatch(MonoMethod* method, const BindingDescription& binding) {
    MonoMethodSignature* signature = mono_method_signature(method);
    std::vector<MonoType*> declared;
    if (mono_signature_is_instance(signature)) {
        MonoClass* owner = mono_method_get_class(method);
        declared.push_back(mono_class_is_valuetype(owner) ? mono_class_get_byref_type(owner)
                                                          : mono_class_get_type(owner));
    }
    void* iterator = nullptr;
    while (MonoType* type = mono_signature_get_params(signature, &iterator)) declared.push_back(type);

    if (declared.size() != binding.parameters.size())
        return "it declares " + std::to_string(declared.size()) + " parameters, the object included, not " +
               std::to_string(binding.parameters.size());
    for (size_t i = 0; i < declared.size(); ++i) {
        if (!Fits(declared[i], binding.parameters[i]))
            return "its parameter " + std::to_string(i + 1) + " is not " + Describe(binding.parameters[i]);
    }
    if (!Fits(mono_signature_get_return_type(signature), binding.result))
        return "its result is not " + Describe(binding.result);
    return {};
}

static MonoClass* GetResultClass(MonoMethod* method) {
    MonoClass* resultClass =
        mono_class_from_mono_type(mono_signature_get_return_type(mono_method_signature(method)));
    return mono_class_get_rank(resultClass) > 0 ? mono_class_get_element_class(resultClass) : resultClass;
}

MonoClass* ScriptCrossing::BindInternalCall(const BindingDescription& binding) {
    MonoMethod* method = FindInternalCall(binding.name);
    const std::string mismatch =
        method ? FindMismatch(method, binding) : "the script API declares no such call";
    if (!mismatch.empty()) {
        ReportError(std::string("Can't bind ") + binding.name + ": " + mismatch);
        return nullptr;
    }
    AddInternalCall(binding.name, binding.function);
    return GetResultClass(method);
}
