#include "Runtime/Mono/RemoteMethod.h"

#include "Runtime/Mono/EngineCallGuard.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptCoroutine.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

RemoteMethod::RemoteMethod(MonoMethod* method) : m_Method(method) {
    void* iterator = nullptr;
    while (MonoType* type = mono_signature_get_params(mono_method_signature(method), &iterator))
        m_Parameters.push_back({mono_class_from_mono_type(type), mono_type_is_byref(type) != 0});
}

bool RemoteMethod::IsMarked() const {
    MonoCustomAttrInfo* attributes = mono_custom_attrs_from_method(m_Method);
    if (!attributes) return false;
    const bool isMarked = mono_custom_attrs_has_attr(attributes, GetWellKnownScriptClasses().rpc);
    mono_custom_attrs_free(attributes);
    return isMarked;
}

const char* RemoteMethod::GetName() const {
    return mono_method_get_name(m_Method);
}

const char* RemoteMethod::GetClassName() const {
    return mono_class_get_name(mono_method_get_class(m_Method));
}

RemoteArgument RemoteMethod::GetParameter(size_t index) const {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    const struct {
        MonoClass* scriptClass;
        RemoteArgument argument;
    } kinds[] = {
        {mono_get_boolean_class(), RemoteArgument::kBool},
        {mono_get_int32_class(), RemoteArgument::kInteger},
        {mono_get_single_class(), RemoteArgument::kFloat},
        {mono_get_string_class(), RemoteArgument::kString},
        {classes.networkPlayer, RemoteArgument::kPlayer},
        {classes.networkViewID, RemoteArgument::kViewID},
        {classes.vector3, RemoteArgument::kVector3},
        {classes.quaternion, RemoteArgument::kQuaternion},
        {classes.networkMessageInfo, RemoteArgument::kMessageInfo},
    };
    const auto [parameter, isByReference] = m_Parameters[index];
    if (isByReference) return RemoteArgument::kUnsupported;
    for (const auto& [scriptClass, argument] : kinds)
        if (parameter == scriptClass) return argument;
    const bool isByteArray =
        mono_class_get_rank(parameter) == 1 && mono_class_get_element_class(parameter) == classes.byteElement;
    return isByteArray ? RemoteArgument::kBytes : RemoteArgument::kUnsupported;
}

const char* RemoteMethod::GetParameterClassName(size_t index) const {
    return mono_class_get_name(m_Parameters[index].scriptClass);
}

bool RemoteMethod::TakesArgument(size_t index, MonoObject* argument) const {
    return mono_object_get_class(argument) == m_Parameters[index].scriptClass;
}

bool RemoteMethod::Invoke(MonoBehaviour& behaviour, void** arguments) const {
    MonoObject* exception = nullptr;
    MonoObject* result = RunScriptMethod(m_Method, behaviour.GetInstance(), arguments, exception);
    if (exception) {
        ReportScriptExceptionForObject(&behaviour, exception);
        return false;
    }
    if (result) LaunchCoroutineFromResult(behaviour, m_Method, result);
    return true;
}

const char* GetScriptObjectClassName(MonoObject* object) {
    return mono_class_get_name(mono_object_get_class(object));
}
