#include "Runtime/Mono/ScriptReflection.h"

#include <mono/metadata/debug-helpers.h>

#include "Runtime/Mono/InternalCalls.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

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

// PropertyInfo.GetValue calls the getter through a delegate without a target. For a virtual getter that takes
// code which only a compiler at run time could make, so a method of ours invokes the getter instead.

using CreateDelegateFunction = MonoObject* (*)(MonoReflectionType** delegateType, MonoObject** target,
                                               MonoObject** methodInfo, uint8_t throws, void* error);
static CreateDelegateFunction s_RuntimeCreateDelegate = nullptr;
static MonoClass* s_PropertyGetterClass = nullptr;
static MonoClassField* s_DelegateMethodField = nullptr;

static bool CallsVirtualMethod(MonoObject* delegate) {
    MonoMethod* method = nullptr;
    mono_field_get_value(delegate, s_DelegateMethodField, &method);
    return mono_method_get_flags(method, nullptr) & MONO_METHOD_ATTR_VIRTUAL;
}

static MonoObject* CreateDelegate(MonoReflectionType** delegateType, MonoObject** target,
                                  MonoObject** methodInfo, uint8_t throws, void* error) {
    // Its target is the delegate to the getter.
    if (ScriptTypeObjectToClass(*delegateType) == s_PropertyGetterClass && CallsVirtualMethod(*target))
        *methodInfo = reinterpret_cast<MonoObject*>(
            mono_method_get_object(mono_domain_get(), GetWellKnownScriptClasses().readProperty, nullptr));
    return s_RuntimeCreateDelegate(delegateType, target, methodInfo, throws, error);
}

// Returns the runtime's own function.
template <class Function>
static Function ReplaceInternalCall(const char* name, Function replacement) {
    MonoMethodDesc* description = mono_method_desc_new(name, true);
    MonoMethod* method = mono_method_desc_search_in_image(description, mono_get_corlib());
    mono_method_desc_free(description);
    void* original = const_cast<void*>(mono_lookup_internal_call(method));
    AddInternalCall(name, reinterpret_cast<const void*>(replacement));
    return reinterpret_cast<Function>(original);
}

void InstallReflectionHooks() {
    MonoImage* classLibrary = mono_get_corlib();
    s_MethodHandleField = mono_class_get_field_from_name(
        mono_class_from_name(classLibrary, "System.Reflection", "RuntimeMethodInfo"), "mhandle");
    s_RuntimeInvoke = ReplaceInternalCall("System.Reflection.RuntimeMethodInfo::InternalInvoke", &Invoke);
    s_PropertyGetterClass =
        mono_class_from_name(classLibrary, "System.Reflection", "RuntimePropertyInfo/GetterAdapter");
    s_DelegateMethodField =
        mono_class_get_field_from_name(mono_class_from_name(classLibrary, "System", "Delegate"), "method");
    s_RuntimeCreateDelegate =
        ReplaceInternalCall("System.Delegate::CreateDelegate_internal", &CreateDelegate);
}
