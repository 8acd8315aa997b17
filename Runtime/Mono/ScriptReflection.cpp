#include "Runtime/Mono/ScriptReflection.h"

#include "Runtime/Mono/InternalCalls.h"
#include "Runtime/Mono/MonoHeaders.h"

// Without a compiler at run time, the runtime lays out the arguments of a reflected call from the method's
// signature. For an internal call it follows the native convention (a Vector3 in floating-point registers),
// but then enters the call's managed wrapper, which follows the managed one (integer registers). So small
// structs arrive as garbage. Invoking the wrapper itself, whose signature is a managed one, avoids that.

// The runtime's function behind MethodInfo.Invoke. Objects are passed as addresses of the caller's locals.
using InvokeFunction = MonoObject* (*)(MonoObject** methodInfo, MonoObject** target, MonoArray** arguments,
                                       MonoException** exception, void* error);
static InvokeFunction s_RuntimeInvoke = nullptr;
static MonoClassField* s_MethodHandleField = nullptr;

static bool PassesStructs(MonoMethodSignature* signature) {
    void* iterator = nullptr;
    while (MonoType* parameter = mono_signature_get_params(signature, &iterator))
        if (mono_type_is_struct(parameter)) return true;
    return mono_type_is_struct(mono_signature_get_return_type(signature));
}

static bool NeedsWrapper(MonoMethod* method) {
    uint32_t implementationFlags = 0;
    mono_method_get_flags(method, &implementationFlags);
    return (implementationFlags & MONO_METHOD_IMPL_ATTR_INTERNAL_CALL) &&
           mono_class_get_image(mono_method_get_class(method)) != mono_get_corlib() &&
           PassesStructs(mono_method_signature(method));
}

static MonoObject* GetWrapperInfo(MonoMethod* internalCall) {
    MonoDomain* domain = mono_domain_get();
    MonoJitInfo* code = mono_jit_info_table_find(domain, mono_compile_method(internalCall));
    return reinterpret_cast<MonoObject*>(
        mono_method_get_object(domain, mono_jit_info_get_method(code), nullptr));
}

static MonoObject* Invoke(MonoObject** methodInfo, MonoObject** target, MonoArray** arguments,
                          MonoException** exception, void* error) {
    MonoMethod* method = nullptr;
    mono_field_get_value(*methodInfo, s_MethodHandleField, &method);
    if (!NeedsWrapper(method)) return s_RuntimeInvoke(methodInfo, target, arguments, exception, error);
    const bool hasTarget = mono_signature_is_instance(mono_method_signature(method));
    // The runtime throws for a missing target and for one of another class.
    if (hasTarget && !mono_object_isinst(*target, mono_method_get_class(method)))
        return s_RuntimeInvoke(methodInfo, target, arguments, exception, error);

    // A wrapper is static, and takes the target as its first argument.
    MonoArray* const given = *arguments;
    const uintptr_t count = given ? mono_array_length(given) : 0, first = hasTarget ? 1 : 0;
    *arguments = mono_array_new(mono_domain_get(), mono_get_object_class(), first + count);
    if (hasTarget) mono_array_setref(*arguments, 0, *target);
    for (uintptr_t i = 0; i < count; ++i)
        mono_array_setref(*arguments, first + i, mono_array_get(given, MonoObject*, i));
    *target = nullptr;
    *methodInfo = GetWrapperInfo(method);
    MonoObject* result = s_RuntimeInvoke(methodInfo, target, arguments, exception, error);
    // The values of ref and out parameters.
    for (uintptr_t i = 0; i < count; ++i)
        mono_array_setref(given, i, mono_array_get(*arguments, MonoObject*, first + i));
    return result;
}

void InstallReflectionInvokeHook() {
    MonoClass* methodInfo = mono_class_from_name(mono_get_corlib(), "System.Reflection", "RuntimeMethodInfo");
    s_MethodHandleField = mono_class_get_field_from_name(methodInfo, "mhandle");
    s_RuntimeInvoke = reinterpret_cast<InvokeFunction>(
        mono_lookup_internal_call(mono_class_get_method_from_name(methodInfo, "InternalInvoke", 3)));
    AddInternalCall("System.Reflection.RuntimeMethodInfo::InternalInvoke",
                    reinterpret_cast<const void*>(&Invoke));
}
