#include "Runtime/Mono/InternalCalls.h"

#include <algorithm>
#include <unordered_map>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"

namespace {
struct Declaration {
    MonoMethod* method;
    bool isBound = false;
};
}  // namespace

static std::vector<IcallRegistrar>& Registrars() {
    static std::vector<IcallRegistrar> registrars;
    return registrars;
}

static std::unordered_map<std::string, Declaration> s_Declarations;

static std::string GetFullClassName(MonoClass* scriptClass) {
    if (MonoClass* outer = mono_class_get_nesting_type(scriptClass))
        return GetFullClassName(outer) + "/" + mono_class_get_name(scriptClass);
    const std::string nameSpace = mono_class_get_namespace(scriptClass);
    return (nameSpace.empty() ? "" : nameSpace + ".") + mono_class_get_name(scriptClass);
}

static std::string GetInternalCallName(MonoMethod* method) {
    return GetFullClassName(mono_method_get_class(method)) + "::" + mono_method_get_name(method);
}

// The innermost frame is the runtime's wrapper around the call.
static mono_bool NameInnermostFrame(MonoMethod* method, int32_t, int32_t, mono_bool, void* name) {
    *static_cast<std::string*>(name) = GetInternalCallName(method);
    return true;
}

// Stands in for functions of any signature: it reads no arguments, and its caller ignores the result once an
// exception is pending.
static void RaiseNotImplemented() {
    std::string name;
    mono_stack_walk_no_il(NameInnermostFrame, &name);
    const std::string message = name + " is not implemented in this player.";
    mono_runtime_set_pending_exception(
        mono_exception_from_name_msg(mono_get_corlib(), "System", "NotImplementedException", message.c_str()),
        true);
}

static void BindToStubs(MonoImage* image) {
    const int methodCount = mono_image_get_table_rows(image, MONO_TABLE_METHOD);
    for (int row = 1; row <= methodCount; ++row) {
        MonoMethod* method =
            mono_get_method(image, MONO_TOKEN_METHOD_DEF | static_cast<uint32_t>(row), nullptr);
        uint32_t implementationFlags = 0;
        if (method) mono_method_get_flags(method, &implementationFlags);
        if (!(implementationFlags & MONO_METHOD_IMPL_ATTR_INTERNAL_CALL)) continue;
        const std::string name = GetInternalCallName(method);
        mono_dangerous_add_raw_internal_call(name.c_str(),
                                             reinterpret_cast<const void*>(&RaiseNotImplemented));
        s_Declarations.emplace(name, Declaration{method});
    }
}

void RegisterIcallRegistrar(IcallRegistrar registrar) {
    Registrars().push_back(registrar);
}

void RegisterInternalCalls() {
    BindToStubs(GetScriptAssemblies().engine);
    for (MonoImage* image : GetScriptAssemblies().scripts) BindToStubs(image);
    for (IcallRegistrar registrar : Registrars()) registrar();
}

MonoMethod* FindInternalCall(const char* name) {
    const auto declaration = s_Declarations.find(name);
    return declaration == s_Declarations.end() ? nullptr : declaration->second.method;
}

void AddInternalCall(const char* name, const void* function) {
    // The ordinary registration wraps the call in a thread-state transition, which an exception would not
    // undo.
    mono_dangerous_add_raw_internal_call(name, function);
    const auto declaration = s_Declarations.find(name);
    if (declaration != s_Declarations.end()) declaration->second.isBound = true;
}

std::vector<std::string> ListUnboundInternalCalls() {
    std::vector<std::string> names;
    for (const auto& [name, declaration] : s_Declarations) {
        if (!declaration.isBound) names.push_back(name);
    }
    std::ranges::sort(names);
    return names;
}
