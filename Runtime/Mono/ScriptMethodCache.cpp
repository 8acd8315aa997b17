#include "Runtime/Mono/ScriptMethodCache.h"

#include <algorithm>
#include <memory>
#include <span>
#include <string_view>

#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

const char* const kScriptCallbackNames[kScriptCallbackCount] = {
    "Awake",
    "Start",
    "Update",
    "FixedUpdate",
    "LateUpdate",
    "OnEnable",
    "OnDisable",
    "OnGUI",
    "OnRenderObject",
    "OnRenderImage",
    "OnSerializeNetworkView",
    "OnNetworkInstantiate",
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

// The runtime aborts when a method is invoked without its type arguments. It has no query for this, so the
// flag is read from the method's signature in the metadata.
static bool IsGeneric(MonoMethod* method) {
    constexpr char kGenericSignatureFlag = 0x10;
    MonoImage* image = mono_class_get_image(mono_method_get_class(method));
    const int row = static_cast<int>(mono_metadata_token_index(mono_method_get_token(method))) - 1;
    const uint32_t blob = mono_metadata_decode_row_col(mono_image_get_table_info(image, MONO_TABLE_METHOD),
                                                       row, MONO_METHOD_SIGNATURE);
    const char* signature = nullptr;
    mono_metadata_decode_blob_size(mono_metadata_blob_heap(image, blob), &signature);
    return (*signature & kGenericSignatureFlag) != 0;
}

ScriptMethodCache::ScriptMethodCache(MonoClass* scriptClass) {
    CollectMethods(scriptClass);
    FindCallbacks();
    FindMessageMethods();
    FindEventInterest();
}

// A class's own methods hide those of its bases with the same parameters.
static void AddMethod(std::vector<MonoMethod*>& overloads, MonoMethod* method) {
    const bool isHidden = std::ranges::any_of(overloads, [method](MonoMethod* other) {
        return mono_metadata_signature_equal(mono_method_signature(other), mono_method_signature(method));
    });
    if (!isHidden) overloads.push_back(method);
}

void ScriptMethodCache::CollectMethods(MonoClass* scriptClass) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    for (; scriptClass && scriptClass != classes.monoBehaviour && scriptClass != classes.scriptableObject;
         scriptClass = mono_class_get_parent(scriptClass)) {
        void* iterator = nullptr;
        while (MonoMethod* method = mono_class_get_methods(scriptClass, &iterator)) {
            if ((mono_method_get_flags(method, nullptr) & MONO_METHOD_ATTR_STATIC) || IsGeneric(method))
                continue;
            const char* name = mono_method_get_name(method);
            AddMethod(m_Methods[name], method);
            if (s_RemoteMethodHook && HasAttribute(method, classes.rpc)) s_RemoteMethodHook(name);
        }
    }
}

// The problem is what keeps the engine from calling a method, or empty.
template <class GetProblem>
MonoMethod* ScriptMethodCache::FindCallableMethod(const std::string& name, GetProblem getProblem) const {
    MonoMethod* method = FindMethod(name, [&](MonoMethod* overload) { return getProblem(overload).empty(); });
    const std::string problem = method ? getProblem(method) : "";
    if (problem.empty()) return method;
    ReportSignature(method, problem);
    return nullptr;
}

// The runtime takes an argument as an untyped pointer, so a parameter of another type would read wild memory.
// A value needs its exact type, since it is not boxed; an object may be taken as a base class. With a null
// `given`, the argument is an object whose class is checked at each call.
static std::string GetArgumentProblem(MonoMethod* method, std::span<MonoClass* const> givenClasses) {
    void* iterator = nullptr;
    for (MonoClass* given : givenClasses) {
        MonoType* parameter = mono_signature_get_params(mono_method_signature(method), &iterator);
        MonoClass* taken = mono_class_from_mono_type(parameter);
        const bool isValue = mono_class_is_valuetype(taken) || (given && mono_class_is_valuetype(given));
        const bool fits = isValue ? taken == given : !given || mono_class_is_subclass_of(given, taken, false);
        if (fits && !mono_type_is_byref(parameter)) continue;
        return FormatString("its parameter has to be of type %s, not %s%s.",
                            given ? mono_class_get_name(given) : "Object",
                            mono_type_is_byref(parameter) ? "ref " : "", mono_class_get_name(taken));
    }
    return "";
}

static std::vector<MonoClass*> GetCallbackParameterClasses(ScriptCallback callback) {
    switch (callback) {
        case kScriptOnRenderObject:
            return {mono_get_int32_class()};
        case kScriptOnRenderImage:
            return {FindEngineScriptClass("RenderTexture"), FindEngineScriptClass("RenderTexture")};
        case kScriptOnSerializeNetworkView:
            return {FindEngineScriptClass("BitStream"), FindEngineScriptClass("NetworkMessageInfo")};
        case kScriptOnNetworkInstantiate:
            return {FindEngineScriptClass("NetworkMessageInfo")};
        default:
            return {};
    }
}

static std::string GetCallbackProblem(MonoMethod* method, ScriptCallback callback) {
    const uint32_t taken = GetParameterCount(method);
    if (taken == 0) return "";
    const std::vector<MonoClass*> given = GetCallbackParameterClasses(callback);
    if (taken == given.size()) return GetArgumentProblem(method, given);
    return FormatString("it may take %zu parameters, not %u.", given.size(), taken);
}

void ScriptMethodCache::FindCallbacks() {
    for (int callback = 0; callback < kScriptCallbackCount; ++callback) {
        m_Callbacks[callback] = FindCallableMethod(kScriptCallbackNames[callback], [&](MonoMethod* method) {
            return GetCallbackProblem(method, static_cast<ScriptCallback>(callback));
        });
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

static std::string GetMessageProblem(MonoMethod* method, const MessageIdentifier& message) {
    const uint32_t parameterCount = GetParameterCount(method);
    if (parameterCount == 0) return "";
    if (!message.parameterType) return "the message has no argument for its parameters.";
    if (parameterCount > 1) return "it may take one parameter only.";
    MonoClass* const given[] = {GetMessageParameterClass(message)};
    return GetArgumentProblem(method, given);
}

void ScriptMethodCache::FindMessageMethods() {
    const MessageHandler& messages = GetMessageHandler();
    m_MessageMethods.resize(static_cast<size_t>(messages.GetMessageCount()));
    for (int32_t messageID = 0; messageID < messages.GetMessageCount(); ++messageID) {
        const MessageIdentifier& message = messages.GetMessageIdentifier(messageID);
        if (!message.IsForScripts()) continue;
        m_MessageMethods[static_cast<size_t>(messageID)] = FindCallableMethod(
            message.name, [&](MonoMethod* method) { return GetMessageProblem(method, message); });
    }
}

void ScriptMethodCache::FindEventInterest() {
    if (m_Methods.contains("OnCollisionStay")) m_EventInterestMask |= kInterestCollisionStay;
    if (m_Methods.contains("OnCollisionEnter") || m_Methods.contains("OnCollisionExit"))
        m_EventInterestMask |= kInterestCollisionEnterExit;
    if (m_Methods.contains("OnWillRenderObject")) m_EventInterestMask |= kInterestWillRender;
}
