#include "Runtime/Mono/ScriptInvocation.h"

#include <optional>

#include "Runtime/Mono/EngineCallGuard.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

namespace {
union ArgumentSpace {
    int32_t integer;
    float single;
    double real;
};
}  // namespace

MonoObject* InvokeScriptMethod(MonoObject* instance, MonoMethod* method, void** arguments,
                               const Object* context) {
    MonoObject* exception = nullptr;
    void* target = instance;
    if (instance && mono_class_is_valuetype(mono_method_get_class(method)))
        target = mono_object_unbox(instance);
    MonoObject* result = RunScriptMethod(method, target, arguments, exception);
    if (!exception) return result;
    ReportScriptException(exception, "", context);
    return nullptr;
}

MonoObject* InvokeStaticScriptMethod(MonoMethod* method, void** arguments) {
    return InvokeScriptMethod(nullptr, method, arguments, nullptr);
}

static std::optional<double> ReadNumber(MonoObject* boxed) {
    const void* value = mono_object_unbox(boxed);
    switch (mono_type_get_type(mono_class_get_type(mono_object_get_class(boxed)))) {
        case MONO_TYPE_I4:
            return *static_cast<const int32_t*>(value);
        case MONO_TYPE_R4:
            return *static_cast<const float*>(value);
        case MONO_TYPE_R8:
            return *static_cast<const double*>(value);
        default:
            return std::nullopt;
    }
}

// Casting a value outside the integer's range would be undefined.
static std::optional<int32_t> ToInteger(double number) {
    if (!(number > -2147483649.0 && number < 2147483648.0)) return std::nullopt;
    return static_cast<int32_t>(number);
}

// Returns the argument in the form that the runtime expects for this parameter, or nothing if it does not
// fit.
static std::optional<void*> ConvertArgument(MonoObject* argument, MonoType* parameter, ArgumentSpace& space) {
    if (mono_type_is_byref(parameter)) return std::nullopt;
    MonoClass* parameterClass = mono_class_from_mono_type(parameter);
    if (!mono_class_is_valuetype(parameterClass)) {
        if (argument && !mono_object_isinst(argument, parameterClass)) return std::nullopt;
        return argument;
    }
    if (!argument || !mono_class_is_valuetype(mono_object_get_class(argument))) return std::nullopt;
    if (mono_object_get_class(argument) == parameterClass) return mono_object_unbox(argument);

    const std::optional<double> number = ReadNumber(argument);
    if (!number) return std::nullopt;
    switch (mono_type_get_type(parameter)) {
        case MONO_TYPE_I4: {
            const std::optional<int32_t> integer = ToInteger(*number);
            if (!integer) return std::nullopt;
            space.integer = *integer;
            return &space;
        }
        case MONO_TYPE_R4:
            space.single = static_cast<float>(*number);
            return &space;
        case MONO_TYPE_R8:
            space.real = *number;
            return &space;
        default:
            return std::nullopt;
    }
}

// Reflection knows more conversions, and says in its exception why an argument does not fit.
static MonoObject* InvokeThroughReflection(MonoObject* instance, MonoMethod* method, MonoObject* argument,
                                           const Object* context) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    MonoString* name = mono_string_new(mono_domain_get(), mono_method_get_name(method));
    if (instance) {
        void* arguments[] = {instance, name, argument};
        return InvokeScriptMethod(nullptr, classes.invokeMember, arguments, context);
    }
    void* arguments[] = {ScriptClassToTypeObject(mono_method_get_class(method)), name, argument};
    return InvokeScriptMethod(nullptr, classes.invokeStatic, arguments, context);
}

int RateForArgument(MonoMethod* method, MonoObject* argument) {
    enum { kUnsuitable, kIgnoresArgument, kConvertsArgument, kTakesArgument };
    MonoMethodSignature* signature = mono_method_signature(method);
    const uint32_t parameterCount = mono_signature_get_param_count(signature);
    if (parameterCount == 0) return argument ? kIgnoresArgument : kTakesArgument;
    if (parameterCount != 1) return kUnsuitable;
    void* iterator = nullptr;
    MonoType* parameter = mono_signature_get_params(signature, &iterator);
    ArgumentSpace space;
    if (!ConvertArgument(argument, parameter, space)) return kUnsuitable;
    const bool isOfClass =
        argument && mono_object_get_class(argument) == mono_class_from_mono_type(parameter);
    return isOfClass ? kTakesArgument : kConvertsArgument;
}

MonoObject* InvokeScriptMethodWithArgument(MonoObject* instance, MonoMethod* method, MonoObject* argument,
                                           const Object* context) {
    MonoMethodSignature* signature = mono_method_signature(method);
    const uint32_t parameterCount = mono_signature_get_param_count(signature);
    if (parameterCount == 0) return InvokeScriptMethod(instance, method, nullptr, context);
    if (parameterCount == 1) {
        void* iterator = nullptr;
        ArgumentSpace space;
        std::optional<void*> converted =
            ConvertArgument(argument, mono_signature_get_params(signature, &iterator), space);
        if (converted) return InvokeScriptMethod(instance, method, &*converted, context);
    }
    return InvokeThroughReflection(instance, method, argument, context);
}
