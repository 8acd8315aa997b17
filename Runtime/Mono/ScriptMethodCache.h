#pragma once

#include <algorithm>
#include <string>
#include <unordered_map>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

enum EventInterest : int32_t;

// The methods that the engine calls at fixed points of a script's life. All others arrive as messages.
enum ScriptCallback {
    kScriptAwake,
    kScriptStart,
    kScriptUpdate,
    kScriptFixedUpdate,
    kScriptLateUpdate,
    kScriptOnEnable,
    kScriptOnDisable,
    kScriptOnGUI,
    kScriptOnRenderObject,
    kScriptOnRenderImage,
    kScriptOnSerializeNetworkView,
    kScriptOnNetworkInstantiate,
    kScriptCallbackCount,
};

extern const char* const kScriptCallbackNames[kScriptCallbackCount];

// The methods of a script class and its script base classes, looked up once. Missing ones are null.
class ScriptMethodCache {
 public:
    explicit ScriptMethodCache(MonoClass* scriptClass);

    MonoMethod* GetCallback(ScriptCallback callback) const { return m_Callbacks[callback]; }
    MonoMethod* GetMessageMethod(int32_t messageID) const {
        const size_t index = static_cast<size_t>(messageID);
        return index < m_MessageMethods.size() ? m_MessageMethods[index] : nullptr;
    }
    // Of several methods of that name, the first one that is rated highest.
    template <class Rate>
    MonoMethod* FindMethod(const std::string& name, Rate rate) const {
        const auto overloads = m_Methods.find(name);
        return overloads == m_Methods.end() ? nullptr
                                            : *std::ranges::max_element(overloads->second, {}, rate);
    }
    // The events that the class has methods for.
    EventInterest GetEventInterestMask() const { return m_EventInterestMask; }

 private:
    void CollectMethods(MonoClass* scriptClass);
    template <class GetProblem>
    MonoMethod* FindCallableMethod(const std::string& name, GetProblem getProblem) const;
    void FindCallbacks();
    void FindMessageMethods();
    void FindEventInterest();

    std::unordered_map<std::string, std::vector<MonoMethod*>> m_Methods;
    MonoMethod* m_Callbacks[kScriptCallbackCount] = {};
    std::vector<MonoMethod*> m_MessageMethods;
    EventInterest m_EventInterestMask = {};
};

const ScriptMethodCache& GetScriptMethodCache(MonoClass* scriptClass);

// Called with the name of every script method that other players may call.
using RemoteMethodHook = void (*)(const char* methodName);
void SetRemoteMethodHook(RemoteMethodHook hook);
