#include "Runtime/Mono/ScriptMethodCache.h"

#include <memory>
#include <string_view>

#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/Report.h"

const ScriptCallbackName ScriptCallbackNameTable[kScriptCallbackCount] = {
    {"Awake", 0},
    {"Start", 0},
    {"Update", 0},
    {"FixedUpdate", 0},
    {"LateUpdate", 0},
    {"OnEnable", 0},
    {"OnDisable", 0},
    {"OnGUI", 0},
    {"OnRenderObject", 1},
    {"OnRenderImage", 2},
    {"OnSerializeNetworkView", 2},
    {"OnNetworkInstantiate", 1},
};

static RemoteMethodHook s_RemoteMethodHook = nullptr;

static std::unordered_map<MonoClass*, std::unique_ptr<ScriptMethodCache>>& Caches() {
    static std::unordered_map<MonoClass*, std::unique_ptr<ScriptMethodCache>> caches;
    return caches;
}

const ScriptMethodCache& GetScriptMethodCache(MonoClass* scriptClass) {
    std::unique_ptr<ScriptMethodCache>& cache = Caches()[scriptClass];
    if (!cache) cache = std::make_unique<ScriptMethodCache>(scriptClass);
    return *cache;
}

void ForgetScriptMethodCaches() {
    Caches().clear();
}

void SetRemoteMethodHook(RemoteMethodHook hook) {
    s_RemoteMethodHook = hook;
}

static bool HasAttribute(MonoMethod* method, MonoClass* attributeClass) {
    MonoCustomAttrInfo* attributes = attributeClass ? mono_custom_attrs_from_method(method) : nullptr;
    if (!attributes) return false;
    const bool hasAttribute = mono_custom_attrs_has_attr(attributes, attributeClass);
    mono_custom_attrs_free(attributes);
    return hasAttribute;
}

static std::string Describe(MonoMethod* method) {
    return std::string(mono_class_get_name(mono_method_get_class(method))) + "." +
           mono_method_get_name(method);
}

static void ReportSignature(MonoMethod* method, const std::string& problem) {
    ReportMessageString("The engine can't call " + Describe(method) + ": " + problem, 0, __FILE__, __LINE__,
                        kReportScriptSignature);
}

static uint32_t GetParameterCount(MonoMethod* method) {
    return mono_signature_get_param_count(mono_method_signature(method));
}

ScriptMethodCache::ScriptMethodCache(MonoClass* scriptClass) {
    CollectMethods(scriptClass);
    FindCallbacks();
    FindMessageMethods();
    FindEventInterest();
}

// A class's own methods hide those of its bases.
void ScriptMethodCache::CollectMethods(MonoClass* scriptClass) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    for (; scriptClass && scriptClass != classes.monoBehaviour && scriptClass != classes.scriptableObject;
         scriptClass = mono_class_get_parent(scriptClass)) {
        void* iterator = nullptr;
        while (MonoMethod* method = mono_class_get_methods(scriptClass, &iterator)) {
            if (mono_method_get_flags(method, nullptr) & MONO_METHOD_ATTR_STATIC) continue;
            const char* name = mono_method_get_name(method);
            if (!m_Methods.emplace(name, method).second) continue;
            if (s_RemoteMethodHook && HasAttribute(method, classes.rpc)) s_RemoteMethodHook(name);
        }
    }
}

MonoMethod* ScriptMethodCache::FindMethod(const std::string& name) const {
    const auto method = m_Methods.find(name);
    return method == m_Methods.end() ? nullptr : method->second;
}

void ScriptMethodCache::FindCallbacks() {
    for (int callback = 0; callback < kScriptCallbackCount; ++callback) {
        const auto& [name, parameterCount] = ScriptCallbackNameTable[callback];
        MonoMethod* method = FindMethod(name);
        if (!method) continue;
        const uint32_t taken = GetParameterCount(method);
        if (taken == parameterCount || taken == 0) {
            m_Callbacks[callback] = method;
        } else {
            ReportSignature(method, "it may take " + std::to_string(parameterCount) + " parameters, not " +
                                        std::to_string(taken) + ".");
        }
    }
}

// The managed class that a script has to take for the message's argument; null when any will do.
static MonoClass* GetMessageParameterClass(const MessageIdentifier& message) {
    if (message.scriptParameterClass) return FindEngineScriptClass(message.scriptParameterClass);
    const std::string_view type = message.parameterType;
    if (type == GetMessageTypeTag<int32_t>()) return mono_get_int32_class();
    if (type == GetMessageTypeTag<float>()) return mono_get_single_class();
    if (type == GetMessageTypeTag<bool>()) return mono_get_boolean_class();
    if (type == kManagedObjectTag) return nullptr;
    if (type == "P9Collision") return FindEngineScriptClass("Collision");
    return ScriptClassForClassID(TypeNameToClassID(message.parameterType));
}

static bool TakesMessage(MonoMethod* method, const MessageIdentifier& message) {
    const uint32_t parameterCount = GetParameterCount(method);
    if (parameterCount == 0) return true;
    if (parameterCount > 1 || !message.parameterType) {
        ReportSignature(method, message.parameterType ? "it may take one parameter only."
                                                      : "the message has no argument for its parameters.");
        return false;
    }
    MonoClass* expected = GetMessageParameterClass(message);
    void* iterator = nullptr;
    MonoClass* taken =
        mono_class_from_mono_type(mono_signature_get_params(mono_method_signature(method), &iterator));
    if (!expected || mono_class_is_subclass_of(expected, taken, false)) return true;
    ReportSignature(method, std::string("its parameter has to be of type ") + mono_class_get_name(expected) +
                                ", not " + mono_class_get_name(taken) + ".");
    return false;
}

void ScriptMethodCache::FindMessageMethods() {
    const MessageHandler& messages = GetMessageHandler();
    m_MessageMethods.resize(static_cast<size_t>(messages.GetMessageCount()));
    for (int32_t messageID = 0; messageID < messages.GetMessageCount(); ++messageID) {
        const MessageIdentifier& message = messages.GetMessageIdentifier(messageID);
        MonoMethod* method = message.IsForScripts() ? FindMethod(message.name) : nullptr;
        if (method && TakesMessage(method, message))
            m_MessageMethods[static_cast<size_t>(messageID)] = method;
    }
}

void ScriptMethodCache::FindEventInterest() {
    if (FindMethod("OnCollisionStay")) m_EventInterestMask |= kInterestCollisionStay;
    if (FindMethod("OnCollisionEnter") || FindMethod("OnCollisionExit"))
        m_EventInterestMask |= kInterestCollisionEnterExit;
    if (FindMethod("OnWillRenderObject")) m_EventInterestMask |= kInterestWillRender;
}
